import type { DocumentRecord, DocumentView } from './documentParts'

type Text = string | null | undefined

/** What the printed invoice reads of a saved one. */
export interface PrintedInvoice extends DocumentRecord {
  id?: string
  supply_date?: Text
  due_date?: Text
  payment_method?: Text
  payment_ref?: Text
  salesperson?: Text
  customer_name?: Text
  customer_address?: Text
  customer_code?: Text
  customer_tax_number?: Text
  functional_currency_code?: Text
  exchange_rate?: number | string | null
  exchange_rate_date?: Text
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
  /** The total in riyals, when the invoice isn't. */
  fxEquivText?: string
}
