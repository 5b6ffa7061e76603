import { type ComponentProps, useEffect, useEffectEvent, useState } from 'react'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { useLanguage } from '../../foundation/text/language'
import { outboxSummary } from '../offlineOutbox/outbox'
import type { OutboxState } from '../offlineOutbox/useOutbox'
import { CloseBlockedDialog } from './CloseBlockedDialog'
import { ShiftCloseReport } from './ShiftCloseReport'
import { shiftText } from './texts'

interface CloseShiftDialogProps extends ComponentProps<typeof ShiftCloseReport> {
  tenant: string
  outbox: Pick<OutboxState, 'online' | 'uploading' | 'upload' | 'uploadNow'>
  /** Opens the sales that the server refused. */
  onReview?: () => void
}

/**
 * What closing a shift opens: the report, or what keeps it from being closed. First whatever this device still holds is
 * brought in, also what another page sold or a crash left behind.
 */
export function CloseShiftDialog({ tenant, outbox, onReview, ...report }: CloseShiftDialogProps) {
  const { lang } = useLanguage()
  const [isBroughtIn, setBroughtIn] = useState(false)
  const bringIn = useEffectEvent(() => outbox.upload().finally(() => setBroughtIn(true)))
  useEffect(() => void bringIn(), [])

  const waiting = outboxSummary(tenant, report.shift.id)
  if (waiting.count > 0) {
    return (
      <CloseBlockedDialog
        sum={waiting}
        online={outbox.online}
        syncing={outbox.uploading}
        onSync={outbox.uploadNow}
        onReview={onReview}
        onClose={report.onClose}
      />
    )
  }
  if (isBroughtIn) return <ShiftCloseReport {...report} />
  return (
    <Modal open title={shiftText(lang, 'close_title')} onClose={report.onClose}>
      <p role="status" className="py-16 text-center text-slate-600">
        {shiftText(lang, 'reading')}
      </p>
    </Modal>
  )
}
