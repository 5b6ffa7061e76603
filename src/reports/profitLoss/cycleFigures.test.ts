import { expect, test } from 'vitest'
import { defaultDiagnosisMonth } from '../../foundation/charts/monthChanges'
import { classifyExpense } from './classifyExpense'
import { cycleColumns, cycleDays } from './cycleColumns'
import { cycleFigures } from './cycleFigures'
import type { ExpenseSum, MonthlySums } from './jsonColumns'
import { monthComparison } from './monthComparison'
import { plPeriodFigures, plStatement } from './plStatement'

const expense = (category: string, amount: number, more: Partial<ExpenseSum> = {}): ExpenseSum => ({
  ...{ month: '2026-03', category, non_cash: false, amount, spent: Math.abs(amount) },
  ...{ rows: 1, negative_rows: amount < 0 ? 1 : 0, ...more },
})

test.each([
  ['case and blanks don’t matter', '  RENT ', 'opex', false],
  ['the other language', 'رسوم حكومية', 'misc', true],
  ['what a branch pays for a service', 'مياه', 'opex', false],
  ['what its vehicles cost', 'صيانة مركبات', 'opex', false],
  ['a debt to the government', 'Zakat & Taxes  Due', 'liabilities', true],
])('%s', (_, category, bucket, gov) => {
  expect(classifyExpense(category)).toMatchObject({ bucket, gov, unclassified: false })
})

test('each expense is counted once, and what nobody pays not at all', () => {
  const expenses = [
    expense(' rent', -200),
    expense('Pantry purchases', 10),
    expense('Snacks', 20, { rows: 2 }),
    expense('Government fees', 500),
    expense('زكاة وضرائب مستحقة', 70.1),
    expense('إهلاك أصول ثابتة', 900, { non_cash: true }),
    expense('Rent', 1000, { month: '2026-04' }),
  ]
  expect(cycleFigures({ expenses }, classifyExpense, month => month === '2026-03')).toMatchObject({
    ...{ opexExpenses: 230, opex: 230, misc: 500, liabilities: 70.1, govFees: 570.1, net: -800.1 },
    ...{ negativeRows: 1, unclassifiedRows: 2, payroll: 0, headcount: 0 },
  })
})

const DATA: MonthlySums = {
  documents: [
    { month: '2026-03', sales: 1000.1, returns: 100, purchases: 250 },
    { month: '2026-04', sales: 0.2, returns: 0, purchases: 0 },
  ],
  expenses: [expense('Rent', 50)],
  payroll: [
    { month: '2026-03', total: 300, headcount: 2 },
    { month: '2026-04', total: 310, headcount: 3 },
  ],
  hires: [{ month: '2026-04', hires: 1 }],
}

test('the cycle of a quarter adds up its months, to the halala', () => {
  const [first] = cycleColumns('quarterly', 2026, 'en')
  const year = cycleColumns('yearly', 2026, 'en')[4]
  expect(cycleFigures(DATA, classifyExpense, first.match)).toMatchObject({ sales: 1000.1, opex: 350, net: 300.1 })
  expect(cycleFigures(DATA, classifyExpense, year.match)).toMatchObject({
    ...{ sales: 1000.3, payroll: 610, headcount: 3, hires: 1, net: -9.7 },
  })
  expect(cycleFigures({}, classifyExpense, () => true).net).toBe(0)
})

test.each([
  ['monthly', 'ar', '2026-07-04', 'يوليو'],
  ['quarterly', 'ar', '2026-07-04', 'ر3'],
  ['quarterly', 'en', '2026-12-31', 'Q4'],
  ['quarterly', 'ar', '2025-07-04', undefined],
  ['yearly', 'en', '2022-01-01', '2022'],
  ['yearly', 'en', '2021-12-31', undefined],
  ['monthly', 'en', null, undefined],
] as const)('%s columns in %s: %s stands in %s', (mode, lang, date, label) => {
  expect(
    cycleColumns(mode, 2026, lang)
      .filter(({ match }) => match(date))
      .map(column => column.label),
  ).toEqual(label ? [label] : [])
  const { p_from, p_to } = cycleDays(mode, 2026)
  if (date) expect(date >= p_from && date <= p_to).toBe(Boolean(label))
})

test.each([
  ['the latest complete month', ['2026-06', '2026-05', '2026-03'], '2026-05'],
  ['only this month', ['2026-06'], '2026-06'],
  ['only what is still to come', ['2026-08'], '2026-08'],
  ['nothing', [], undefined],
])('a diagnosis begins with %s', (_, months, month) => {
  expect(defaultDiagnosisMonth(months, '2026-06-10')).toBe(month)
})

test('January is compared with December', () => {
  const { key, prevKey, cur, prev } = monthComparison(
    {
      documents: [
        { month: '2025-12', sales: 1, returns: 0, purchases: 0 },
        { month: '2026-01', sales: 2, returns: 0, purchases: 0 },
      ],
    },
    classifyExpense,
    '2026-01',
  )
  expect([key, cur.sales, prevKey, prev.sales]).toEqual(['2026-01', 2, '2025-12', 1])
})

test('the statement takes refunds off the expenses, and knows the part that is left', () => {
  const data = {
    ...{ ...DATA, openPoCommitments: 0, monthsWithData: [] },
    expenses: [expense('Rent', 300), expense('Rent', -100), expense('Depreciation', 80, { non_cash: true })],
    cash: [{ month: '2026-03', cash_in: 500, cash_out: 700 }],
  }
  const periods = cycleColumns('quarterly', 2026, 'en').map(column => plPeriodFigures(data, column))
  const accrual = plStatement(periods, 'accrual')
  expect(accrual.parts.map(({ key, total }) => [key, total])).toEqual([
    ['revenue', 1000.3],
    ['returns', -100],
    ['expenses_row', -280],
  ])
  expect(accrual.net.amounts).toEqual([620.1, 0.2, 0, 0])
  expect(accrual.margin).toBeCloseTo((620.3 / 900.3) * 100)
  const cash = plStatement(periods, 'cash')
  expect([cash.net.total, cash.margin]).toEqual([-200, -40])
  expect(plStatement([], 'accrual').margin).toBeNull()
})
