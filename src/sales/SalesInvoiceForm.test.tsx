/*
 * Works through the invoice form the way people do, by keyboard, mouse and barcode scanner, and
 * checks what reaches onSave or what holds the invoice back. A helper renders the form with a
 * small register of items and one customer, which tests can replace through props. Each keydown in
 * this file gets an artificial time, because the form tells a scanner from a person by the speed
 * of the keys. Tenant settings and cost centres live in shared stores that have to be filled
 * before the form is rendered.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { field, show, type } from '../../tests/screen'
import type {
  CompanySettings,
  CostCentre,
  Customer,
  InventoryItem,
  PriceList,
  SalesInvoice,
} from '../foundation/backend/schema'
import { costCentreCache, tenantContext } from '../foundation/backend/tenantContext'
import { confirmDiscard } from '../foundation/forms/unsavedGuard'
import { FxContext } from '../foundation/tax/FxContext'
import { addDays } from '../foundation/text/dates'
import { SalesInvoiceForm } from './SalesInvoiceForm'

/**
 * The id follows from the code, and the price is 10 unless given, which keeps the sums below easy
 * to follow.
 */
const item = (fields: Partial<InventoryItem>) =>
  ({ id: `id-${fields.code}`, sale_price: 10, ...fields }) as InventoryItem
/**
 * B2 is also the beginning of B20 and stands after it, so a search that takes the first code
 * beginning with the text would find the wrong item. B2 is tracked by serial number.
 */
const inventory = [
  item({ code: 'A1', name: 'Apple', barcode: '628100001' }),
  item({ code: 'B20', name: 'Charger' }),
  item({ code: 'B2', name: 'Phone', sale_price: 1000, tracking: 'serial', barcode: '628100002' }),
]
/**
 * The tax number is what turns an invoice to this customer into a B2B one.
 */
const customers = [{ id: 'c', name: 'Noor Trading', code: 'C7', tax_number: '300123456700003' } as Customer]

const focused = () => document.activeElement?.getAttribute('data-testid')

/** Milliseconds between two keys: a person's, unless a test scans. */
let keyGap = 150
/**
 * Runs on through the whole file and is never set back, so the time of a key always lies after
 * that of the one before.
 */
let keyTime = 0
const timeKey = (event: KeyboardEvent) => {
  keyTime += keyGap
  // timeStamp can't be assigned on an event, so an own property is defined that hides the built-in
  // one.
  Object.defineProperty(event, 'timeStamp', { value: keyTime })
}
// Listens in the capture phase on window, so the time is in place before the form's own handlers
// read it.
window.addEventListener('keydown', timeKey, true)

type Props = Partial<Parameters<typeof SalesInvoiceForm>[0]>

/**
 * The default onSave answers false, which the form takes as not stored.
 */
function open(onSave: (invoice: Partial<SalesInvoice>) => unknown = () => false, more: Props = {}) {
  show(<SalesInvoiceForm onSave={onSave} onClose={() => {}} customers={customers} inventory={inventory} {...more} />)
  return userEvent.setup({ delay: null })
}

beforeEach(() => tenantContext.set({ numbering: true }))
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('an invoice is written from the first field to the last without the mouse', async () => {
  const onSave = vi.fn()
  const user = open(onSave)
  // The form puts the focus on the customer by itself; the typing below starts without a click.
  expect(focused()).toBe('inv-customer')
  await user.keyboard('noor{ArrowDown}{Enter}')
  expect(field('inv-kind').textContent).toBe('Tax invoice (B2B)')

  // Enter takes the item found and goes on to the quantity. The price is known from the register,
  // so the next Enter starts a new line.
  await user.keyboard('appl{Enter}3{Enter}')
  // A tracked item asks for its serial number, and its quantity comes out as 1.
  await user.keyboard('b2{Enter}SN1{Enter}{Enter}')
  // X9 isn't in the register, so description, quantity and price are each typed.
  await user.keyboard('X9{Enter}Delivery{Enter}2{Enter}7.5{Enter}')
  // 3 × 10 + 1 × 1000 + 2 × 7.5 = 1045, and with 15% VAT 1201.75.
  expect(field('inv-total_due').textContent).toContain('1,201.75 SAR')
  // An item that isn't filled ends the lines.
  expect(focused()).toBe('inv-line-3-code')
  // Enter on the empty code leaves the lines for the discount. It comes off before VAT: (1045 −
  // 10) × 1.15 = 1190.25.
  await user.keyboard('{Enter}10{Enter}{Enter}{Enter}{Enter}R-7{Enter}')
  expect(focused()).toBe('inv-save')
  // Enter in the last field only moves to the save button; saving takes one more.
  expect(onSave).not.toHaveBeenCalled()
  await user.keyboard('{Enter}')

  // Quantities and prices that were typed arrive as text, those filled in by the form as numbers.
  expect(onSave).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      ...{ customer_name: 'Noor Trading', customer_code: 'C7', customer_tax_number: '300123456700003' },
      items: [
        expect.objectContaining({ item_code: 'A1', description: 'Apple', qty: '3', unit_price: 10 }),
        expect.objectContaining({ item_code: 'B2', qty: 1, unit_price: 1000, serial_no: 'SN1' }),
        expect.objectContaining({ item_code: 'X9', description: 'Delivery', qty: '2', unit_price: '7.5' }),
      ],
      ...{ discount_value: 10, payment_ref: 'R-7', total: 1190.25 },
    }),
  )
})

test('what a scanner types is an item, whichever field has the focus', async () => {
  const onSave = vi.fn()
  const user = open(onSave)
  await user.click(field('inv-line-0-qty'))
  // The first key comes after a person's pause and the rest 5 ms apart, as from a scanner. The gap
  // is set back afterwards, or later typing would be taken for a scan.
  const scan = async ([first, ...others]: string) => {
    await user.keyboard(first)
    keyGap = 5
    await user.keyboard(`${others.join('')}{Enter}`)
    keyGap = 150
  }
  // The 4 is typed by hand and must survive the scan that follows in the same field, while the
  // scanned digits must not stay there.
  await user.keyboard('4')
  await scan('628100001')
  expect(field('inv-line-0-code').value).toBe('A1')
  expect(field('inv-line-0-qty').value).toBe('4')
  expect(focused()).toBe('inv-line-1-code')
  // An item that already has a line gets one more of it, 4 to 5, rather than a second line.
  await scan('628100001')
  expect(field('inv-line-0-qty').value).toBe('5')
  expect(field('inv-line-1-code').value).toBe('')

  // B2 needs a serial number, so the scan after it fills that in, although SN-0001 is no item's
  // barcode.
  await scan('628100002')
  await scan('SN-0001')
  expect(screen.getByLabelText<HTMLInputElement>('serial numbers').value).toBe('SN-0001')
  // The Apple is still found on the first line, 5 to 6, and the tracked line keeps its 1.
  await scan('628100001')
  expect(field('inv-line-0-qty').value).toBe('6')
  expect(field('inv-line-1-qty').value).toBe('1')

  // A code that no item has stays in the field as ordinary text.
  await user.click(field('inv-address'))
  await scan('999999999')
  expect(field('inv-address').value).toBe('999999999')
  await user.type(field('inv-customer'), 'Sara')
  // A scan ends with Enter, which would press the focused save button; it must not send the
  // invoice.
  act(() => field('inv-save').focus())
  await scan('999999999')
  expect(onSave).not.toHaveBeenCalled()
})

test('an invoice asks the prices of whoever stands on it, in its own currency, but for those that were typed', async () => {
  // The list prices only A1, so B20 keeps the register's price whoever the customer is.
  const prices = [{ id: 'p', active: true, items: [{ code: 'A1', name: '', price: 7.5 }] }] as PriceList[]
  // Noor has the price list, Sara has none and pays what the register says.
  const named = [{ ...customers[0], price_list_id: 'p' }, { id: 's', name: 'Sara' } as Customer]
  const rates = [{ currency_code: 'USD', functional_currency_code: 'SAR', rate: 3.75, rate_date: '2026-01-01' }]
  show(
    <FxContext value={{ enabled: true, rates, saveRate: async () => null }}>
      <SalesInvoiceForm
        {...{ customers: named, inventory, priceLists: prices }}
        onSave={() => false}
        onClose={() => {}}
      />
    </FxContext>,
  )
  const user = userEvent.setup({ delay: null })
  const asked = () => [0, 1].map(line => field(`inv-line-${line}-price`).value)
  // Sets the whole name in one change, so no half-typed name is looked up on the way.
  const name = (text: string) => fireEvent.change(field('inv-customer'), { target: { value: text } })
  await user.click(field('inv-line-0-code'))
  await user.keyboard('a1{Enter}1{Enter}b20{Enter}1{Enter}')
  // From here the second price counts as typed by hand. It has to stay 12 through each change of
  // customer, currency and rate below.
  await user.clear(field('inv-line-1-price'))
  await user.type(field('inv-line-1-price'), '12')
  expect(asked()).toEqual(['10', '12'])
  // The name is matched whatever its case, and brings both the list price and the tax number.
  name('noor trading')
  expect(asked()).toEqual(['7.5', '12'])
  expect(field('inv-buyer-vat').value).toBe('300123456700003')

  await user.clear(field('fx-currency'))
  await user.type(field('fx-currency'), 'USD')
  // 7.5 SAR at 3.75 to the dollar is 2.
  expect(asked()).toEqual(['2', '12'])
  await user.clear(field('fx-rate'))
  await user.type(field('fx-rate'), '3')
  // A rate typed by hand counts as well: 7.5 / 3 = 2.5.
  expect(asked()).toEqual(['2.5', '12'])
  name('Sara')
  // Sara pays the register's price: 10 / 3, rounded to 3.33.
  expect(asked()).toEqual(['3.33', '12'])
  await user.click(field('inv-line-2-code'))
  await user.keyboard('b20{Enter}')
  // A line added after the currency was chosen starts with the converted price too.
  expect(field('inv-line-2-price').value).toBe('3.33')
})

test('a customer who is chosen by mouse brings the rest, and the first item is next', async () => {
  const user = open()
  await user.click(field('inv-customer'))
  // One click on the option has to do three things: fill in the code, close the list and move the
  // focus to the first item.
  await user.click(screen.getByRole('option', { name: 'Noor Trading' }))
  expect(field('inv-customer-code').value).toBe('C7')
  expect(focused()).toBe('inv-line-0-code')
  expect(screen.queryByRole('listbox')).toBeNull()
})

test.each(['qty', 'price'])(
  'a deduction written as a line (%s) keeps its minus, and holds the invoice back',
  async name => {
    const onSave = vi.fn()
    const user = open(onSave)
    await user.keyboard('Noor Trading')
    await user.type(field('inv-line-0-description'), 'Paid ahead')
    // The price starts at 500, so in the first row a negative quantity meets a real price. In the
    // second row the −500 must replace it.
    type('inv-line-0-price', '500')
    await user.type(field(`inv-line-0-${name}`), '-500')
    await user.click(field('inv-save'))
    // The minus has to stay visible: dropping it would turn a deduction into a charge.
    expect(field(`inv-line-0-${name}`).value).toBe('-500')
    expect(screen.getByTestId('inv-error').textContent).toContain('below zero')
    expect(onSave).not.toHaveBeenCalled()
  },
)

test('a code finds its item in any case, and keeps nothing of the shorter one that it began with', async () => {
  const user = open()
  await user.type(field('inv-line-0-code'), 'a1')
  // The code is rewritten the way the register has it, and the rest of the item comes with it.
  expect(field('inv-line-0-code').value).toBe('A1')
  expect(field('inv-line-0-description').value).toBe('Apple')
  // Now the code reads A10, which no item has. Description and price came from A1 and have to go,
  // or the line would sell an unknown code as an apple.
  await user.keyboard('0')
  expect(field('inv-line-0-description').value).toBe('')
  expect(field('inv-line-0-price').value).toBe('0')
})

test('goods that are only described leave the stock: they are those of the register', async () => {
  const user = open()
  const lineOf = (at: number) => ['code', 'price'].map(name => field(`inv-line-${at}-${name}`).value)
  // Part of the description is enough to be offered the item; choosing it fills in code and price.
  await user.type(field('inv-line-0-description'), 'charg')
  await user.keyboard('{ArrowDown}{Enter}')
  expect(lineOf(0)).toEqual(['B20', '10'])
  await user.click(field('inv-add-line'))
  // Nothing is chosen from the list here. The description alone, apart from case and outer spaces,
  // identifies the item once the field is left, and the code may follow a little later.
  await user.type(field('inv-line-1-description'), ' apple ')
  await user.tab()
  await vi.waitFor(() => expect(lineOf(1)).toEqual(['A1', '10']))
})

test('whoever sells more than there is sees how much is left; a service is never in stock', () => {
  // The cleaning has a negative quantity and no cost price; the apple has both a stock and a cost.
  const stock = [
    item({ code: 'A1', name: 'Apple', qty: 75, cost_price: 4 }),
    item({ code: 'S1', name: 'Cleaning', qty: -3 }),
  ]
  open(undefined, { inventory: stock })
  type('inv-line-0-code', 'A1')
  // Selling exactly the 75 that are there is no shortage, so nothing is shown.
  type('inv-line-0-qty', '75')
  expect(screen.queryByTestId('inv-line-0-in-stock')).toBeNull()
  type('inv-line-0-qty', '90')
  expect(field('inv-line-0-in-stock').textContent).toMatch(/: 75$/)
  // The quantity is still 90, yet the hint goes away with the item.
  type('inv-line-0-code', 'S1')
  expect(screen.queryByTestId('inv-line-0-in-stock')).toBeNull()
})

test('nothing is lost when the invoice could not be saved, and it is sent again as the same one', async () => {
  // Keeps the resolver of the latest save, so the test decides when the answer comes.
  let answer: (stored: false) => void = () => {}
  const onSave = vi.fn((_: Partial<SalesInvoice>) => new Promise(resolve => (answer = resolve)))
  const user = open(onSave)
  await user.keyboard('Sara')
  await user.type(field('inv-line-0-description'), 'Tea')
  await user.click(field('inv-save'))
  // The second click falls while the first save is still waiting and must not send the invoice
  // twice.
  await user.click(field('inv-save'))
  expect(onSave).toHaveBeenCalledOnce()
  await act(async () => answer(false))

  expect([field('inv-customer').value, field('inv-line-0-description').value]).toEqual(['Sara', 'Tea'])
  // Declining the question keeps the form. That it is asked at all shows that the invoice still
  // counts as unsaved after the failed attempt.
  const asked = vi.spyOn(window, 'confirm').mockReturnValue(false)
  expect(confirmDiscard()).toBe(false)
  expect(asked).toHaveBeenCalledWith(expect.stringContaining('unsaved invoice'))
  // The focus is back on the button, so Enter alone tries again.
  expect(focused()).toBe('inv-save')
  await user.keyboard('{Enter}')
  // Both attempts carry the same id, by which a repeated invoice can be recognised as the one sent
  // before.
  const [first, second] = onSave.mock.calls.map(([invoice]) => invoice)
  expect(second.id).toBe(first.id)
})

test('a discount above the lines and a due date before the invoice hold it back, and say so beside their fields', async () => {
  const onSave = vi.fn()
  const user = open(onSave)
  await user.type(field('inv-customer'), 'Sara')
  await user.type(field('inv-line-0-code'), 'A1')
  // The selection covers the single character already in the field, so 10.01 replaces it. The one
  // line comes to 10, which is just exceeded.
  await user.type(field('inv-discount'), '10.01', { initialSelectionStart: 0, initialSelectionEnd: 1 })
  await user.selectOptions(field('inv-payment'), 'credit')
  fireEvent.change(field('inv-due-date'), { target: { value: addDays(-1) } })
  await user.click(field('inv-save'))
  expect(field('inv-discount-err').textContent).toBe('The discount is more than the lines come to')
  expect(field('inv-due-date-err').textContent).toBe('The due date is before the invoice date')
  expect(onSave).not.toHaveBeenCalled()

  // The same number is fine as a percentage: 10.01% of 10 is about 1. The due date moves to the
  // invoice's own day, the earliest that is accepted.
  await user.selectOptions(field('inv-discount-type'), 'percent')
  fireEvent.change(field('inv-due-date'), { target: { value: addDays(0) } })
  await user.click(field('inv-save'))
  expect(onSave).toHaveBeenCalledOnce()
})

test('the date says which earlier VAT return it falls into, and one to come holds the invoice back', async () => {
  // Today is 5 January 2026: four days back is still the same quarter, five days back is Q4 2025.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-05T09:00:00Z') })
  const onSave = vi.fn()
  const user = open(onSave)
  // The hint stands beside the label rather than in it, so the text is read from the element
  // around both.
  const about = () => field('inv-date').closest('label')?.parentElement?.textContent
  type('inv-date', '2026-01-01')
  expect(about()).not.toContain('VAT return')
  type('inv-date', '2025-12-31')
  expect(about()).toContain('earlier VAT return: Q4 2025')
  await user.type(field('inv-customer'), 'Sara')
  await user.type(field('inv-line-0-code'), 'A1')
  // Customer and item are filled in by now, so tomorrow's date is what holds the invoice back.
  type('inv-date', '2026-01-06')
  await user.click(field('inv-save'))
  expect(field('inv-date-err').textContent).toContain('a day to come')
  expect(onSave).not.toHaveBeenCalled()
})

test('what the company lacks for a tax invoice is told and stops nobody; closed cost centres are not offered', async () => {
  const centre = (fields: Partial<CostCentre>) => fields as CostCentre
  // Filled before the form opens. The closed centre must be missing from the options, while the
  // active one is shown with its code.
  costCentreCache.set({
    rows: [
      centre({ id: 'old', name: 'Old shop', status: 'closed' }),
      centre({ id: 'new', name: 'New shop', code: 'N1', status: 'active' }),
    ],
  })
  const onSave = vi.fn()
  const user = open(onSave, { settings: { company_name: 'Noor' } as CompanySettings, salesperson: 'Sara' })
  expect(field('inv-seller-warning').textContent).toContain('Company VAT number is missing')
  expect([...field('inv-cost-center').children].map(option => option.textContent)).toEqual([
    'No cost centre',
    'N1 — New shop',
  ])
  await user.selectOptions(field('inv-cost-center'), 'new')
  // No due date is entered; on credit the form sets it 30 days from today, as the saved invoice
  // shows.
  await user.selectOptions(field('inv-payment'), 'credit')
  await user.type(field('inv-customer'), 'Omar')
  await user.type(field('inv-line-0-code'), 'A1')
  await user.click(field('inv-save'))
  // The missing VAT number only gave a warning: the invoice is still handed over, with the
  // salesperson taken from the prop.
  expect(onSave).toHaveBeenCalledWith(
    expect.objectContaining({ cost_center_id: 'new', salesperson: 'Sara', due_date: addDays(30) }),
  )
})
