import { expect, test } from 'vitest'
import { newInvoiceLine } from '../../foundation/tax/invoiceMaths'
import { type ItemFields, vatFields, withoutLine, withScannedItem } from './draftLines'

const draft = { items: [newInvoiceLine()] }
const scan = (before: typeof draft, fields: ItemFields) => withScannedItem(before, fields, newInvoiceLine)

test('a scanned item is counted on its line, else it takes the first blank one', () => {
  const fields = { item_code: 'A', description: 'Apple', unit_price: 10 }
  const once = scan(draft, fields)
  expect(once.items).toMatchObject([{ ...fields, qty: 1 }])
  const other = { ...fields, item_code: 'B' }
  const three = [fields, other].reduce(scan, once)
  expect(three.items).toMatchObject([{ ...fields, qty: 2 }, other])
})

test('the VAT of a line follows its category, and the last line stays', () => {
  expect(['Z', 'E', 'O', 'S'].map(category => vatFields(category).tax_rate)).toEqual([0, 0, 0, 15])
  expect(withoutLine(draft, draft.items[0].id).items).toHaveLength(1)
})
