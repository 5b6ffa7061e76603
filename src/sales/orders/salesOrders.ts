import type { Figure } from '../../foundation/backend/jsonColumns'
import type { SalesDelivery, SalesOrder } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { SaleLine } from '../saleLines'

type OrderLine = SalesOrder['lines'][number]

/** What an order comes to in riyals, as the server works it out again. */
export function salesOrderTotals(lines: readonly Pick<OrderLine, 'qty' | 'unit_price' | 'tax_rate'>[]) {
  let net = 0
  let vat = 0
  for (const { qty, unit_price, tax_rate } of lines) {
    const value = num(qty) * num(unit_price)
    net += value
    vat += (value * num(tax_rate === '' ? VAT_PERCENT : tax_rate)) / 100
  }
  const [subtotal, vatTotal] = [toHalalas(net), toHalalas(vat)]
  return {
    subtotal: fromHalalas(subtotal),
    vat_total: fromHalalas(vatTotal),
    total: fromHalalas(subtotal + vatTotal),
  }
}

export const newOrderLine = (): SaleLine & OrderLine => ({
  id: uid(),
  description: '',
  qty: 1,
  unit_price: 0,
  tax_rate: VAT_PERCENT,
})

/** The lines of an order as they are stored, without those that describe nothing; null when one has no quantity. */
export function validateSalesOrder(lines: readonly OrderLine[]): OrderLine[] | null {
  const kept = lines
    .filter(({ description }) => description.trim())
    .map(({ id, description, qty, unit_price, tax_rate }) => ({
      id,
      description: description.trim(),
      qty: num(qty),
      unit_price: num(unit_price),
      tax_rate: num(tax_rate),
    }))
  return kept.length > 0 && kept.every(({ qty }) => qty > 0) ? kept : null
}

type Ordered = Pick<SalesOrder, 'lines'>

type Delivered = Pick<SalesDelivery, 'lines' | 'taken_back_at'>

/** How much of each line was handed over, by line id. */
export function deliveredQtyByLine(order: Ordered, deliveries: readonly Delivered[]) {
  const delivered = new Map(order.lines.map(({ id }) => [id, 0]))
  for (const { id, qty } of deliveries.flatMap(({ lines, taken_back_at }) => (taken_back_at ? [] : lines))) {
    // Without the crumbs that 0.1 and 0.2 leave.
    delivered.set(id, Number(((delivered.get(id) ?? 0) + num(qty)).toFixed(6)))
  }
  return delivered
}

/** How much of each line is still to be handed over, by line id. */
export function remainingQtyByLine(order: Ordered, deliveries: readonly Delivered[]) {
  const delivered = deliveredQtyByLine(order, deliveries)
  return new Map(
    order.lines.map(({ id, qty }) => [id, Number(Math.max(0, num(qty) - (delivered.get(id) ?? 0)).toFixed(6))]),
  )
}

/** The lines of a delivery note, and what is wrong with them. */
export function validateDelivery(remaining: ReadonlyMap<string, number>, wanted: Record<string, Figure>) {
  const lines = [...remaining.keys()].map(id => ({ id, qty: num(wanted[id]) })).filter(({ qty }) => qty > 0)
  const error =
    lines.length === 0
      ? ('nothing_to_deliver' as const)
      : lines.some(({ id, qty }) => qty > (remaining.get(id) ?? 0))
        ? ('over_delivery' as const)
        : null
  return { lines, error }
}
