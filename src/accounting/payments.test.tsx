import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sharedTables } from '../foundation/backend/sharedTables'
import { onToast } from '../foundation/kit/toasts'
import { type TextKey, translate } from '../foundation/text/dictionary'
import { paySupplier, recordCustomerPayment } from './payments'

const t = (key: TextKey) => translate('en', key)
const { cashbox, supplier_payments } = sharedTables
let told: string[] = []
onToast(({ message }) => told.push(message))

beforeEach(() => {
  told = []
})
afterEach(() => vi.restoreAllMocks())

test.each([
  [-150, 150],
  ['-99.5', 99.5],
  ['ten', 0],
])('money from a customer of %s is booked as %d', async (amount, booked) => {
  const insert = vi.spyOn(cashbox.actions, 'insertRow').mockResolvedValue(null)
  expect(await recordCustomerPayment('Noor', { amount, method: 'cash', date: '2026-10-01' })).toBe(false)
  expect(insert).toHaveBeenCalledWith(expect.objectContaining({ description: 'تحصيل من العميل: Noor', amount: booked }))
})

test('a payment to a supplier whose money could not be booked is taken back', async () => {
  const draft = { supplier_name: 'Al Amal', amount: 100, method: 'bank' as const, date: '2026-10-01' }
  const saved = { ...draft, id: 'p1' } as Awaited<ReturnType<typeof supplier_payments.actions.insertRow>>
  vi.spyOn(supplier_payments.actions, 'insertRow').mockResolvedValue(saved)
  const book = vi.spyOn(cashbox.actions, 'insertRow').mockResolvedValue(null)
  const remove = vi.spyOn(supplier_payments.actions, 'deleteRow').mockResolvedValue(true)

  expect(await paySupplier(draft, 'Sara', t)).toBe(false)
  expect(book).toHaveBeenCalledWith(expect.objectContaining({ description: 'سداد للمورد: Al Amal', amount: -100 }))
  expect(remove).toHaveBeenCalledWith('p1')

  remove.mockResolvedValue(false)
  await paySupplier(draft, 'Sara', t)
  expect(told.join()).toContain('Al Amal')
})
