import type { RestMenuItem, RestOrder } from '../../foundation/backend/schema'
import { fromHalalas, readPrice } from '../../foundation/tax/invoiceMaths'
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

const priced = ({ qty, price }: OrderedDish) => ({ qty, unit_price: price })

/**
 * What an order comes to, as the server works it out again. Guests pay the prices that they read, and VAT is what the net
 * leaves.
 */
export function restaurantOrderTotals(lines: readonly OrderedDish[]): Pick<RestOrder, 'subtotal' | 'vat' | 'total'> {
  const subtotal = rounded(
    lines.reduce((sum, { qty, price }) => sum + qty * price, 0),
    2,
  )
  const total = fromHalalas(readPrice(lines.map(priced)))
  return { subtotal, vat: rounded(total - subtotal, 2), total }
}

/** What guests pay for a dish of an order. */
export const dishTotal = (line: OrderedDish): number => fromHalalas(readPrice([priced(line)]))

/** The dishes that were added since, and below 0 those that were taken off: colleagues add to the order as well. */
export function changedDishes(before: readonly OrderedDish[], after: readonly OrderedDish[]) {
  const qtyOf = (lines: readonly OrderedDish[], id: string) => lines.find(({ menu_id }) => menu_id === id)?.qty ?? 0
  const ids = new Set([...before, ...after].map(({ menu_id }) => menu_id))
  return [...ids]
    .map(menu_id => ({ menu_id, qty: rounded(qtyOf(after, menu_id) - qtyOf(before, menu_id), 3) }))
    .filter(({ qty }) => qty !== 0)
}
