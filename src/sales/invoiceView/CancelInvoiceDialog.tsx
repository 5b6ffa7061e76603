import { LoaderCircle } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import type { InvoiceNote, SalesInvoice } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/Modal'
import { dangerBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { cancelNoteFor, isNoteReason } from '../../foundation/tax/noteDrafts'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { NoteReasonField } from '../invoiceNote/NoteReasonField'
import type { InvoiceNoteDraft } from '../posting'

interface CancelInvoiceDialogProps {
  invoice: SalesInvoice
  notes: InvoiceNote[]
  /** Stores the note and, when that succeeded, closes the dialog. */
  onIssue: (note: InvoiceNoteDraft) => Promise<unknown>
  onClose: () => void
}

/** Takes back a whole invoice by a credit note. */
export function CancelInvoiceDialog({ invoice, notes, onIssue, onClose }: CancelInvoiceDialogProps) {
  const { t } = useLanguage()
  const [id] = useState(uid)
  const [reason, setReason] = useState('')
  const [canceling, setCanceling] = useState(false)

  async function confirm(event: FormEvent) {
    event.preventDefault()
    if (canceling || !isNoteReason(reason)) return
    setCanceling(true)
    try {
      await onIssue({ id, ...cancelNoteFor(invoice, reason, undefined, notes) })
    } finally {
      setCanceling(false)
    }
  }

  return (
    <Modal open title={`${t('cancel_invoice')} — ${invoice.number ?? ''}`} onClose={() => !canceling && onClose()}>
      <form autoComplete="off" onSubmit={confirm}>
        <p className="mb-4 text-slate-700 text-sm">{t('cancel_invoice_hint')}</p>
        <div inert={canceling}>
          <NoteReasonField value={reason} onChange={setReason} rows={3} testId="cancel-invoice-reason" />
        </div>
        <div className="flex flex-wrap gap-3">
          <button
            type="submit"
            data-testid="cancel-invoice-confirm"
            disabled={canceling || !isNoteReason(reason)}
            className={dangerBtnCls}
          >
            {canceling && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {t('cancel_invoice_confirm')}
          </button>
          <button type="button" disabled={canceling} onClick={onClose} className={secondaryBtnCls}>
            {t('close')}
          </button>
        </div>
      </form>
    </Modal>
  )
}
