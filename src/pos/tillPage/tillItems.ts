import { num } from '../../foundation/text/numbers'
import type { PosCart, SaleItem } from '../offlineOutbox/cart'

/** The least that is sold at once, and so the least that has to be there. */
const PIECE = 1

/**
 * How much of an item can still be sold here: what there was when the device last heard of it, less what it has sold since
 * and what is in the cart. `since` is what it has sold, by item code.
 */
export function availableQty(item: SaleItem, since: Map<string, number>, cart: PosCart): number {
  const code = item.code ?? ''
  const inCart = cart.lines.reduce((sum, line) => sum + (line.item_code === code ? line.qty : 0), 0)
  // Weighed goods leave a remainder of binary fractions.
  return Math.max(0, Number((num(item.qty) - (since.get(code) ?? 0) - inCart).toFixed(6)))
}

export const canAdd = (available: number, qty = PIECE): boolean => available >= Math.max(qty, PIECE)

const HOUR_MS = 3_600_000

/** How old the products are, in whole hours. */
export const hoursSince = (time: string, now = Date.now()): number =>
  Math.max(0, Math.round((now - new Date(time).getTime()) / HOUR_MS))
