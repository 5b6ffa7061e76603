import { expect, test } from 'vitest'
import type { Customer, InventoryItem, PriceList } from '../../foundation/backend/schema'
import { dueDateOf } from '../../foundation/tax/dueDate'
import { addDays, todayISO } from '../../foundation/text/dates'
import { isDirty, nameCustomer, newDraft, priceFor } from './draft'

const customer = (fields: Partial<Customer>) => fields as Customer
const customers = [
  customer({ name: 'Ali', code: 'C1', tax_number: '300 1234 5670 0003', address: 'Olaya' }),
  customer({ name: 'Ali & Sons', code: null, tax_number: null }),
]
const draft = newDraft(null, null)
const named = (names: string[], from = draft) =>
  names.reduce((current, name) => nameCustomer(current, name, '', customers), from)

test.each([
  ['a known customer brings code, VAT number and address', ['Al', 'Ali'], 'C1', '300123456700003', 'Olaya'],
  ['also one who is written in other letters', [' aLI'], 'C1', '300123456700003', 'Olaya'],
  ['a longer name is somebody else', ['Ali', 'Ali A'], '', '', ''],
  ['and may be known too', ['Ali', 'Ali ', 'Ali & Sons'], '', '', ''],
])('%s', (_, names, code, vat, address) => {
  expect(named(names)).toMatchObject({ customer_code: code, customer_tax_number: vat, customer_address: address })
})

test('what was typed of an unknown customer stays while the name is typed on', () => {
  const typed = { ...draft, customer_code: 'X', customer_tax_number: '3' }
  expect(named(['N', 'No'], typed)).toMatchObject({ customer_code: 'X', customer_tax_number: '3' })
})

const item = { id: 'i1', code: 'A', name: 'Apple', sale_price: 10 } as InventoryItem
const list = (changes = {}) =>
  ({ id: 'p', active: true, valid_to: null, items: [{ code: 'A', name: '', price: 0 }], ...changes }) as PriceList

test.each<[string, PriceList, string, number, string?]>([
  ['their price list, also for nothing', list(), 'Noor', 0],
  ['their price list, however their name is written', list(), ' noor', 0],
  ['the item after the last day of the list', list({ valid_to: addDays(-1) }), 'Noor', 10],
  ['the list that held on the day of the invoice', list({ valid_to: addDays(-1) }), 'Noor', 0, addDays(-1)],
  ['the item for everybody else', list(), 'Nooran', 10],
])('a customer pays by %s', (_, priceList, name, price, date) => {
  expect(priceFor(name, item, [customer({ name: 'Noor', price_list_id: 'p' })], [priceList], date)).toBe(price)
})

test('a new invoice is due thirty days after its date until that is typed, and loses nothing while it is empty', () => {
  expect(draft).toMatchObject({ date: todayISO(), payment_method: 'cash' })
  expect(dueDateOf(draft)).toBe(addDays(30))
  expect(dueDateOf({ ...draft, date: '2026-01-31' })).toBe('2026-03-02')
  expect(dueDateOf({ ...draft, date: '2026-01-31', due_date: '2026-02-10' })).toBe('2026-02-10')
  expect(isDirty(draft)).toBe(false)
  expect(isDirty({ ...draft, payment_ref: '7' })).toBe(true)
  expect(isDirty({ ...draft, items: [{ ...draft.items[0], unit_price: '5' }] })).toBe(true)
})
