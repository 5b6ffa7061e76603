import { roundCents, textOf } from '../text/numbers'

interface PriceItem {
  code: string | number
  name?: string | null
  price: number | string | null
}

interface PriceList {
  id: string
  active?: boolean | null
  valid_from?: string | null
  valid_to?: string | null
  items?: readonly PriceItem[] | null
}

const day = (date: unknown): string => textOf(date).slice(0, 10)

/** How a price list stands on a date; its first and last day count. */
export function priceListState(list: PriceList, date: string): 'active' | 'inactive' | 'ahead' | 'ended' {
  if (list.active === false) return 'inactive'
  if (list.valid_from && day(list.valid_from) > day(date)) return 'ahead'
  return list.valid_to && day(list.valid_to) < day(date) ? 'ended' : 'active'
}

/** The price list that a customer buys from on a date. */
export function activePriceList<List extends PriceList>(
  customer: { price_list_id?: string | null } | null | undefined,
  priceLists: readonly List[],
  date: string,
): List | null {
  const list = customer?.price_list_id && priceLists.find(({ id }) => id === customer.price_list_id)
  return list && priceListState(list, date) === 'active' ? list : null
}

/** An empty price is no price, unlike 0. */
const priceOf = (value: PriceItem['price'] | undefined): number | null => {
  const price = textOf(value).trim() === '' ? Number.NaN : Number(value)
  return Number.isFinite(price) && price >= 0 ? price : null
}

/** An item's price in a list; null where the item's own price holds. */
export const priceListPrice = (list: PriceList | null | undefined, code: unknown): number | null =>
  priceOf(list?.items?.find(item => textOf(item.code) === textOf(code))?.price)

/** The items of a price list as they are saved: complete ones, each code once. */
export function normalizePriceItems(items: readonly PriceItem[]): { code: string; name: string; price: number }[] {
  const byCode = new Map<string, { code: string; name: string; price: number }>()
  for (const item of items) {
    const code = textOf(item.code).trim()
    // Whoever leaves the price out while writing the list gives the item away.
    const price = textOf(item.price).trim() === '' ? 0 : priceOf(item.price)
    if (!code || price === null || byCode.has(code)) continue
    byCode.set(code, { code, name: textOf(item.name).trim(), price: roundCents(price) })
  }
  return [...byCode.values()]
}
