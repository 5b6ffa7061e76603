import { supabase } from '../foundation/backend/client'
import { takePosted } from '../foundation/backend/postedDocument'
import type { InvoiceNote, NewRow, Procedures, SalesInvoice } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { showToast } from '../foundation/kit/notices/toasts'
import { noteFxFields } from '../foundation/tax/currency'
import { translate } from '../foundation/text/dictionary'
import { storedLang } from '../foundation/text/language'
import { consumeTrackedStock } from '../inventory/consumeTrackedStock'
import { salesText } from './texts'

const { invoices, invoice_notes } = sharedTables
type Posted = Procedures['post_invoice' | 'post_invoice_note']['Returns']

/** What a screen decides of a credit or debit note; the rest follows from its invoice. */
export interface InvoiceNoteDraft
  extends Pick<InvoiceNote, 'type' | 'date' | 'reason' | 'items' | 'subtotal' | 'total' | 'number'> {
  /** Sent again with the same id, a note that was stored without an answer isn't stored twice. */
  id?: string
  vat: number | null
  discount_type?: InvoiceNote['discount_type']
  discount_value?: number | null
  /** The debit note of the invoice that a credit note takes back, in place of the invoice itself. */
  debit_note_id?: string | null
  /** Takes the whole invoice back, and all that debit notes charged for it. */
  cancels?: boolean
}

// Sales documents are stored together with their money in the cash book and their goods in the stock: all of it or
// nothing. The tables show at once what changed.

/** Tells which lots and serial numbers of a sale somebody should look at. */
export function tellTracked(problems: readonly string[]): void {
  if (problems.length) showToast(`${salesText(storedLang(), 'check_tracked')} (${problems.join('، ')})`)
}

/** False when the invoice wasn't stored, which the user was told; otherwise nothing. */
export async function addInvoice(invoice: NewRow<'invoices'>): Promise<false | undefined> {
  let sold: Posted['items'] = []
  const saved = await invoices.actions.insertRow(invoice, async row => {
    const { document, items } = takePosted(await supabase.rpc('post_invoice', { p_invoice: row }), invoices.actions)
    sold = items
    return document
  })
  if (!saved) return false
  // Lots and serial numbers are kept apart from the stock, and nobody waits for them.
  consumeTrackedStock(saved, sold).then(tellTracked)
}

/** The saved note with its number, or null when it wasn't stored, which the user was told. */
export async function addInvoiceNote(
  invoice: SalesInvoice,
  { vat, cancels, ...note }: InvoiceNoteDraft,
): Promise<InvoiceNote | null> {
  const { customer_name, customer_tax_number, customer_address, customer_code, payment_method } = invoice
  let currency: ReturnType<typeof noteFxFields>
  try {
    currency = noteFxFields(invoice, { total: note.total, vat })
  } catch {
    showToast(translate(storedLang(), 'fx_rate_invalid'))
    return null
  }
  const record = {
    ...note,
    customer_name,
    customer_tax_number,
    customer_address,
    customer_code,
    payment_method,
    ...currency,
    invoice_id: invoice.id,
    original_invoice_number: invoice.number,
    vat_total: vat,
  }
  return invoice_notes.actions.insertRow(record, async row => {
    if (cancels) {
      const answer = await supabase.rpc('cancel_invoice', { p_note: row })
      const { document, charges } = takePosted(answer, invoices.actions, invoice_notes.actions)
      invoice_notes.actions.takeRows(charges)
      return document
    }
    const answer = await supabase.rpc('post_invoice_note', { p_note: row })
    return takePosted(answer, invoices.actions, invoice_notes.actions).document
  })
}
