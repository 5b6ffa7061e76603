/*
 * Checks the trade reports on small figures whose results can be worked out by hand. One shared
 * set of sales documents feeds the sales report and the summary cards, so both are held to the
 * same totals, while the customer, product and stock tests make their own data. The helpers build
 * a report and reduce it to its headline values, which are compared in order. The cases centre on
 * what must stay out of a sum, on rounding, and on division by zero.
 */
import { expect, test } from 'vitest'
import { cellValue } from '../../foundation/lists/table/columns'
import type { ReportSpec } from '../../foundation/paper/reportSpec'
import { reportSections } from '../../foundation/paper/reportSpec'
import type { DocumentSum, DocumentsFigures } from '../jsonColumns'
import { documentsSummary } from './documents'
import { ledgerTotals } from './ledger'
import { salesByCustomerReport } from './salesByCustomerReport'
import { salesByProductReport } from './salesByProductReport'
import { reportedInvoices, salesReport } from './salesReport'
import { stockReport } from './stockReport'

/**
 * The stock report gets this head too, although it has no period; its test checks that the dates
 * don't come through.
 */
const HEAD = { lang: 'en', settings: {}, from: '2026-04-01', to: '2026-05-31' } as const

/**
 * more is spread last, so it overrides the defaults, the month among them.
 */
const sum = (kind: DocumentSum['kind'], total: number, more: Partial<DocumentSum> = {}): DocumentSum => ({
  ...{ month: '2026-04-01', kind, documents: 1, total, vat: 0, on_credit: 0, ...more },
})

/** Two invoices that count, and a cancelled one. */
const sales: DocumentsFigures = {
  count: 3,
  rows: {
    number: ['INV-3', 'INV-2', 'INV-1'],
    party: ['Noor', 'Huda', 'Noor'],
    date: ['2026-05-03', '2026-04-02', '2026-04-01'],
    method: ['bank', 'credit', 'voucher'],
    due: [null, '2026-05-02', null],
    ref: [null, null, null],
    status: ['active', 'active', 'cancelled'],
    total: [115, 230.1, 999],
    vat: [15, 30.01, 130],
  },
  sums: [
    sum('sales', 230.1, { vat: 30.01, on_credit: 230.1 }),
    sum('sales', 115, { month: '2026-05-01', vat: 15 }),
    sum('credit', 50.05),
    sum('debit', 10),
    sum('purchases', 7000),
  ],
  parties: [{ name: 'Huda', value: 230.1 }],
  methods: [
    { name: 'credit', value: 1 },
    { name: 'bank', value: 1 },
  ],
  notes: {
    ...{ number: ['CN-1', 'DN-1', 'CN-0'], original: ['INV-2', 'INV-2', 'INV-1'] },
    ...{ date: ['2026-04-09', '2026-04-09', '2026-04-01'], type: ['credit', 'debit', 'credit'] },
    ...{ reason: ['Broken', null, 'Cancelled'], total: [50.05, 10, 999], cancels: [false, false, true] },
  },
}
/**
 * Rows are derived from the same figures they replace, and more can add a ledger or override
 * anything before it.
 */
const salesOf = (figures: DocumentsFigures, more = {}) =>
  salesReport({ ...HEAD, ...figures, rows: reportedInvoices(figures), ...more })

/**
 * Headline figures are optional in a report, hence the empty default.
 */
const kpisOf = ({ kpis = [] }: ReportSpec) => kpis.map(({ value }) => value)

// The ledger covers sales and other movements but not expenses, so the 900 in the last entry must
// not appear in the balance.
test('the sales report takes returns off once, and leaves cancelled invoices out of all sums', () => {
  const ledger = ledgerTotals(
    [
      { kind: 'sales', opening: 100, debit: 50.1, credit: 20 },
      { kind: 'other', opening: 0, debit: 0.2, credit: 5 },
      { kind: 'expenses', opening: 900, debit: 0, credit: 900 },
    ],
    'sales',
    true,
  )
  const report = salesOf(sales, { ledger })
  // 345.10 is 230.10 plus 115, and the 7,000 of purchases among the sums stays out. Less 45.01 of
  // VAT it gives 300.09. Taking off 50.05 of returns and adding 10 of debit notes gives 305.05,
  // and cash sales are 345.10 less the 230.10 on credit.
  expect(kpisOf(report)).toEqual([
    ...['2', '300.09 SAR', '45.01 SAR', '345.10 SAR', '-50.05 SAR', '305.05 SAR', '115.00 SAR', '230.10 SAR'],
  ])
  const [invoices, notes, balance] = reportSections(report)
  // voucher has no label and so appears as stored. The cancelled invoice still shows its amounts,
  // though they are missing from the totals below.
  expect(invoices.rows.map(row => invoices.columns.map(column => cellValue(column, row)))).toEqual([
    ['INV-3', 'Noor', '2026-05-03', 'Transfer', null, 100, 15, 115, 'Active'],
    ['INV-2', 'Huda', '2026-04-02', 'Credit', '2026-05-02', 200.09, 30.01, 230.1, 'Active'],
    ['INV-1', 'Noor', '2026-04-01', 'voucher', null, 869, 130, 999, 'Cancelled'],
  ])
  expect(invoices.totals).toEqual({ net: 300.09, vat: 45.01, total: 345.1 })
  expect(invoices.rows).toMatchObject([{ _muted: false }, { _muted: false }, { _muted: true }])
  // The cancelling note of 999 is left out: -50.05 plus 10 is -40.05.
  expect(notes.totals).toEqual({ total: -40.05 })
  expect(balance.columns[0].label).toBe('Cash and bank movements except purchases and expenses')
  // Opening 100, in 50.1 plus 0.2, out 20 plus 5, a net movement of 25.3, and so a closing balance
  // of 125.3.
  expect(balance.rows.map(row => Reflect.get(row, 'v'))).toEqual([100, 50.3, -25, 25.3, 125.3])
})

test('a part of the invoices never looks like all of them', () => {
  // Three rows stand against a count of 200,000, which makes the list partial.
  const report = salesOf({ ...sales, count: 200_000 })
  expect(reportSections(report)[0].totals).toBeUndefined()
  expect(report.notes?.at(-1)).toContain('200,000')
  // The headline total comes from the sums, so it stays the same while the list loses its totals.
  expect(kpisOf(report)[3]).toBe('345.10 SAR')
  expect(salesOf(sales).notes).toHaveLength(1)
})

test('the cards count what the list strikes through apart', () => {
  // The 115 under __other is what remains of 345.10 after Huda's 230.10, as the figures name only
  // her among the parties.
  expect(documentsSummary(sales, 'sales')).toMatchObject({
    ...{ count: 2, cancelled: 1, total: 345.1, vat: 45.01, creditCount: 1 },
    series: [
      { key: '2026-04', value: 230.1 },
      { key: '2026-05', value: 115 },
    ],
    top: [
      { name: 'Huda', value: 230.1 },
      { name: '__other', value: 115 },
    ],
  })
})

test('customers are ranked by what they kept, and share nothing when all came back', () => {
  const customer = (name: string, total: number, returns: number, debits = 0) => ({
    ...{ customer: name, count: 1, total, vat: 0, returns, debits },
  })
  const rowsOf = (...customers: ReturnType<typeof customer>[]) =>
    salesByCustomerReport({ ...HEAD, customers }).sections[0].rows
  // The amounts kept are 10, 90 and -20, which sum to 80; Noor's 90 is therefore 112.5 percent.
  // Noor leads despite the smaller total, because 40 of debit notes count in.
  expect(rowsOf(customer('Huda', 100, 90), customer('Noor', 50, 0, 40), customer('Sami', 0, 20))).toMatchObject([
    { customer: 'Noor', after: 90, share: 112.5 },
    { customer: 'Huda', after: 10, share: 12.5 },
    { customer: 'Sami', after: -20, share: -25 },
  ])
  // Everything came back, so the sum is 0 and the shares must be 0 rather than NaN.
  expect(rowsOf(customer('Huda', 100, 100), customer('Noor', 0.1, 0.1))).toMatchObject([{ share: 0 }, { share: 0 }])
})

test('products have an average price, unless none was sold', () => {
  const product = { code: 'A', name: 'Lamp', invoices: 1 }
  const report = salesByProductReport({
    ...HEAD,
    products: [
      { ...product, qty: 0, value: 0 },
      { ...product, qty: 3, value: 100 },
    ],
  })
  // The order is reversed from the input, since the product worth 100 ranks first.
  expect(report.sections[0].rows).toMatchObject([
    { avg: 33.33, share: 100 },
    { avg: 0, share: 0 },
  ])
  expect(kpisOf(report)).toEqual([2, '100.00'])
})

test('stock at its minimum is low, and so is what ran out', () => {
  const item = { code: 'A', name: 'Lamp', warehouse: '', received: 0, cost: 1.0008, price: 2 }
  const report = stockReport({
    ...HEAD,
    items: [
      { ...item, qty: 0, min: 0 },
      { ...item, qty: 5, min: 5 },
      { ...item, qty: 6, min: 5 },
      { ...item, qty: -9, min: -9, valued: false },
    ],
  })
  // Cost is 11 pieces at 1.0008, or 11.0088, which rounds to 11.01; adding the rounded rows of
  // 5.00 and 6.00 would give 11.00. The item at -9 isn't valued but still counts among the three
  // low ones.
  expect(kpisOf(report)).toEqual([4, '11.01 SAR', '22.00 SAR', 3])
  expect(report.period).toBeUndefined()
})
