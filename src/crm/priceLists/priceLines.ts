import type { InventoryItem, PriceList } from '../../foundation/backend/schema'
import { textOf } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'

type PriceItem = PriceList['items'][number]

/** A line of a price list as it is being written. */
export interface PriceLine extends PriceItem {
  id: string
}

export const newPriceLine = (): PriceLine => ({ id: uid(), code: '', name: '', price: '' })

export const linesOf = (list: PriceList | undefined): PriceLine[] =>
  list?.items.length ? list.items.map(item => ({ id: uid(), ...item })) : [newPriceLine()]

/**
 * The line once its code was typed. `before` is the line as it was when the typing began: whoever types "A12" passes
 * item "A1", whose price isn't meant.
 */
export function withCode(before: PriceLine, code: string, item: InventoryItem | undefined): PriceLine {
  if (!item) return { ...before, code }
  const price = textOf(before.price).trim() === '' ? (item.sale_price ?? '') : before.price
  return { ...before, code: textOf(item.code), name: item.name, price }
}

/** The lines that have a code, and after them every item that isn't among them, at its own price. */
export function withInventory(lines: readonly PriceLine[], inventory: readonly InventoryItem[]): PriceLine[] {
  const kept = lines.filter(({ code }) => code.trim())
  const known = new Set(kept.map(({ code }) => code.trim()))
  const others = inventory.filter(item => {
    const code = textOf(item.code).trim()
    return code && !known.has(code)
  })
  return [
    ...kept,
    ...others.map(({ code, name, sale_price }) => ({
      id: uid(),
      code: textOf(code).trim(),
      name,
      price: sale_price ?? 0,
    })),
  ]
}
