/*
 * Checks how collections are set against credit invoices, and who drops out of the list. The same
 * three invoices of one customer, 180.3 in all, serve most cases, with a fixed day in place of
 * today.
 */
import { expect, test } from 'vitest'
import { debtAging } from './debtAging'

const invoice = (due_date: string, total: number, changes = {}) => ({
  payment_method: 'credit' as const,
  status: 'active' as const,
  customer_name: 'Noor',
  date: '2026-01-01',
  due_date,
  total,
  ...changes,
})
const collection = (amount: number, customer = 'Noor') => ({
  description: `تحصيل من العميل: ${customer}`,
  amount,
  date: '2026-06-10',
})
/**
 * Out of order on purpose: the oldest stands in the middle, so settling in list order would give
 * other buckets.
 */
const invoices = [invoice('2026-06-20', 50.1), invoice('2026-03-01', 100), invoice('2026-05-10', 30.2)]

test('collections settle the oldest debt first', () => {
  // 110 pays the 100 due in March and 10 of the 30.2 due in May. The remaining 20.2 is 51 days old
  // on 30 June. In the trend, June is 50.1 - 110 = -59.9.
  const [row] = debtAging(invoices, [collection(110)], '2026-06-30')
  expect(row).toMatchObject({
    totalInvoiced: 180.3,
    totalCollected: 110,
    totalOutstanding: 70.3,
    buckets: { b0_30: 50.1, b31_60: 20.2, b61_90: 0, b90plus: 0 },
    trend: [0, 0, 100, 0, 30.2, -59.9],
  })
})

test.each([
  ['paid in full', invoices, [collection(180.3)]],
  ['paid beyond the debt', invoices, [collection(999)]],
  ['cash sales', [invoice('2026-03-01', 100, { payment_method: 'cash' })], []],
  ['cancelled sales', [invoice('2026-03-01', 100, { status: 'canceled' })], []],
])('nobody owes anything: %s', (_, sold, cashbox) => {
  expect(debtAging(sold, cashbox, '2026-06-30')).toEqual([])
})

test("another customer's payment settles nothing", () => {
  // The name after the prefix has to match whole; a shared beginning isn't enough.
  const [row] = debtAging(invoices, [collection(180.3, 'Noor Trading')], '2026-06-30')
  expect(row.totalOutstanding).toBe(180.3)
})
