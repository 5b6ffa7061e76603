import { expect, test } from 'vitest'
import { newPurchaseLine, nextPoStatus, purchaseTotals } from './purchaseRules'

test('an order goes one step at a time, and no further than received', () => {
  const statuses = ['draft', 'awaiting_approval', 'dispatched', 'received', 'lost']
  expect(statuses.map(nextPoStatus)).toEqual(['awaiting_approval', 'dispatched', 'received', undefined, undefined])
})

test('a purchase is priced line by line to the halala, as its form holds it', () => {
  const line = (qty: string, unit_price: string, tax_rate?: number) => ({
    ...newPurchaseLine(),
    ...{ qty, unit_price, tax_rate },
  })
  const lines = [line('3', '0.35'), line('3', '0.35'), line('2', '10', 0), line('', 'x')]
  expect(purchaseTotals(lines)).toEqual({ subtotal: 22.1, vat: 0.32, total: 22.42 })
})
