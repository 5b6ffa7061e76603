import { num } from '../../foundation/text/numbers'
import { plain } from '../../foundation/text/textSearch'
import { type PosCart, quantity, type SaleItem } from './cart'

/** Whether a code is the scanned one, whatever its letters' case. */
function isCode(code: string | null, scanned: string): boolean {
  return code !== null && code.length >= scanned.length && code.trim().toLowerCase() === scanned
}

/** The item of a barcode or, without one, of a code. */
export function findItemByCode<Item extends SaleItem>(items: readonly Item[], text: string): Item | undefined {
  const scanned = text.trim().toLowerCase()
  if (!scanned) return undefined
  return items.find(item => isCode(item.barcode, scanned)) ?? items.find(item => isCode(item.code, scanned))
}

/** What items are found by, prepared once: fifty thousand are too many for every keystroke. A sale changes only a few. */
const prepared = new WeakMap<SaleItem, string>()

function searchText(item: SaleItem): string {
  const text = prepared.get(item) ?? plain(`${item.name}\n${item.code ?? ''}\n${item.barcode ?? ''}`)
  prepared.set(item, text)
  return text
}

/** The items with a text in their name, code or barcode, in the order of the list. */
export function searchItems<Item extends SaleItem>(items: readonly Item[], text: string, category = ''): Item[] {
  const wanted = plain(text.trim())
  return items.filter(
    item => (!category || category === (item.asset_category ?? '')) && (!wanted || searchText(item).includes(wanted)),
  )
}

/**
 * How much of an item can be sold without a network, where `gone` went since it was read. What never lies in stock, such as a
 * coffee, stands below zero, and sells as it does with a network.
 */
export const leftToSell = (item: SaleItem, gone: number): number =>
  num(item.qty) < 0 ? Number.POSITIVE_INFINITY : Math.max(0, quantity(num(item.qty) - gone))

/** An item of which the cart holds more than there is. */
export interface StockShortfall {
  code: string
  /** In the cart. */
  q: number
  have: number
}

export function stockShortfall(cart: PosCart, items: readonly SaleItem[]): StockShortfall[] {
  const wanted = new Map<string, number>()
  for (const { item_code, qty } of cart.lines) wanted.set(item_code, (wanted.get(item_code) ?? 0) + num(qty))
  const stock = new Map<string, number>()
  for (const { code, qty } of items) {
    if (code !== null && wanted.has(code) && !stock.has(code)) stock.set(code, qty ?? 0)
  }
  return [...wanted].map(([code, q]) => ({ code, q, have: stock.get(code) ?? 0 })).filter(({ q, have }) => q > have)
}
