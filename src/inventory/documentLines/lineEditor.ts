import type { KeyboardEvent, RefObject } from 'react'
import { flushSync } from 'react-dom'
import type { InventoryItem } from '../../foundation/backend/schema'
import { createScanDetector } from '../../foundation/barcodes/scanDetector'
import type { Store } from '../../foundation/store'
import { num, toLatinDigits } from '../../foundation/text/numbers'
import { itemSearch } from '../itemSearch'
import {
  type DocumentLine,
  isBlankLine,
  repriced,
  type WithLines,
  withLine,
  withoutLine,
  withScannedItem,
} from './documentLines'

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement | HTMLButtonElement

const isField = (target: unknown): target is Field =>
  target instanceof HTMLInputElement ||
  target instanceof HTMLSelectElement ||
  target instanceof HTMLTextAreaElement ||
  target instanceof HTMLButtonElement

/** The fields of a line are named by its id and theirs. */
export const lineFieldName = (lineId: string, field: keyof DocumentLine | ''): string => `${lineId}/${field}`
const lineFieldOf = ({ name }: Field): string[] => name.split('/')

/** What a line still needs after one of its fields; null when the next line can follow. */
function missingAfter(line: DocumentLine, field: string, hasSerials: boolean): keyof DocumentLine | null {
  if (field === 'item_code' && hasSerials && !line.serial_no) return 'serial_no'
  if (field === 'item_code' || field === 'serial_no') return line.description.trim() ? 'qty' : 'description'
  if (field === 'description') return 'qty'
  return field === 'qty' && num(line.unit_price) === 0 ? 'unit_price' : null
}

/** More than any barcode has. */
const KEYS_REMEMBERED = 100

interface LineSource<Draft extends WithLines> {
  inventory: InventoryItem[]
  newLine: () => Draft['items'][number]
  /** What a piece of an item costs in the document as it is. */
  priceOf: (item: InventoryItem, draft: Draft) => number
  /** The document names the units of items that have serial numbers. */
  namesSerials?: boolean
}

export type LineEditor = ReturnType<typeof lineEditor>

/**
 * What typing, choosing and scanning do to the lines of a document, and where the focus goes then. Enter leads on to what
 * is missing next and never saves, because a saved document can't be taken back.
 */
export function lineEditor<Draft extends WithLines>(
  form: RefObject<HTMLFormElement | null>,
  draft: Store<Draft>,
  { inventory, newLine, priceOf, namesSerials = false }: LineSource<Draft>,
) {
  const items = itemSearch(inventory)
  // The same item is scanned again for every piece of it.
  const scanner = createScanDetector({ dedupeMs: 0 })
  /** The document before each of the last keys, to take back what a scan typed into a field. */
  let beforeKeys: Draft[] = []

  const fieldsOf = (item: InventoryItem) => ({
    item_code: item.code || item.id,
    description: item.name,
    unit_price: priceOf(item, draft.get()),
  })

  const changeLine = (id: string, changes: Partial<DocumentLine>) => draft.set(withLine(draft.get(), id, changes))

  function focus(field: unknown) {
    if (!isField(field)) return
    field.focus()
    if ('select' in field) field.select()
  }

  const focusLine = (lineId: string, field: keyof DocumentLine) =>
    focus(form.current?.elements.namedItem(lineFieldName(lineId, field)))

  function addLine() {
    const line = newLine()
    const before = draft.get()
    flushSync(() => draft.set({ ...before, items: [...before.items, line] }))
    focusLine(line.id, 'item_code')
  }

  /** Goes to the line that waits for an item, and adds one where none does. */
  function goToNewLine() {
    const blank = draft.get().items.findLast(isBlankLine)
    if (blank) focusLine(blank.id, 'item_code')
    else addLine()
  }

  function goOnFromLine(line: DocumentLine, field: string) {
    const missing = missingAfter(line, field, hasSerials(line))
    if (missing) return focusLine(line.id, missing)
    const { items: lines } = draft.get()
    const next = lines[lines.findIndex(({ id }) => id === line.id) + 1]
    if (next) focusLine(next.id, 'item_code')
    else addLine()
  }

  function goOnFrom(field: Field) {
    const [lineId, name] = lineFieldOf(field)
    const line = draft.get().items.find(({ id }) => id === lineId)
    if (line && !isBlankLine(line)) return goOnFromLine(line, name)
    const stops = [...(form.current?.elements ?? [])].filter(isField).filter(stop => {
      const isStop = !(stop instanceof HTMLButtonElement) || stop.type === 'submit'
      return isStop && stop.tabIndex >= 0 && !stop.disabled && stop.checkVisibility()
    })
    // A blank line ends the lines.
    focus(stops.slice(stops.indexOf(field) + 1).find(stop => !line || lineFieldOf(stop).length === 1))
  }

  const hasSerials = (line: DocumentLine): boolean =>
    namesSerials && items.byCode(line.item_code)?.tracking === 'serial'

  return {
    addLine,
    goToNewLine,
    hasSerials,
    changeLine,

    suggestItems: items.suggest,

    /** Changes what prices depend on: a customer, a currency or its rate. */
    changeTerms(changes: Partial<Draft>) {
      const before = draft.get()
      const now = { ...before, ...changes }
      const itemOf = (line: DocumentLine) => items.byCode(line.item_code)
      const priceIn = (document: Draft) => (item: InventoryItem) => priceOf(item, document)
      draft.set({ ...now, items: repriced(now.items, itemOf, priceIn(before), priceIn(now)) })
    },

    removeLine: (id: string) => draft.set(withoutLine(draft.get(), id)),

    /**
     * Takes what was typed as the code of an item. `before` is the line as it was when the typing began: "A12" is no
     * item "A1", and keeps nothing of it.
     */
    enterItem(before: DocumentLine, text: string, chosen: boolean) {
      const item = items.byCode(text)
      const fields = item ? fieldsOf(item) : { ...before, item_code: text }
      flushSync(() => changeLine(before.id, fields))
      if (chosen) goOnFromLine({ ...before, ...fields }, 'item_code')
    },

    /** A barcode that was typed and left is the item's that bears it. */
    leaveItem(line: DocumentLine) {
      const item = items.byCode(line.item_code) ? undefined : items.byBarcode(line.item_code)
      if (item) changeLine(line.id, fieldsOf(item))
    },

    /** What a scanner types is an item, whichever field has the focus. */
    takeScan(event: KeyboardEvent<HTMLFormElement>) {
      if (event.key.length === 1) beforeKeys = [...beforeKeys.slice(1 - KEYS_REMEMBERED), draft.get()]
      const code = toLatinDigits(scanner.feed(event.key, event.timeStamp))
      if (!code || !isField(event.target)) return
      // Where codes belong, one is typed as well as scanned, and the field finds its item by itself.
      const typesCode = lineFieldOf(event.target)[1] === 'item_code'
      const item = items.byBarcode(code) ?? (typesCode ? undefined : items.byCode(code))
      const untouched = beforeKeys.at(-code.length)
      // A code that nobody knows presses no button.
      if (!item && event.target instanceof HTMLButtonElement) event.preventDefault()
      if (!item || !untouched) return
      event.preventDefault()
      event.stopPropagation()
      const fields = fieldsOf(item)
      flushSync(() => draft.set(withScannedItem(untouched, fields, newLine)))
      const line = draft.get().items.find(({ item_code }) => item_code === fields.item_code)
      // The serial number is scanned next, and has its own field.
      if (line && missingAfter(line, 'item_code', hasSerials(line)) === 'serial_no') focusLine(line.id, 'serial_no')
      else goToNewLine()
    },

    pressKey(event: KeyboardEvent<HTMLFormElement>) {
      const { target } = event
      if (event.key !== 'Enter' || event.defaultPrevented) return
      if (!isField(target) || target instanceof HTMLButtonElement) return
      event.preventDefault()
      goOnFrom(target)
    },
  }
}
