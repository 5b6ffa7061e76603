import type { InventoryItem } from '../../foundation/backend/schema'
import { comparableCode } from '../../foundation/reference/recordCodes'
import { textSearch } from '../../foundation/text/textSearch'
import type { CountLine } from './jsonColumns'

/** Finds lines of a sheet by what stands on the shelf: the item's name, its code or its barcode. */
export function lineFinder(lines: CountLine[], items: InventoryItem[]) {
  let keys: Map<string, CountLine> | undefined
  let search: ReturnType<typeof textSearch> | undefined
  const barcodes = () => new Map(items.map(({ id, barcode }) => [id, barcode?.trim()]))

  return {
    /** The line of exactly this code or barcode. */
    exact(text: string): CountLine | undefined {
      if (!keys) {
        const barcodeOf = barcodes()
        keys = new Map([
          ...lines.map(line => [comparableCode(line.code), line] as const),
          ...lines.map(line => [comparableCode(barcodeOf.get(line.item_id)), line] as const),
        ])
        keys.delete('')
      }
      return keys.get(comparableCode(text))
    },

    /** Those that hold all words, the likeliest first. */
    search(query: string): CountLine[] {
      if (!query.trim()) return lines
      if (!search) {
        const barcodeOf = barcodes()
        search = textSearch(
          lines.map(({ item_id, code, name }) => `${code ?? ''} ${name} ${barcodeOf.get(item_id) ?? ''}`),
        )
      }
      return search(query, lines.length).map(place => lines[place])
    },
  }
}
