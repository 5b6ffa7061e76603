import type { KeyboardEvent, RefObject } from 'react'
import { flushSync } from 'react-dom'
import type { Customer, InventoryItem, PriceList } from '../../foundation/backend/schema'
import type { Suggestion } from '../../foundation/kit/SuggestInput'
import type { Store } from '../../foundation/store'
import { newInvoiceLine } from '../../foundation/tax/invoiceMaths'
import { num, toLatinDigits } from '../../foundation/text/numbers'
import { textSearch } from '../../foundation/text/textSearch'
import { itemSearch } from '../../inventory/itemSearch'
import { createScanDetector } from '../../pos/devices/scanDetector'
import {
  type DraftLine,
  type InvoiceDraft,
  isBlankLine,
  itemFields,
  nameCustomer,
  priceFor,
  withLine,
  withoutLine,
  withScannedItem,
} from './draft'

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement | HTMLButtonElement

const isField = (target: unknown): target is Field =>
  target instanceof HTMLInputElement ||
  target instanceof HTMLSelectElement ||
  target instanceof HTMLTextAreaElement ||
  target instanceof HTMLButtonElement

/** The fields of a line are named by its id and theirs. */
export const lineFieldName = (lineId: string, field: keyof DraftLine | ''): string => `${lineId}/${field}`
const lineFieldOf = ({ name }: Field): string[] => name.split('/')

/** What a line still needs after one of its fields; null when the next line can follow. */
function missingAfter(line: DraftLine, field: string, hasSerials: boolean): keyof DraftLine | null {
  if (field === 'item_code' && hasSerials && !line.serial_no) return 'serial_no'
  if (field === 'item_code' || field === 'serial_no') return line.description.trim() ? 'qty' : 'description'
  if (field === 'description') return 'qty'
  return field === 'qty' && num(line.unit_price) === 0 ? 'unit_price' : null
}

const SUGGESTIONS = 8
/** More than any barcode has. */
const KEYS_REMEMBERED = 100

interface Catalogue {
  inventory: InventoryItem[]
  customers: Customer[]
  priceLists: PriceList[]
}

export type InvoiceEditor = ReturnType<typeof invoiceEditor>

/**
 * What typing, choosing and scanning do to an invoice, and where the focus goes then. Enter leads on to what is missing
 * next and never saves, because a saved invoice can't be taken back.
 */
export function invoiceEditor(
  form: RefObject<HTMLFormElement | null>,
  draft: Store<InvoiceDraft>,
  { inventory, customers, priceLists }: Catalogue,
) {
  const items = itemSearch(inventory)
  const customerNames = [...new Set(customers.map(({ name }) => name))]
  let findCustomers: ReturnType<typeof textSearch> | undefined
  // The same item is scanned again for every piece of it.
  const scanner = createScanDetector({ dedupeMs: 0 })
  /** The invoice before each of the last keys, to take back what a scan typed into a field. */
  let beforeKeys: InvoiceDraft[] = []

  const fieldsOf = (item: InventoryItem) =>
    itemFields(item, priceFor(draft.get().customer_name, item, customers, priceLists))

  function focus(field: unknown) {
    if (!isField(field)) return
    field.focus()
    if ('select' in field) field.select()
  }

  const focusLine = (lineId: string, field: keyof DraftLine) =>
    focus(form.current?.elements.namedItem(lineFieldName(lineId, field)))

  function addLine(line = newInvoiceLine()) {
    flushSync(() => draft.set({ items: [...draft.get().items, line] }))
    focusLine(line.id, 'item_code')
  }

  /** Goes to the line that waits for an item, and adds one where none does. */
  function goToNewLine() {
    const blank = draft.get().items.findLast(isBlankLine)
    if (blank) focusLine(blank.id, 'item_code')
    else addLine()
  }

  function goOnFromLine(line: DraftLine, field: string) {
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

  const hasSerials = (line: DraftLine): boolean => items.byCode(line.item_code)?.tracking === 'serial'

  return {
    addLine: () => addLine(),
    hasSerials,

    suggestCustomers(text: string): Suggestion[] {
      findCustomers ??= textSearch(customerNames)
      return findCustomers(text, SUGGESTIONS).map(place => ({ value: customerNames[place] }))
    },

    suggestItems: (text: string): Suggestion[] =>
      items.search(text, SUGGESTIONS).map(({ id, code, name }) => ({ value: code || id, label: name })),

    enterCustomer(name: string, chosen: boolean) {
      flushSync(() => draft.set(nameCustomer(draft.get(), name, customers)))
      // A known customer brings the other fields along.
      if (chosen) goToNewLine()
    },

    changeLine: (id: string, changes: Partial<DraftLine>) => draft.set(withLine(draft.get(), id, changes)),

    removeLine: (id: string) => draft.set(withoutLine(draft.get(), id)),

    /**
     * Takes what was typed as the code of an item. `before` is the line as it was when the typing began: "A12" is no
     * item "A1", and keeps nothing of it.
     */
    enterItem(before: DraftLine, text: string, chosen: boolean) {
      const item = items.byCode(text)
      const fields = item ? fieldsOf(item) : { ...before, item_code: text }
      flushSync(() => draft.set(withLine(draft.get(), before.id, fields)))
      if (chosen) goOnFromLine({ ...before, ...fields }, 'item_code')
    },

    /** A barcode that was typed and left is the item's that bears it. */
    leaveItem(line: DraftLine) {
      const item = items.byCode(line.item_code) ? undefined : items.byBarcode(line.item_code)
      if (item) draft.set(withLine(draft.get(), line.id, fieldsOf(item)))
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
      flushSync(() => draft.set(withScannedItem(untouched, fields)))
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
