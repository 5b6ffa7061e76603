/*
 * Checks the running balance of a customer statement, the last line and the notes of the VAT
 * report, and the margin of the income report. Reports are built from zeroed inputs, in which each
 * test fills in just the figures it is about.
 */
import { expect, test } from 'vitest'
import type { MonthSums } from '../jsonColumns'
import { customerStatement } from './customerStatement'
import type { CustomerMovement } from './jsonColumns'
import { buildPlatformReport, type ReportInputs } from './platformReports'

test('a statement begins with what was owed before', () => {
  const movement = (kind: CustomerMovement['kind'], amount: number) => ({ date: '2026-03-01', kind, ref: '', amount })
  const movements = [movement('invoice', 115.1), movement('credit_note', -15.05)]
  // 10.02 + 115.1 is 125.12, and less 15.05 it is 110.07, exact to the cent.
  const { lines, balance } = customerStatement({ opening: 10.02, movements }, '2026-03-01')
  expect(lines.map(line => [line.kind, line.balance])).toEqual([
    ...[['opening', 10.02] as const, ['invoice', 125.12] as const, ['credit_note', 110.07] as const],
  ])
  expect(balance).toBe(110.07)
})

const NOTHING: MonthSums = {
  ...{ month: '2026-01', revenue: 0, expenses: 0, out_net: 0, out_vat: 0, cr_net: 0, cr_vat: 0, credits: 0 },
  ...{ input_base: 0, input_vat: 0, invoices: 0, credit_notes: 0 },
}
/**
 * The given figures are spread last and so win over the empty ones.
 */
const inputs = (figures: Partial<ReportInputs>): ReportInputs => ({
  ...{ lang: 'en', settings: {}, from: '2026-01-01', to: '2026-03-31', year: 2026, quarter: 1, customer: '' },
  ...{ today: '2026-04-01', accounts: {}, months: [], quarterMonths: [], revenue: [], expenses: [], deferred: [] },
  ...{
    waiting: { count: 0 },
    purchases: { rows: [] },
    account: { opening: 0, movements: [] },
    journal: [],
    totals: { unpaid: 0 },
    partners: [],
  },
  ...{ entries: [], periods: [], sales: { months: [], plans: [], customers: [], paid: 0, unpaid: 0 }, ...figures },
})

test('a quarter with more VAT paid than charged is refundable, and says what it leaves out', () => {
  const month = {
    ...NOTHING,
    out_net: 100,
    out_vat: 15,
    cr_net: 20,
    cr_vat: 3,
    input_base: 200,
    input_vat: 30,
    invoices: 1,
  }
  // Charged is 15 - 3 = 12, paid is 30, so 12 - 30 leaves -18.
  const { sections = [], notes = [] } = buildPlatformReport(
    'vat',
    inputs({ quarterMonths: [month], waiting: { count: 2 } }),
  )
  expect(sections[0].rows?.at(-1)).toEqual({ item: 'Net VAT refundable', net: null, vat: -18 })
  expect(notes).toContain('Warning: 2 payments without an invoice are not included.')
})

// (200 - 150) / 200 is 25%; without revenue there is nothing to divide by, and a dash stands in.
test.each([
  ['25%', { revenue: 200, expenses: 150 }],
  ['—', { expenses: 150 }],
])('the margin is %s', (margin, month) => {
  const { kpis = [] } = buildPlatformReport('income', inputs({ months: [{ ...NOTHING, ...month }] }))
  expect(kpis.at(-1)?.value).toBe(margin)
})
