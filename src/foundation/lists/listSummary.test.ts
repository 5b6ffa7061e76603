import { expect, test } from 'vitest'
import { listSummary } from './listSummary'

const invoice = (total: number, more: object = {}) => ({
  status: 'active',
  date: '2026-02-10',
  total,
  vat_total: 0,
  payment_method: 'cash',
  customer_name: 'شركة النور',
  ...more,
})

test('sales count what is active, in riyals', () => {
  const rows = [
    invoice(115, { vat_total: 15 }),
    invoice(50, { status: 'canceled' }),
    invoice(30, { status: 'returned' }),
    invoice(100, {
      date: '2026-01-31',
      currency_code: 'USD',
      functional_currency_code: 'SAR',
      total_functional: 375,
      payment_method: 'credit',
      customer_name: null,
    }),
    invoice(10, { date: null }),
  ]
  expect(listSummary({ rows, partyKey: 'customer_name' })).toEqual({
    count: 3,
    cancelled: 2,
    total: 500,
    vat: 15,
    net: 485,
    avg: 166.67,
    creditCount: 1,
    series: [
      { key: '2026-01', value: 375 },
      { key: '2026-02', value: 115 },
    ],
    top: [
      { name: '—', value: 375 },
      { name: 'شركة النور', value: 125 },
    ],
    pay: [
      { name: 'cash', value: 2 },
      { name: 'credit', value: 1 },
    ],
  })
})

test('purchases count whatever their status, and an empty list has no average', () => {
  const rows = [
    { total: 10, supplier_name: 'a' },
    { total: 5, supplier_name: 'b', status: 'void' },
  ]
  const purchases = listSummary({ rows, partyKey: 'supplier_name', kind: 'purchases' })
  expect(purchases).toMatchObject({ count: 2, cancelled: 0, total: 15, pay: [{ name: '—', value: 2 }] })
  expect(listSummary({ rows: [], partyKey: 'customer_name' })).toMatchObject({ count: 0, avg: 0, series: [] })
})

test('the parties at the top go by account: one who was renamed is one, and two of one name are two', () => {
  const sold = (total: number, customer_id: string, customer_name: string, date: string) =>
    invoice(total, { customer_id, customer_name, date, customer_code: `C-${customer_id}` })
  const rows = [
    sold(1, 'a', 'Huda', '2026-01-01'),
    sold(2, 'a', 'Amal', '2026-01-02'),
    sold(10, 'b', 'Noor', '2026-01-03'),
    sold(20, 'c', 'Noor', '2026-01-04'),
  ]
  expect(listSummary({ rows, partyKey: 'customer_name' }).top).toEqual([
    { name: 'Noor (C-c)', value: 20 },
    { name: 'Noor (C-b)', value: 10 },
    { name: 'Amal', value: 3 },
  ])
})
