import { fireEvent, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { InventoryItem, Supplier } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { FxContext } from '../../foundation/tax/FxContext'
import { addDays, todayISO } from '../../foundation/text/dates'
import { PurchaseBillForm } from './PurchaseBillForm'

const order = {
  ...{ id: 'o', number: 'PO-7', date: '2026-05-01', supplier_name: 'Orders', currency_code: null, status: 'received' },
  items: [{ id: 'l', item_code: 'A1', description: 'Apple', qty: 3, unit_price: 5, tax_rate: 15 }],
}
vi.mock('../../foundation/backend/useFigures', () => ({
  useFigures(procedure: string, args: { p_supplier?: string } | null) {
    if (procedure === 'treasury_balances') return { figures: { cash: 450, vaults: [] } }
    const [known, figures] =
      procedure === 'orders_to_bill'
        ? ['Orders', [{ order, unbilled: { items: order.items, freight_cost: 0, supplier_tax_number: '' } }]]
        : ['paid ahead', { closing: -41_000 }]
    return { figures: args?.p_supplier === known ? figures : null }
  },
}))
// Without the pause in which somebody goes on typing.
vi.mock('../../foundation/backend/serverPages', () => ({ useTypedText: (text: string) => text }))

const suppliers = [
  { id: 's', name: 'Al Amal', tax_number: '300 1234 5670 0003' } as Supplier,
  { id: 'paid ahead', name: 'Torino' } as Supplier,
]
const inventory = [{ id: 'i', code: 'A1', name: 'Apple', cost_price: 4.5, sale_price: 9 } as InventoryItem]

function open() {
  const onSave = vi.fn(async () => null)
  show(
    <FxContext value={{ enabled: true, rates: [], saveRate: async () => null }}>
      <PurchaseBillForm {...{ onSave, suppliers, inventory }} onClose={() => {}} />
    </FxContext>,
  )
  return onSave
}
const methods = () => [...field('pur-payment').querySelectorAll('option')].map(({ value }) => value)

afterEach(() => tenantContext.set({ pay: null }))

test('a bill is written without the mouse, and what was refused stays', async () => {
  tenantContext.set({ pay: true })
  const onSave = open()
  const user = userEvent.setup({ delay: null })
  await user.keyboard('amal{ArrowDown}{Enter}')
  expect(field('pur-supplier-vat').value).toBe('300123456700003')
  await user.keyboard('appl{Enter}3{Enter}')
  expect(field('pur-line-0-price').value).toBe('4.5')
  await user.keyboard('X9{Enter}Ice{Enter}1{Enter}10{Enter}')
  await user.selectOptions(field('pur-line-1-vat'), 'Z')
  expect(field('pur-total_due').textContent).toContain('25.53 SAR')
  expect(methods()).toEqual(['cash', 'bank', 'credit'])
  await user.selectOptions(field('pur-payment'), 'credit')

  click('pur-save')
  await waitFor(() => expect(onSave).toHaveBeenCalledOnce())
  expect(onSave).toHaveBeenCalledWith(
    expect.objectContaining({
      ...{ supplier_name: 'Al Amal', supplier_tax_number: '300123456700003', date: todayISO(), freight_cost: 0 },
      ...{ payment_method: 'credit', payment_ref: '', due_date: addDays(30), total: 25.53, vat_total: 2.03 },
      // The blank line that waits for an item isn't part of it.
      items: [
        expect.objectContaining({ item_code: 'A1', description: 'Apple', qty: '3', unit_price: 4.5, tax_rate: 15 }),
        expect.objectContaining({ item_code: 'X9', description: 'Ice', qty: 1, unit_price: '10', tax_rate: 0 }),
      ],
    }),
    false,
  )
  await waitFor(() => expect(field('pur-save').disabled).toBe(false))
  expect(field('pur-line-1-description').value).toBe('Ice')
})

test('the bill of an order that is typed as a new one becomes that of the order', async () => {
  const onSave = open()
  type('pur-date', '2026-05-03')
  type('pur-supplier', 'Orders')
  expect(field('pur-orders').textContent).toContain('17.25')
  // Lines that were typed are asked about.
  type('pur-line-0-description', 'Apples')
  click('pur-convert-o')
  click('pur-convert-o-sure')
  await waitFor(() => expect(field('pur-line-0-code').value).toBe('A1'))
  expect(screen.queryByTestId('pur-orders')).toBeNull()
  // What was made of the goods has cost what the order says.
  const told = ['5', '5.00', '4'].map(price => {
    type('pur-line-0-price', price)
    return screen.queryByTestId('pur-made-before') !== null
  })
  expect(told).toEqual([false, false, true])
  type('pur-line-0-price', '5')
  click('pur-save')
  await waitFor(() => expect(onSave).toHaveBeenCalledOnce())
  expect(onSave).toHaveBeenCalledWith(
    expect.objectContaining({ po_number: 'PO-7', date: '2026-05-03', total: 17.25 }),
    false,
  )
})

test('a bill can’t be owed where payments to suppliers aren’t kept, and a VAT number is digits', () => {
  open()
  expect(methods()).toEqual(['cash', 'bank'])
  type('pur-supplier-vat', '٣٠ 0a1-2345678901234567')
  expect(field('pur-supplier-vat').value).toBe('300123456789012')
})

test('a supplier abroad charges no VAT, unless it is chosen, and one with a VAT number does', () => {
  open()
  const rates = () => screen.getAllByTestId<HTMLSelectElement>(/^pur-line-\d-vat$/).map(({ value }) => value)
  expect(rates()).toEqual(['S'])
  type('fx-currency', 'EUR')
  click('pur-add-line')
  expect(rates()).toEqual(['Z', 'Z'])
  fireEvent.change(field('pur-line-1-vat'), { target: { value: 'S' } })
  type('pur-supplier-vat', '300123456700003')
  expect(rates()).toEqual(['S', 'S'])
  type('pur-supplier-vat', '')
  expect(rates()).toEqual(['Z', 'S'])
})

test('whoever is registered without a VAT number is asked about, and nothing is assumed of him', () => {
  open()
  const asked = ['Torino', 'Al Amal', 'Somebody', 'Torino'].map(name => {
    type('pur-supplier', name)
    expect(field('pur-line-0-vat').value).toBe('S')
    return screen.queryByText(/Not in the register/) !== null
  })
  expect(asked).toEqual([true, false, false, true])
  type('pur-supplier-vat', '300123456700003')
  expect(screen.queryByText(/Not in the register/)).toBeNull()
})

test('a bill that is paid in cash says what the cash box lacks, in riyals and with its freight', () => {
  open()
  type('fx-currency', 'EUR')
  type('fx-rate', '4.4')
  type('pur-line-0-price', '100')
  expect(screen.queryByTestId('pur-short')).toBeNull()
  type('pur-freight', '60')
  expect(field('pur-short').textContent).toContain('50.00')
  fireEvent.change(field('pur-payment'), { target: { value: 'bank' } })
  expect(screen.queryByTestId('pur-short')).toBeNull()
})

test('a supplier who was paid ahead is not paid again, unless a method is chosen', () => {
  tenantContext.set({ pay: true })
  open()
  type('pur-supplier', 'Torino')
  expect(field('pur-payment').value).toBe('credit')
  expect(field('held-credit').textContent).toContain('41,000.00')
  type('pur-supplier', 'Al Amal')
  expect(field('pur-payment').value).toBe('cash')
  fireEvent.change(field('pur-payment'), { target: { value: 'bank' } })
  type('pur-supplier', 'Torino')
  expect(field('pur-payment').value).toBe('bank')
})

test('the freight of an import on credit is owed to its carrier, unless somebody says otherwise', async () => {
  tenantContext.set({ pay: true })
  const onSave = open()
  type('pur-freight', '400')
  expect(screen.queryByTestId('pur-freight-owed')).toBeNull()
  fireEvent.change(field('pur-payment'), { target: { value: 'credit' } })
  expect(field('pur-freight-owed').value).toBe('supplier')
  type('fx-currency', 'EUR')
  type('fx-rate', '4.4')
  expect(field('pur-freight-owed').value).toBe('carrier')
  type('pur-carrier', ' Red Sea ')
  type('pur-supplier', 'Al Amal')
  type('pur-line-0-description', 'Marble')
  type('pur-line-0-price', '100')
  click('pur-save')
  await waitFor(() =>
    expect(onSave).toHaveBeenCalledWith(
      expect.objectContaining({ freight_party_name: 'Red Sea', freight_cost: 400 }),
      false,
    ),
  )
})

test('goods that are only described are those of the register, chosen or by their name', async () => {
  open()
  const lineOf = (at: number) => ['code', 'description', 'price'].map(name => field(`pur-line-${at}-${name}`).value)
  const user = userEvent.setup({ delay: null })
  await user.type(field('pur-line-0-description'), 'appl')
  await user.keyboard('{ArrowDown}{Enter}')
  expect(lineOf(0)).toEqual(['A1', 'Apple', '4.5'])
  expect(document.activeElement).toBe(field('pur-line-0-qty'))
  click('pur-add-line')
  await user.type(field('pur-line-1-description'), ' apple ')
  await user.tab()
  await waitFor(() => expect(lineOf(1)).toEqual(['A1', 'Apple', '4.5']))
  click('pur-add-line')
  await user.type(field('pur-line-2-description'), 'Apples')
  await user.tab()
  expect(lineOf(2)).toEqual(['', 'Apples', '0'])
})
