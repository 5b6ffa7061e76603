/*
 * Holds the rules for quotes without any screen or server call: sums, statuses, lapsing and the
 * lines worth saving. The form calls quoteTotals while the user types and finishedLines on saving,
 * and the list uses the status table for labels, colours and allowed moves.
 */
import type { Quotation } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num, textOf } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { SaleLine } from '../../sales/saleLines'

type QuoteLine = Quotation['lines'][number]

/** What lines come to in riyals, as the server works it out again. */
export function quoteTotals(lines: readonly Pick<QuoteLine, 'qty' | 'price'>[], vatPct = VAT_PERCENT) {
  // Sums are kept in whole halalas, with the price rounded before it is multiplied. At 0.336 a
  // piece, 3 pieces use 0.34 and come to 1.02, not 1.01.
  const nets = lines.map(({ qty, price }) => toHalalas(num(qty) * fromHalalas(toHalalas(price))))
  const subtotal = nets.reduce((sum, net) => sum + net, 0)
  // VAT is taken once from the subtotal, not line by line: 15 percent of 102 halalas is 15.3, so
  // 15, and the total is 1.17.
  const vat = Math.round((subtotal * vatPct) / 100)
  return { subtotal: fromHalalas(subtotal), vat: fromHalalas(vat), total: fromHalalas(subtotal + vat) }
}

/**
 * An empty next makes a status final. No next list names converted, so canMove offers no way to
 * it.
 */
export const QUOTE_STATUS_STYLES: StatusTable<Quotation['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none', next: ['sent', 'rejected'] },
  sent: { ar: 'مُرسَل', en: 'Sent', tone: 'info', next: ['accepted', 'rejected', 'expired'] },
  accepted: { ar: 'مقبول', en: 'Accepted', tone: 'good', next: [] },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk', next: [] },
  expired: { ar: 'منتهٍ', en: 'Expired', tone: 'warn', next: [] },
  // Accepted, and made into an order.
  converted: { ar: 'مقبول', en: 'Accepted', tone: 'good', next: [] },
}

/** Whether nobody answered a quote by its last day. */
export const isQuoteLapsed = ({ status, valid_until }: Pick<Quotation, 'status' | 'valid_until'>, today: string) =>
  status === 'sent' && Boolean(valid_until) && textOf(valid_until).slice(0, 10) < today

export const newQuoteLine = (): SaleLine => ({ id: uid(), description: '', qty: 1, unit_price: '' })

/** The lines that are saved: those that offer something. */
export const finishedLines = (lines: readonly SaleLine[]): QuoteLine[] =>
  lines
    .filter(({ description, qty }) => description.trim() && num(qty) > 0)
    .map(({ description, qty, unit_price }) => ({
      description: description.trim(),
      qty: num(qty),
      price: num(unit_price),
    }))
