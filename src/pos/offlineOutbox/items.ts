import { num } from '../../foundation/text/numbers'
import { plain } from '../../foundation/text/textSearch'
import type { PosCart, SaleItem } from './cart'

/** Works something out once for each list: fifty thousand items are too many to prepare at every scan. */
function forList<Result>(work: (items: readonly SaleItem[]) => Result) {
  const known = new WeakMap<readonly SaleItem[], Result>()
  return (items: readonly SaleItem[]): Result => {
    const result = known.get(items) ?? work(items)
    known.set(items, result)
    return result
  }
}

const scanned = (text: string | null): string => (text ?? '').trim().toLowerCase()

/** By their codes, then by their barcodes, so that those win; the first item of each keeps it. */
const byCode = forList(items => {
  const found = new Map<string, SaleItem>()
  for (const field of ['code', 'barcode'] as const) {
    for (const item of items.toReversed()) found.set(scanned(item[field]), item)
  }
  found.delete('')
  return found
})

const searchTexts = forList(items =>
  plain(items.map(({ name, code, barcode }) => `${name}\n${code ?? ''}\n${barcode ?? ''}`).join('\0')).split('\0'),
)

/** The item of a barcode or, without one, of a code. */
export const findItemByCode = <Item extends SaleItem>(items: readonly Item[], text: string): Item | undefined =>
  byCode(items).get(scanned(text)) as Item | undefined

/** The items with a text in their name, code or barcode, in the order of the list. */
export function searchItems<Item extends SaleItem>(items: readonly Item[], text: string, category = ''): Item[] {
  const wanted = plain(text.trim())
  const texts = wanted ? searchTexts(items) : []
  return items.filter(
    (item, place) =>
      (!category || category === (item.asset_category ?? '')) && (!wanted || texts[place].includes(wanted)),
  )
}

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
    if (code !== null && wanted.has(code) && !stock.has(code)) stock.set(code, num(qty))
  }
  return [...wanted].map(([code, q]) => ({ code, q, have: stock.get(code) ?? 0 })).filter(({ q, have }) => q > have)
}
