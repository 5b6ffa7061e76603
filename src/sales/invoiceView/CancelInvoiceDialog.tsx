import { useState } from 'react'
import type { InvoiceNote, SalesInvoice } from '../../foundation/backend/schema'
import { Form } from '../../foundation/kit/Form'
import { Modal } from '../../foundation/kit/Modal'
import { cancelNoteFor, isNoteReason } from '../../foundation/tax/noteDrafts'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { NoteReasonField } from '../invoiceNote/NoteReasonField'
import type { InvoiceNoteDraft } from '../posting'

interface CancelInvoiceDialogProps {
  invoice: SalesInvoice
  notes: InvoiceNote[]
  /** Stores the note; null when it wasn't stored. */
  onIssue: (note: InvoiceNoteDraft) => Promise<unknown>
  onClose: () => void
}

/** Takes back a whole invoice by a credit note. */
export function CancelInvoiceDialog({ invoice, notes, onIssue, onClose }: CancelInvoiceDialogProps) {
  const { t } = useLanguage()
  const [id] = useState(uid)
  const [reason, setReason] = useState('')

  return (
    <Modal open title={`${t('cancel_invoice')} — ${invoice.number ?? ''}`} onClose={onClose}>
      <Form
        id="cancel-invoice"
        recordName={null}
        onSave={() => onIssue({ id, ...cancelNoteFor(invoice, reason, undefined, notes) })}
        saveLabel={t('cancel_invoice_confirm')}
        saveTestId="cancel-invoice-confirm"
        danger
        incomplete={!isNoteReason(reason)}
        cancelLabel={t('close')}
      >
        <p className="mb-4 text-slate-700 text-sm">{t('cancel_invoice_hint')}</p>
        <NoteReasonField value={reason} onChange={setReason} rows={3} testId="cancel-invoice-reason" />
      </Form>
    </Modal>
  )
}
