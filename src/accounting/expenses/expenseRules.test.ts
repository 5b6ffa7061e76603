import { expect, test } from 'vitest'
import type { ExpenseRow } from '../../foundation/backend/schema'
import { expenseTotals, isOverdueExpense, splitExpenseVat } from './expenseRules'

test.each([
  ['typed with its VAT', 115, 15, true, [100, 15, 115]],
  ['typed with a VAT that leaves part of a halala', '10', '15', true, [8.7, 1.3, 10]],
  ['typed before VAT', 33.33, 15, false, [33.33, 5, 38.33]],
  ['half a halala of VAT', 10.1, 5, false, [10.1, 0.51, 10.61]],
  ['half a halala of VAT, of which a computer holds less', '26.50', 15, false, [26.5, 3.98, 30.48]],
  ['that is all VAT', '1500.5', 'alone', true, [0, 1500.5, 1500.5]],
  ['half a halala', 1.005, 0, false, [1.01, 0, 1.01]],
  ['nothing that is a number', 'ten', 'x', true, [0, 0, 0]],
  ['less than nothing', -5, -15, false, [0, 0, 0]],
] as const)('an amount %s', (_, amount, rate, inclusive, [net, vat, total]) => {
  expect(splitExpenseVat(amount, rate, inclusive)).toEqual({ net, vat, total })
})

const expense = (changes: Partial<ExpenseRow>) => ({ amount: 100, method: 'cash', ...changes }) as ExpenseRow

test('totals count what is owed with its VAT, and what never was cash apart', () => {
  const expenses = [
    expense({ category: 'Rent', vat_amount: 15, paid: false, due_date: '2026-06-29', method: 'bank' }),
    expense({ category: 'Rent', vat_amount: 15, paid: false, due_date: '2026-06-30' }),
    expense({ category: 'Rent ', non_cash: true }),
    expense({ amount: 0.1, paid: true, method: null }),
    expense({ amount: 0.2 }),
  ]
  expect(expenseTotals(expenses, '2026-06-30')).toEqual({
    ...{ net: 300.3, vat: 30, total: 330.3, unpaid: 230, overdue: 115 },
    byMethod: { bank: 100, cash: 100.3, non_cash: 100 },
    byCategory: { Rent: 200, 'Rent ': 100, '—': 0.3 },
  })
  expect(expenses.map(one => isOverdueExpense(one, '2026-07-01'))).toEqual([true, true, false, false, false])
})
