/*
 * Shows what was asked for and offers to approve it or to reject it with a reason. It writes
 * nothing itself: both screens that use it pass in the decisions, and this component only guards
 * them against a second press.
 */
import { useState } from 'react'
import type { Vacancy } from '../../foundation/backend/schema'
import { StepButton } from '../../foundation/forms/StepButton'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

const buttonCls = `${secondaryBtnCls} ${compactBtnCls}`

interface PendingRequestProps {
  vacancy: Vacancy
  /**
   * Replaces the general approve label where a screen has its own wording.
   */
  approveLabel?: string
  onApprove: () => Promise<unknown>
  onReject: (reason: string) => Promise<unknown>
}

/** Human resources read what a department asks for, and decide on it. */
export function PendingRequest({ vacancy, approveLabel, onApprove, onReject }: PendingRequestProps) {
  const { t } = useLanguage()
  const { id, skills, description } = vacancy
  // Rejecting needs a reason: the button stays disabled while this is blank, spaces included, and
  // the trimmed text is what is sent.
  const [reason, setReason] = useState('')
  const [busy, setBusy] = useState(false)
  // Wraps a decision into a handler that disables both buttons while it runs, so approving and
  // rejecting cannot overlap. It returns the promise, so StepButton receives the whole course of
  // the step and not just its start.
  const run = (decision: () => Promise<unknown>) => async () => {
    setBusy(true)
    await decision()
    setBusy(false)
  }
  return (
    <div className="flex flex-wrap items-center gap-2">
      {skills && (
        <p className="w-full break-words text-slate-700">
          {t('vac_skills')}: <bdi>{skills}</bdi>
        </p>
      )}
      {description && (
        <p dir="auto" className="w-full whitespace-pre-wrap break-words text-slate-700">
          {description}
        </p>
      )}
      <StepButton testId={`hr-approve-${id}`} disabled={busy} onStep={run(onApprove)} look={buttonCls}>
        {approveLabel ?? t('approve')}
      </StepButton>
      <input
        data-testid={`hr-reason-${id}`}
        aria-label={t('hub_reject_reason')}
        placeholder={t('hub_reject_reason')}
        value={reason}
        onChange={({ target }) => setReason(target.value)}
        className={`${inputCls} min-w-0 max-w-80 grow basis-48 py-1.5!`}
      />
      <StepButton
        testId={`hr-reject-${id}`}
        disabled={busy || !reason.trim()}
        onStep={run(() => onReject(reason.trim()))}
        look={`${buttonCls} text-rose-700!`}
      >
        {t('reject')}
      </StepButton>
    </div>
  )
}
