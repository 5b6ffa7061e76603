import { beforeEach, expect, test, vi } from 'vitest'
import { tenantContext } from '../foundation/backend/tenantContext'
import { onToast } from '../foundation/kit/notices/toasts'
import { emptyFxState } from '../foundation/tax/currency'
import { type InvoiceDraft, newDraft } from './invoiceForm/draft'
import { submitSalesInvoice } from './submitSalesInvoice'

const line = (changes = {}) => ({
  ...{ id: 'l1', item_code: 'A', description: 'Apples', qty: '2', unit_price: '50', tax_rate: 15 },
  ...{ discount_type: 'amount' as const, discount_value: '' },
  ...changes,
})
const dollars = { ...emptyFxState(), currency: 'USD', rate: '3.75' }
const saveRate = vi.fn(async () => null)

let told: string[] = []
onToast(({ message }) => told.push(message))
beforeEach(() => {
  told = []
  saveRate.mockClear()
  tenantContext.set({ numbering: true })
})

/** What is handed on to be saved; nothing when the invoice was refused. */
async function submit(changes: Partial<InvoiceDraft>, more = {}) {
  const onSave = vi.fn()
  const draft = { ...newDraft(null, 'Sara'), id: 'new', customer_name: 'Noor', date: '2026-05-01', items: [line()] }
  await submitSalesInvoice(
    { ...draft, ...changes },
    { lang: 'en', initial: null, asksSalesperson: false, fx: { enabled: true, saveRate }, onSave, ...more },
  )
  return onSave.mock.calls.at(0)?.[0]
}

const VAT = 'Customer VAT number must be 15 digits starting and ending with 3'
const NO_LINE = 'Add at least one line with a quantity above zero'
const RATE = 'The exchange rate, its date or the currency is invalid — check the fields'

test.each([
  ['no customer: the page asks for one itself', { customer_name: ' ', items: [] }, []],
  ['a VAT number too short, and no line either', { customer_tax_number: '30012345670003', items: [] }, [VAT]],
  ['a VAT number of another form', { customer_tax_number: '100123456700003' }, [VAT]],
  ['only lines of quantity 0', { items: [line({ qty: 0 }), line({ qty: '' })] }, [NO_LINE]],
  [
    'no described line, and no rate either',
    { items: [line({ description: ' ' })], fx: { ...dollars, rate: '' } },
    [NO_LINE],
  ],
  ['a currency without a rate', { fx: { ...dollars, rate: '' } }, [RATE]],
  ['a currency that is being typed', { fx: { ...dollars, currency: 'US' } }, [RATE]],
  ['no currency at all', { fx: { ...dollars, currency: '' } }, [RATE]],
])('refuses %s', async (_, changes, messages) => {
  expect(await submit(changes)).toBeUndefined()
  expect(told).toEqual(messages)
  expect(saveRate).not.toHaveBeenCalled()
})

test('saves what the form shows', async () => {
  const items = [line(), line({ id: 'l2', qty: 0 }), line({ id: 'l3', item_code: '', description: '', unit_price: '' })]
  const saved = await submit({ items, discount_type: 'percent', discount_value: '10', payment_ref: 'R-7' })
  expect(saved).toEqual({
    ...{ id: 'new', number: null, date: '2026-05-01', status: 'active' },
    ...{ customer_name: 'Noor', customer_tax_number: null, customer_code: null, customer_address: null },
    // A line that was added and never filled is none.
    items: items.slice(0, 2),
    ...{
      discount_type: 'percent',
      discount_value: 10,
      subtotal: 100,
      discount_total: 10,
      vat_total: 13.5,
      total: 103.5,
    },
    ...{ payment_method: 'cash', payment_ref: 'R-7', due_date: null },
  })
})

test('says of the buyer what was typed and emptied, and leaves the rest to the register', async () => {
  const known = { customer_tax_number: '311111111111113', customer_code: 'C1', customer_address: '' }
  expect(await submit({ known, customer_tax_number: '', customer_code: 'C2' })).toMatchObject({
    ...{ customer_tax_number: '', customer_code: 'C2', customer_address: null },
  })
})

test('names the salesperson, the cost centre and the due date only where they were asked for', async () => {
  const given = {
    salesperson: ' Sara ',
    cost_center_id: 'c1',
    payment_method: 'credit' as const,
    due_date: '2026-06-01',
  }
  expect(await submit(given, { asksSalesperson: true })).toMatchObject({ ...given, salesperson: 'Sara' })
  expect(await submit({ ...given, salesperson: ' ' }, { asksSalesperson: true })).not.toHaveProperty('salesperson')
})

test('keeps the rate of a foreign invoice, also for later ones when that was asked for', async () => {
  const converted = { currency_code: 'USD', exchange_rate: 3.75, exchange_rate_date: '2026-05-01' }
  expect(await submit({ fx: dollars })).toMatchObject({
    ...{ ...converted, total: 115, total_functional: 431.25, vat_total_functional: 56.25 },
  })
  expect(saveRate).not.toHaveBeenCalled()
  saveRate.mockReturnValue(new Promise(() => {}))
  expect(await submit({ fx: { ...dollars, saveRate: true } })).toBeDefined()
  expect(saveRate).toHaveBeenCalledWith({ currency_code: 'USD', rate: 3.75, rate_date: '2026-05-01', source: 'manual' })
  const switchedOff = { fx: { enabled: false, saveRate } }
  expect(await submit({ fx: dollars }, switchedOff)).not.toHaveProperty('currency_code')
})

test('makes a number only while the server is not known to give one', async () => {
  tenantContext.set({ numbering: null })
  expect((await submit({})).number).toMatch(/^INV-\d{6}$/)
})
