import type { DocumentRecord, DocumentView } from '../../foundation/tax/documentParts'

type Text = string | null | undefined

/** What the printed invoice reads of a saved one. */
export interface PrintedInvoice extends DocumentRecord {
  id?: string
  supply_date?: Text
  due_date?: Text
  payment_method?: Text
  payment_ref?: Text
  prices_include_vat?: boolean
  salesperson?: Text
}

/** What the invoice lists of its credit and debit notes. */
export interface LinkedNote {
  invoice_id?: Text
  type?: Text
  number?: Text
  date?: Text
  reason?: Text
  total?: number | string | null
}

export interface InvoicePrintModel extends DocumentView {
  invoice: PrintedInvoice
  /** All notes of the company; the invoice picks its own. */
  notes?: readonly LinkedNote[]
}
