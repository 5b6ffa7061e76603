import { expect, test } from 'vitest'
import type { ExpenseRow } from '../../foundation/backend/schema'
import { expensePaper } from './printExpenseVoucher'

test('the paper of an expense is Arabic whoever wrote it, and names no way of paying what is still owed', () => {
  const owed = { id: '5f0c2b1e', date: '2026-03-01', description: 'Tea', category: 'Rent', method: 'bank', paid: false }
  const rows = [owed, { ...owed, paid: true }].map(expense => expensePaper(expense as ExpenseRow, null).rows[0])
  expect(rows).toMatchObject([
    { category: 'إيجار', method: '' },
    { category: 'إيجار', method: 'بنك (تحويل)' },
  ])
})

test('the paper of a cost that was paid in a closed period tells what it cost, and is no second voucher of its payment', () => {
  const late = { id: 'a/late/2026-02-01', date: '2026-02-01', description: 'Labour', amount: 900, settled: -900 }
  const { docKind, rows, total } = expensePaper(late as ExpenseRow, null)
  expect([docKind, rows[0].net]).toEqual(['دُفع في فترة مقفلة', '900.00'])
  expect(total).toContain('900.00')
})
