import { expect, test } from 'vitest'
import type { SupplierBalance } from '../jsonColumns'
import { filterSupplierBalances, supplierBalanceTotals } from './supplierBalances'

const balance = (supplier: string, closing: number, moves = 1) => ({ supplier, closing, moves }) as SupplierBalance
const rows = [
  balance('مؤسسة  الأمل', 100),
  balance('Noor', -100),
  balance('Small', 99.99),
  balance('Paid', 0.009),
  balance('Gone', 0, 0),
]

test.each([
  [{}, ['مؤسسة  الأمل', 'Noor', 'Small', 'Paid']],
  [{ hideEmpty: false, side: 'zero' }, ['Paid', 'Gone']],
  [{ side: 'owed' }, ['مؤسسة  الأمل', 'Small']],
  [{ side: 'prepaid' }, ['Noor']],
  [{ min: 100 }, ['مؤسسة  الأمل', 'Noor']],
  [{ q: ' NO ' }, ['Noor']],
  [{ q: 'موسسه الامل' }, ['مؤسسة  الأمل']],
  [{ q: 'مؤسسه  الامل' }, ['مؤسسة  الأمل']],
] as const)('%o keeps %o', (filter, names) => {
  expect(filterSupplierBalances(rows, filter).map(({ supplier }) => supplier)).toEqual(names)
})

test('advances are counted apart from what is owed', () => {
  const { owed, prepaid, ...totals } = supplierBalanceTotals(rows)
  expect([owed.length, prepaid.length]).toEqual([2, 1])
  expect(totals).toEqual({ closing: 100, owedTotal: 199.99, prepaidTotal: -100 })
})
