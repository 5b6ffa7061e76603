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
