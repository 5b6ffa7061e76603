import type { Figure } from '../../foundation/backend/jsonColumns'
import type { InventoryItem } from '../../foundation/backend/schema'
import { type PricedLine, vatCategory } from '../../foundation/tax/invoiceMaths'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num } from '../../foundation/text/numbers'

/** A line of a document as it is being written; some documents have more fields on theirs. */
export interface DocumentLine extends PricedLine {
  id: string
  item_code: string
  description: string
  qty: Figure
  unit_price: Figure
  serial_no?: string
}

export interface WithLines {
  items: DocumentLine[]
}

/** What a line takes over from its item. */
export type ItemFields = Pick<DocumentLine, 'item_code' | 'description' | 'unit_price'>

/** A line that was added and never filled. */
export const isBlankLine = (line: DocumentLine): boolean =>
  !line.item_code.trim() && !line.description.trim() && num(line.unit_price) === 0

/** The lines to save; null while none of them says how many of what. */
export function filledLines<Line extends DocumentLine>(lines: readonly Line[]): Line[] | null {
  const filled = lines.filter(line => !isBlankLine(line))
  return filled.some(line => num(line.qty) > 0 && line.description.trim()) ? filled : null
}

/** A line's VAT as chosen in the form. */
export function vatFields(chosen: string) {
  const category = vatCategory({ vat_category: chosen })
  return { vat_category: category, tax_rate: category === 'S' ? VAT_PERCENT : 0 }
}

/** The lines at the prices that their items have now. Prices that were typed or agreed stay. */
export const repriced = <Line extends { unit_price: Figure }>(
  lines: readonly Line[],
  itemOf: (line: Line) => InventoryItem | undefined,
  before: (item: InventoryItem) => number,
  now: (item: InventoryItem) => number,
): Line[] =>
  lines.map(line => {
    const item = itemOf(line)
    return item && num(line.unit_price) === before(item) ? { ...line, unit_price: now(item) } : line
  })

export const withLine = <Draft extends WithLines>(draft: Draft, id: string, changes: Partial<DocumentLine>): Draft => ({
  ...draft,
  items: draft.items.map(line => (line.id === id ? { ...line, ...changes } : line)),
})

/** The last line stays. */
export const withoutLine = <Draft extends WithLines>(draft: Draft, id: string): Draft =>
  draft.items.length > 1 ? { ...draft, items: draft.items.filter(line => line.id !== id) } : draft

/** One more piece of an item: on the line that holds it already, on the first blank line or on a new one. */
export function withScannedItem<Draft extends WithLines>(
  draft: Draft,
  fields: ItemFields,
  newLine: () => Draft['items'][number],
): Draft {
  const held = draft.items.find(line => line.item_code === fields.item_code)
  if (held) return withLine(draft, held.id, { qty: num(held.qty) + 1 })
  const blank = draft.items.find(isBlankLine)
  if (blank) return withLine(draft, blank.id, fields)
  return { ...draft, items: [...draft.items, { ...newLine(), ...fields }] }
}
