import { supabase } from '../../foundation/backend/client'
import { takePosted } from '../../foundation/backend/postedDocument'
import type { PosSale } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Lang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num } from '../../foundation/text/numbers'
import { consumeTrackedStock } from '../../inventory/consumeTrackedStock'
import type { PosCheckoutPayload } from '../offlineOutbox/posInvoice'
import type { ReceiptModel } from '../offlineOutbox/receipt'
import { saleGrossAndDiscount } from './saleGrossAndDiscount'
import { screenText } from './texts'

interface LegacySale {
  receipt: ReceiptModel
  /** Its row among the sales of the till, if that could be written. */
  sale: PosSale | null
  /** What didn't go well. The invoice stands all the same. */
  failures: string[]
}

/**
 * Sells where the database has no procedure for tills. The invoice is stored with its money and goods or not at all, which
 * fails here; sent again with the same key, it is stored once. The rest follows, and what of it fails is told.
 */
export async function posCheckoutLegacy(sold: PosCheckoutPayload, lang: Lang): Promise<LegacySale> {
  const { invoice, settle, idem_key: id } = sold
  const paid = { paid_total: invoice.total, card_amount: settle.cardBooked }
  const answer = await supabase.rpc('post_invoice', { p_invoice: { ...invoice, id, ...paid } })
  const { document, items } = takePosted(answer, sharedTables.invoices.actions)
  const receipt = { ...sold.receipt, number: document.number ?? '' }

  const failures = (await consumeTrackedStock(document, items)).map(problem => {
    const [, what, code] = /^(lots|serials?)(?: of)? (.+)$/.exec(problem) ?? []
    return code
      ? fillTemplate(screenText(lang, what === 'lots' ? 'lots_short' : 'serial'), { code: ltr(code) })
      : problem
  })

  const { gross, discount } = saleGrossAndDiscount(invoice.items, invoice.discount_type, invoice.discount_value)
  const { shift_id, register_id, branch_id, business_date } = sold
  const { subtotal, vat_total, total, customer_name } = invoice
  const row = {
    id,
    idem_key: id,
    shift_id,
    register_id,
    branch_id,
    business_date,
    subtotal,
    vat_total,
    total,
    customer_name,
    invoice_id: document.id,
    invoice_number: receipt.number,
    gross_amount: gross,
    discount_total: discount,
    items_count: invoice.items.reduce((count, line) => count + num(line.qty), 0),
    cash_amount: settle.cashBooked,
    card_amount: settle.cardBooked,
    card_ref: settle.cardRef,
    tendered: settle.tendered,
    change_given: settle.change,
    cashier_name: receipt.cashier,
    receipt,
  }
  const { data: sale, error } = await supabase.from('pos_sales').insert(row).select().maybeSingle()
  // It was written before, and only the answer got lost.
  if (error && error.code !== '23505') failures.push(screenText(lang, 'pos_ledger'))
  return { receipt, sale, failures }
}
