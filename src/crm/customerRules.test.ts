/*
 * Pins down three rules as tables of cases: whether an amount fits a credit limit, which customers
 * a search finds, and which balances a filter keeps. The last two compare the names found,
 * including their order, on small lists built so that each customer differs in one telling way.
 */
import { expect, test } from 'vitest'
import { creditLimitCheck } from './creditLimit'
import { filterCustomerBalances, searchCustomers } from './customerMatching'

test.each([
  ['exactly what is left', [10_000, 4000, 6000], { ok: true, available: 6000, over: 0 }],
  ['a halala more', [10_000, 4000, 6000.01], { ok: false, available: 6000, over: 0.01 }],
  ['nothing more, but over it already', [1000, 1500, 0], { ok: false, available: 0, over: 0 }],
  ['a limit of nothing', [0, 0, 5], { ok: false, limit: 0, over: 5 }],
  ['what binary fractions add', [0.3, 0, 0.1 + 0.2], { ok: true, over: 0 }],
  ['no limit', [null, 5000, 9e9], { ok: true, unlimited: true, available: null, over: 0 }],
  ['a cleared limit', ['', 5000, 1], { ok: true, unlimited: true, limit: null }],
] as const)('credit: %s', (_, [limit, outstanding, amount], expected) => {
  // Compares only the fields that a case names.
  expect(creditLimitCheck({ limit, outstanding, amount })).toMatchObject(expected)
})

const customer = (name: string, more = {}) => ({
  ...{ name, company_name: null, code: null, phone: null, tax_number: null },
  ...more,
})
const customers = [
  customer('Noor  Trading', { code: 'CUST-001' }),
  customer('أحمد', { company_name: 'NOOR Holding', phone: '0501112223' }),
  customer('Huda', { tax_number: '300123456700003', code: 'noo' }),
]

// Spaces, case, the hamza, the form of digits and the country code make no difference. The last
// query joins the end of Huda's tax number to the start of her code, and must not match across the
// two fields.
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

/**
 * The side follows the sign of closing, so the two can't contradict each other. With moves at 0, a
 * customer has had no entries at all.
 */
const balance = (name: string, closing: number, moves = 1) => ({
  ...customer(name, { phone: `05${closing}` }),
  ...{ closing, moves, side: closing > 0 ? ('debit' as const) : closing < 0 ? ('credit' as const) : ('zero' as const) },
})
const balances = [balance('Owes', 100), balance('Paid ahead', -40), balance('Settled', 0), balance('Silent', 0, 0)]

// A settled balance stays in the list because it has moves; only the silent one is hidden by
// default. The minimum comes as text, includes its own value and ignores the sign, so -40 passes
// 40.
test.each([
  ['all who have something', {}, ['Owes', 'Paid ahead', 'Settled']],
  ['also those without anything', { hideEmpty: false }, ['Owes', 'Paid ahead', 'Settled', 'Silent']],
  ['one side', { side: 'zero', hideEmpty: false }, ['Settled', 'Silent']],
  ['large ones on either side', { minAbs: '40' }, ['Owes', 'Paid ahead']],
  ['by phone', { q: ' 05100 ' }, ['Owes']],
] as const)('balances: %s', (_, filter, names) => {
  expect(filterCustomerBalances(balances, filter).map(({ name }) => name)).toEqual(names)
})
