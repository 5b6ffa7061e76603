import { expect, test } from 'vitest'
import type { BilledOrder, PurchaseLine } from '../jsonColumns'
import { matchPurchaseOrder } from './purchaseMatch'

type Line = [item_code: string, qty: number | string, unit_price: number | string, description?: string]
const lines = (given: Line[]) =>
  given.map(([item_code, qty, unit_price, description = ''], at) => ({
    ...{ id: `${at}`, item_code, description, qty, unit_price, tax_rate: 15 },
  })) as PurchaseLine[] as BilledOrder['items']

const billOf = (given: Line[], changes: Partial<BilledOrder['bills'][0]> = {}) => ({
  ...{ items: lines(given), total: 1, currency_code: null, exchange_rate: null },
  ...changes,
})
const orderOf = (given: Line[], bills: Line[][], changes: Partial<BilledOrder> = {}): BilledOrder => ({
  ...{ id: 'o', number: 'PO-1', status: 'received', items: lines(given) },
  ...{ currency_code: null, exchange_rate: null, bills: bills.map(bill => billOf(bill)) },
  ...changes,
})

const ten: Line[] = [['A', 10, 100]]
const twoPrices: Line[] = [
  ['A', 10, 100],
  ['A', 5, 90],
]
test.each<[string, BilledOrder, string, string?]>([
  ['on its way, without a bill', orderOf(ten, [], { status: 'dispatched' }), 'open'],
  ['received, without a bill', orderOf(ten, []), 'awaiting_invoice'],
  ['by nobody, because all of it went back', orderOf([], []), 'matched'],
  ['a little dearer', orderOf(ten, [[['A', '10', '101.5']]]), 'matched'],
  ['dearer by exactly what is tolerated', orderOf(ten, [[['A', 10, 102]]]), 'matched'],
  ['dearer than that', orderOf(ten, [[['A', 10, 102.5]]]), 'exception', 'price_variance A 2.5'],
  ['cheaper than that', orderOf(ten, [[['A', 10, 97]]]), 'exception', 'price_variance A -3'],
  ['more than was ordered', orderOf(ten, [[['A', 11, 100]]]), 'exception', 'billed_qty_exceeds_order A'],
  ['twice', orderOf(ten, [ten, ten]), 'exception', 'billed_qty_exceeds_order A'],
  ['in part', orderOf(ten, [[['A', 6, 100]]]), 'partially_billed'],
  ['in two parts', orderOf(ten, [[['A', 6, 100]], [['A', 4, 100]]]), 'matched'],
  ['before the goods came', orderOf(ten, [ten], { status: 'dispatched' }), 'exception', 'billed_before_receipt A'],
  ['with something else', orderOf(ten, [[...ten, ['B', 1, 5], ['', 1, 5]]]), 'exception', 'billed_item_not_in_order B'],
  [
    'in other letters, and by a code whatever the description',
    orderOf([['AB-1 ', 1, 1, 'x']], [[['ab-1', 1, 1, 'y']]]),
    'matched',
  ],
  ['by its description where it has no code', orderOf([['', 1, 1, 'Paper']], [[['', 1, 1, ' paper']]]), 'matched'],
  ['as ordered, with an item on two lines at two prices', orderOf(twoPrices, [twoPrices]), 'matched'],
  ['for the dear line alone', orderOf(twoPrices, [[['A', 10, 100]]]), 'partially_billed'],
  ['all at the dear price', orderOf(twoPrices, [[['A', 15, 100]]]), 'exception', 'price_variance A 3.45'],
  ['for an order without lines', orderOf([], [[]]), 'matched'],
  [
    'in riyals for an order in dollars',
    orderOf(ten, [], { currency_code: 'USD', exchange_rate: 3.75, bills: [billOf([['A', 10, 375]])] }),
    'matched',
  ],
  [
    'in dollars at the rate of another day',
    orderOf(ten, [], {
      ...{ currency_code: 'USD', exchange_rate: 3.75 },
      bills: [billOf(ten, { currency_code: 'USD', exchange_rate: 4 })],
    }),
    'matched',
  ],
])('an order billed %s', (_, order, status, findings = '') => {
  const result = matchPurchaseOrder(order)
  expect([result.status, result.issues.map(issue => Object.values(issue).join(' ')).join()]).toEqual([status, findings])
})
