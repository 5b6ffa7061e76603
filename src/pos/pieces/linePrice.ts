import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num } from '../../foundation/text/numbers'

type Amount = number | string | null | undefined

interface LinePrice {
  unit: number
  vatUnit: number
  unitGross: number
  net: number
  vat: number
  total: number
}

/** What the price of a line is made of, with what its discount takes off all of it. To be shown: a sale has its own sums. */
export function linePriceBreakdown(
  unitPrice: Amount,
  rate: Amount = VAT_PERCENT,
  qty: Amount = 1,
  discount: Amount = 0,
): LinePrice {
  const vatOf = (halalas: number) => toHalalas((fromHalalas(halalas) * num(rate)) / 100)
  const unit = toHalalas(unitPrice)
  const net = Math.max(0, toHalalas(fromHalalas(unit) * (num(qty) || 1)) - toHalalas(discount))
  return {
    unit: fromHalalas(unit),
    vatUnit: fromHalalas(vatOf(unit)),
    unitGross: fromHalalas(unit + vatOf(unit)),
    net: fromHalalas(net),
    vat: fromHalalas(vatOf(net)),
    total: fromHalalas(net + vatOf(net)),
  }
}
