import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num, roundCents } from '../../foundation/text/numbers'

/** The parts of an amount that includes VAT. */
export function splitVatInclusive(gross: unknown, { vat_percent = VAT_PERCENT }: { vat_percent?: unknown } = {}) {
  const total = num(gross)
  const rate = num(vat_percent)
  const net = total / (1 + rate / 100)
  return { net: roundCents(net), vat: roundCents(total - net), total: roundCents(total), rate }
}

export const netOfVat = (gross: unknown, rate: unknown = VAT_PERCENT): number =>
  splitVatInclusive(gross, { vat_percent: rate }).net
