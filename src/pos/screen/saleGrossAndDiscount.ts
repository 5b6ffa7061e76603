import { computeInvoiceTotals, fromHalalas, type PricedLine, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num } from '../../foundation/text/numbers'

/** What lines cost before every discount, and what all discounts took off. */
export function saleGrossAndDiscount(
  lines: readonly PricedLine[],
  discountType: 'amount' | 'percent' = 'amount',
  discountValue = 0,
): { gross: number; discount: number } {
  const gross = lines.reduce((sum, line) => sum + toHalalas(num(line.qty) * num(line.unit_price)), 0)
  const after = toHalalas(computeInvoiceTotals(lines, discountType, discountValue).totals.afterDiscount)
  return { gross: fromHalalas(gross), discount: fromHalalas(Math.max(0, gross - after)) }
}
