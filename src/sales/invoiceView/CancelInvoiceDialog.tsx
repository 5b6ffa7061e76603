import { useState } from 'react'
import type { InvoiceNote, SalesInvoice } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { IssueDateField, latestIssueDate } from '../../foundation/tax/IssueDateField'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { cancelNoteFor, SHORTEST_NOTE_REASON } from '../invoiceNote/noteDrafts'
import type { InvoiceNoteDraft } from '../posting'
import { salesText } from '../texts'
import { TillSaleNotice } from './TillSaleNotice'

interface CancelInvoiceDialogProps {
  invoice: SalesInvoice
  notes: InvoiceNote[]
  /** Stores the note; null when it wasn't stored. */
  onIssue: (note: InvoiceNoteDraft) => Promise<unknown>
  onClose: () => void
}

/** Takes back a whole invoice, with what debit notes charged for it. */
export function CancelInvoiceDialog({ invoice, notes, onIssue, onClose }: CancelInvoiceDialogProps) {
  const { t, lang } = useLanguage()
  const [id] = useState(uid)
  const [date, setDate] = useState(() => latestIssueDate(invoice))

  return (
    <Modal open title={`${t('cancel_invoice')} — ${invoice.number ?? ''}`} onClose={onClose}>
      <DecisionForm
        id="cancel-invoice"
        decisions={[{ key: 'confirm', label: t('cancel_invoice_confirm'), danger: true }]}
        reasonLabel={t('note_reason')}
        reasonHint={t('note_reason_required')}
        placeholder={t('note_reason_ph')}
        shortest={SHORTEST_NOTE_REASON}
        cancelLabel={t('close')}
        onDecide={reason => onIssue({ id, cancels: true, ...cancelNoteFor(invoice, reason, date, notes) })}
      >
        <p className="mb-4 text-slate-700 text-sm">
          {invoice.payment_method === 'credit' ? salesText(lang, 'cancel_credit_hint') : t('cancel_invoice_hint')}
        </p>
        <TillSaleNotice invoice={invoice.id} />
        <IssueDateField testId="cancel-invoice-date" value={date} onChange={setDate} of={invoice} isCredit />
      </DecisionForm>
    </Modal>
  )
}
