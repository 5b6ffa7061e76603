import { expect, test } from 'vitest'
import type { Budget } from '../../foundation/backend/schema'
import { budgetRows, budgetTotals, type CategorySpending, unbudgetedSpend, validateBudget } from './budgetRows'

const budget = (changes: Partial<Budget> = {}) =>
  ({ id: 'b', year: 2026, category: 'Rent', cost_center_id: null, amount: 12_000, ...changes }) as Budget
const spent = (amount: number, category: string | null = 'Rent', centre: string | null = null): CategorySpending => ({
  ...{ amount, category },
  cost_center_id: centre,
})

test.each([
  ['half the year gone, more than half spent', 7000, '2026-06-30', [58, 14_116.02, 'at_risk']],
  ['a forecast above the budget, but less than half spent', 4800, '2026-06-30', [40, 9679.56, 'ok']],
  ['a late bill on the first day', 5999, '2026-01-01', [50, 2_189_635, 'at_risk']],
  ['the last day', 9700, '2026-12-31', [81, 9700, 'warn']],
  ['99.5 % spent', 11_940, '2026-12-31', [100, 11_940, 'over']],
  ['a year that is over', 9000, '2027-01-01', [75, 9000, 'ok']],
  ['a year to come', 6500, '2025-12-31', [54, 6500, 'ok']],
] as const)('%s', (_, actual, today, [pct, forecast, status]) => {
  const rows = budgetRows([budget()], [spent(actual)], { year: 2026, today })
  expect(rows).toMatchObject([{ actual, pct, forecast, status, remaining: 12_000 - actual }])
})

test('the budget of a cost centre counts its own spending, that of the company all', () => {
  const budgets = [
    budget({ category: ' rent' }),
    budget({ cost_center_id: 'a' }),
    budget({ cost_center_id: 'b', amount: 100 }),
    budget({ year: 2025 }),
  ]
  const spending = [spent(0.1, 'RENT ', 'a'), spent(0.2, 'Rent', 'a'), spent(100, 'Rent'), spent(50, 'إيجار', 'a')]
  const rows = budgetRows(budgets, spending, { year: 2026, today: '2026-12-31' })
  expect(rows.map(row => row.actual)).toEqual([150.3, 50.3, 0])
  expect(budgetTotals(rows)).toEqual({
    ...{ total: 24_100, actual: 200.6, remaining: 23_899.4, pct: 1 },
    ...{ over: 0, atRisk: 0, count: 3 },
  })
})

test('what no budget covers is told by category, the largest first', () => {
  const spending = [
    ...[spent(10, 'Taxi'), spent(5, 'Taxi', 'a'), spent(30, null), spent(99, 'rent', 'a'), spent(1, 'Tea')],
    // In two languages, and taken back whole.
    ...[spent(4, 'Hospitality'), spent(3, 'ضيافة'), spent(8, 'Fuel'), spent(-8, 'Fuel')],
    // Owed before; without an account for loans a part of them is a cost.
    ...[
      { ...spent(500, 'VAT due'), debts: 500 },
      { ...spent(40, 'Financing obligations'), debts: 38 },
    ],
  ]
  expect(
    unbudgetedSpend([budget({ cost_center_id: 'b' }), budget({ year: 2025, category: 'Tea' })], spending, 2026),
  ).toEqual([
    { category: '—', actual: 30 },
    { category: 'Taxi', actual: 15 },
    { category: 'Hospitality', actual: 7 },
    { category: 'Financing obligations', actual: 2 },
    { category: 'Tea', actual: 1 },
  ])
})

test.each([
  ['no category', { category: ' ', amount: 0 }, 'category'],
  ['nothing to spend', { amount: '0', year: 1999 }, 'amount'],
  ['a year long past', { year: '1999' }, 'year'],
  ['a year far away', { year: 2101 }, 'year'],
  ['a second budget for the same', { category: ' RENT' }, 'duplicate'],
  ['a budget for a cost centre beside it', { cost_center_id: 'a' }, null],
  ['the budget itself', { id: 'b' }, null],
])('%s', (_, { id, ...changes }: Record<string, unknown>, fault) => {
  const values = { year: 2026, category: 'Rent', cost_center_id: '', amount: '5', ...changes }
  expect(validateBudget(values, [budget()], id as string)).toBe(fault)
})
