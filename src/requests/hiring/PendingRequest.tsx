import { useState } from 'react'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

const buttonCls = `${secondaryBtnCls} ${compactBtnCls}`

interface PendingRequestProps {
  id: string
  approveLabel?: string
  onApprove: () => Promise<unknown>
  onReject: (reason: string) => Promise<unknown>
}

/** Human resources decide on a position that a department asked for. */
export function PendingRequest({ id, approveLabel, onApprove, onReject }: PendingRequestProps) {
  const { t } = useLanguage()
  const [reason, setReason] = useState('')
  const [busy, setBusy] = useState(false)
  const run = (decision: () => Promise<unknown>) => async () => {
    setBusy(true)
    await decision()
    setBusy(false)
  }
  return (
    <div className="flex flex-wrap items-center gap-2">
      <button
        type="button"
        data-testid={`hr-approve-${id}`}
        disabled={busy}
        onClick={run(onApprove)}
        className={buttonCls}
      >
        {approveLabel ?? t('approve')}
      </button>
      <input
        data-testid={`hr-reason-${id}`}
        aria-label={t('hub_reject_reason')}
        placeholder={t('hub_reject_reason')}
        value={reason}
        onChange={({ target }) => setReason(target.value)}
        className={`${inputCls} min-w-0 max-w-80 grow basis-48 py-1.5!`}
      />
      <button
        type="button"
        data-testid={`hr-reject-${id}`}
        disabled={busy || !reason.trim()}
        onClick={run(() => onReject(reason.trim()))}
        className={`${buttonCls} text-rose-700!`}
      >
        {t('reject')}
      </button>
    </div>
  )
}
