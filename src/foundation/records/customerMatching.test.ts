import { expect, test } from 'vitest'
import { filterCustomerBalances, searchCustomers } from './customerMatching'

const customer = (name: string, more = {}) => ({
  ...{ name, company_name: null, code: null, phone: null, tax_number: null },
  ...more,
})
const customers = [
  customer('Noor  Trading', { code: 'CUST-001' }),
  customer('أحمد', { company_name: 'NOOR Holding', phone: '0501112223' }),
  customer('Huda', { tax_number: '300123456700003', code: 'noo' }),
]

test.each([
  ['  ', ['Noor  Trading', 'أحمد', 'Huda']],
  ['noor t', ['Noor  Trading']],
  ['NOOR', ['Noor  Trading', 'أحمد']],
  ['احمد', ['أحمد']],
  ['cust-001', ['Noor  Trading']],
  ['50111', ['أحمد']],
  ['+966 50 111', ['أحمد']],
  ['050-111', ['أحمد']],
  ['٣٠٠١٢٣', ['Huda']],
  ['00003noo', []],
])('searching "%s" finds %j', (query, names) => {
  expect(searchCustomers(customers, query).map(({ name }) => name)).toEqual(names)
})

const balance = (name: string, closing: number, moves = 1) => ({
  ...customer(name, { phone: `05${closing}` }),
  ...{ closing, moves, side: closing > 0 ? ('debit' as const) : closing < 0 ? ('credit' as const) : ('zero' as const) },
})
const balances = [
  ...[balance('Owes', 100), balance('Paid ahead', -40), balance('Settled', 0), balance('Silent', 0, 0)],
  { ...balance('Abroad', 1), phone: '+966 50 333 4444' },
]

test.each([
  ['all who have something', {}, ['Owes', 'Paid ahead', 'Settled', 'Abroad']],
  ['also those without anything', { hideEmpty: false }, ['Owes', 'Paid ahead', 'Settled', 'Silent', 'Abroad']],
  ['one side', { side: 'zero', hideEmpty: false }, ['Settled', 'Silent']],
  ['large ones on either side', { minAbs: '40' }, ['Owes', 'Paid ahead']],
  ['by phone', { q: ' 05100 ' }, ['Owes']],
  ['by a phone that is written in another way', { q: '0503334444' }, ['Abroad']],
] as const)('balances: %s', (_, filter, names) => {
  expect(filterCustomerBalances(balances, filter).map(({ name }) => name)).toEqual(names)
})
