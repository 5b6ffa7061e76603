import type { RestMenuItem, RestOrder } from '../../foundation/backend/schema'
import { VAT_FRACTION } from '../../foundation/tax/vatRate'
import { num } from '../../foundation/text/numbers'
import { rounded } from '../frame/materials'
import type { OrderedDish } from './jsonColumns'

/** An order with so many of a dish. A dish that is ordered keeps its name and price. */
export function setOrderLineQty(
  lines: readonly OrderedDish[],
  { id, name, price }: Pick<RestMenuItem, 'id' | 'name' | 'price'>,
  qty: number,
): OrderedDish[] {
  const before = lines.find(({ menu_id }) => menu_id === id)
  const line = { menu_id: id, name, price, ...before, qty: rounded(qty, 3) }
  if (line.qty <= 0) return lines.filter(other => other !== before)
  return before ? lines.map(other => (other === before ? line : other)) : [...lines, line]
}

/** What an order comes to, as the server works it out again. VAT is taken once. */
export function restaurantOrderTotals(lines: readonly OrderedDish[]): Pick<RestOrder, 'subtotal' | 'vat' | 'total'> {
  const subtotal = rounded(
    lines.reduce((sum, { qty, price }) => sum + qty * price, 0),
    2,
  )
  const vat = rounded(subtotal * VAT_FRACTION, 2)
  return { subtotal, vat, total: rounded(subtotal + vat, 2) }
}

/** What guests pay for each dish. Together that is the order's total, which is rounded once. */
export function dishTotals(lines: readonly OrderedDish[]): number[] {
  const upTo = (place: number) => num(restaurantOrderTotals(lines.slice(0, place)).total)
  return lines.map((_, at) => rounded(upTo(at + 1) - upTo(at), 2))
}

/** The dishes that were added since, and below 0 those that were taken off: colleagues add to the order as well. */
export function changedDishes(before: readonly OrderedDish[], after: readonly OrderedDish[]) {
  const qtyOf = (lines: readonly OrderedDish[], id: string) => lines.find(({ menu_id }) => menu_id === id)?.qty ?? 0
  const ids = new Set([...before, ...after].map(({ menu_id }) => menu_id))
  return [...ids]
    .map(menu_id => ({ menu_id, qty: rounded(qtyOf(after, menu_id) - qtyOf(before, menu_id), 3) }))
    .filter(({ qty }) => qty !== 0)
}
