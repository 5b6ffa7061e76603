import type { CashboxMovement, InventoryItem, InvoiceNote, SalesInvoice } from '../foundation/backend/schema'
import type { InvoicePage } from '../foundation/reference/invoicePaging'
import type { Seller } from '../foundation/tax/documentParts'
import type { InvoiceLine } from '../foundation/tax/invoiceMaths'

/** A document of the sales, stored together with its money and its goods. */
interface PostedDocument<Document> {
  document: Document
  movements: CashboxMovement[]
  items: InventoryItem[]
}

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'invoices.items': (InvoiceLine & { serial_no?: string; serial_id?: string; price_overridden?: boolean })[]
    /** A line that takes an amount off a price names the line of the invoice, and what each piece costs less. */
    'invoice_notes.items': (InvoiceLine & { serial_no?: string; line_id?: string; off_each?: number })[]
    'invoices.seller': Seller
    'invoice_notes.seller': Seller
    invoices_page: InvoicePage
    'post_invoice.p_invoice': Record<string, unknown>
    post_invoice: PostedDocument<SalesInvoice>
    'post_invoice_note.p_note': Record<string, unknown>
    post_invoice_note: PostedDocument<InvoiceNote>
    'cancel_invoice.p_note': Record<string, unknown>
    cancel_invoice: PostedDocument<InvoiceNote> & { charges: InvoiceNote[] }
  }
}
