import type { PostgrestSingleResponse } from '@supabase/supabase-js'
import { supabase } from '../foundation/backend/client'
import type { InvoiceNote, NewRow, Procedures, SalesInvoice } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { showToast } from '../foundation/kit/toasts'
import { noteFxFields } from '../foundation/tax/currency'
import { translate } from '../foundation/text/dictionary'
import { storedLang } from '../foundation/text/language'
import { consumeTrackedStock } from '../inventory/consumeTrackedStock'
import { salesText } from './texts'

const { invoices, invoice_notes, cashbox, inventory } = sharedTables
type Posted = Procedures['post_invoice' | 'post_invoice_note']['Returns']

/** What a screen decides of a credit or debit note; the rest follows from its invoice. */
export interface InvoiceNoteDraft
  extends Pick<InvoiceNote, 'type' | 'date' | 'reason' | 'items' | 'subtotal' | 'total' | 'number'> {
  /** Sent again with the same id, a note that was stored without an answer isn't stored twice. */
  id?: string
  vat: number | null
  discount_type?: InvoiceNote['discount_type']
  discount_value?: number | null
}

// Sales documents are stored together with their money in the cash book and their goods in the stock: all of it or
// nothing. The tables show at once what changed.

/** What was posted, once its money and goods are shown; fails when it was refused. */
function shown<Answer extends Posted>({ data, error }: PostgrestSingleResponse<Answer>): Answer {
  if (error) {
    // What stands in the way has yet to be shown: the same document, stored without an answer, or somebody else's.
    if (/^(already_saved|credit_exceeds_invoice)/.test(error.message)) {
      for (const { actions } of [invoices, invoice_notes, cashbox, inventory]) actions.refresh()
    }
    throw error
  }
  // The user may have gone on to another company.
  if (data.document.tenant_id === tenantContext.get().id) {
    cashbox.actions.takeRows(data.movements)
    inventory.actions.takeRows(data.items)
  }
  return data
}

async function tellTracked(invoice: SalesInvoice, items: Posted['items']) {
  const problems = await consumeTrackedStock(invoice, items)
  if (problems.length) showToast(`${salesText(storedLang(), 'check_tracked')} (${problems.join('، ')})`)
}

/** False when the invoice wasn't stored, which the user was told; otherwise nothing. */
export async function addInvoice(invoice: NewRow<'invoices'>): Promise<false | undefined> {
  let sold: Posted['items'] = []
  const saved = await invoices.actions.insertRow(invoice, async row => {
    const { document, items } = shown(await supabase.rpc('post_invoice', { p_invoice: row }))
    sold = items
    return document
  })
  if (!saved) return false
  // Lots and serial numbers are kept apart from the stock, and nobody waits for them.
  tellTracked(saved, sold)
}

/** The saved note with its number, or null when it wasn't stored, which the user was told. */
export async function addInvoiceNote(
  invoice: SalesInvoice,
  { vat, ...note }: InvoiceNoteDraft,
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
    ...{ customer_name, customer_tax_number, customer_address, customer_code, payment_method },
    ...currency,
    invoice_id: invoice.id,
    original_invoice_number: invoice.number,
    vat_total: vat,
  }
  return invoice_notes.actions.insertRow(
    record,
    async row => shown(await supabase.rpc('post_invoice_note', { p_note: row })).document,
  )
}
