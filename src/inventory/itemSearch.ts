import type { InventoryItem } from '../foundation/backend/schema'
import { textSearch } from '../foundation/text/textSearch'

export interface ItemSearch {
  /** The item of a code, else of an id. Of several items with one code the first counts, as everywhere. */
  byCode: (text: string) => InventoryItem | undefined
  byBarcode: (text: string) => InventoryItem | undefined
  /** Items whose code, name or barcode hold what was typed, the likeliest first. */
  search: (query: string, limit: number) => InventoryItem[]
}

/** Looks up items at every keystroke. What that takes is prepared once for a list, when it is first needed. */
export function itemSearch(items: readonly InventoryItem[]): ItemSearch {
  let codes: Map<string | null, InventoryItem> | undefined
  let find: ReturnType<typeof textSearch> | undefined

  return {
    byCode(text) {
      if (!text) return undefined
      codes ??= new Map(items.toReversed().map(item => [item.code, item]))
      return codes.get(text) ?? items.find(({ id }) => id === text)
    },
    byBarcode(text) {
      const barcode = text.trim()
      return barcode ? items.find(item => item.barcode?.trim() === barcode) : undefined
    },
    search(query, limit) {
      find ??= textSearch(items.map(({ code, name, barcode }) => `${code ?? ''} ${name} ${barcode ?? ''}`))
      return find(query, limit).map(place => items[place])
    },
  }
}
