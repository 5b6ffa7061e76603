import { expect, test } from 'vitest'
import type { MonthSums } from './jsonColumns'
import { monthlyFigures, quarterOf, quarterRange, quarterVat } from './monthlyFigures'

const month = (month: string, sums: Partial<MonthSums>): MonthSums => ({
  ...{ month, revenue: 0, expenses: 0, out_net: 0, out_vat: 0, cr_net: 0, cr_vat: 0, credits: 0 },
  ...{ input_base: 0, input_vat: 0, invoices: 0, credit_notes: 0, ...sums },
})

test('a credit note lowers the profit of its month, and an unpaid invoice adds nothing', () => {
  const { rows, total } = monthlyFigures([
    month('2026-01', { revenue: 100.1, expenses: 30 }),
    month('2026-02', { credits: 50.2 }),
    month('2026-03', { out_net: 900, out_vat: 135, invoices: 1 }),
  ])
  expect(rows).toEqual([
    { month: '2026-01', revenue: 100.1, credits: 0, net: 100.1, expenses: 30, profit: 70.1 },
    { month: '2026-02', revenue: 0, credits: 50.2, net: -50.2, expenses: 0, profit: -50.2 },
  ])
  expect(total).toEqual({ revenue: 100.1, credits: 50.2, net: 49.9, expenses: 30, profit: 19.9 })
})

test('a quarter takes its own three months, and can have VAT to get back', () => {
  const sums = [
    month('2026-03', { out_vat: 999 }),
    month('2026-04', { out_net: 200, out_vat: 30, cr_net: 100, cr_vat: 15, invoices: 2, credit_notes: 1 }),
    month('2026-06', { input_vat: 20.5, input_base: 136.67 }),
    month('2026-07', { input_vat: 999 }),
  ]
  expect(quarterVat(sums, 2026, 2)).toMatchObject({
    ...{ from: '2026-04-01', to: '2026-06-30', netSales: 100, netOutputVat: 15, inputBase: 136.67, payable: -5.5 },
    ...{ invoiceCount: 2, creditCount: 1 },
  })
  expect([1, 3, 4].map(quarter => quarterRange(2026, quarter).to)).toEqual(['2026-03-31', '2026-09-30', '2026-12-31'])
  expect(['2026-03-31', '2026-04-01', '2026-12-31'].map(quarterOf)).toEqual([1, 2, 4])
})
