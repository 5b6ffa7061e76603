import { expect, test } from 'vitest'
import type { MoneyOrder } from '../jsonColumns'
import { choosable, sumOf } from './payoutOrders'

const order = (gateway: string | null, unsettled: number) => ({ gateway, unsettled }) as MoneyOrder
const rows = [order('Tap ', 100.1), order('tap', -20.05), order('Aramex', 50), order(null, 7)]

test.each([
  ['the orders of a gateway, however somebody spelled it', 'TAP', 80.05, true],
  ['all, as long as no gateway is typed', '', 137.05, false],
  ['all, where the gateway holds no money', 'PayTabs', 137.05, false],
])('%s are ticked at once', (_, gateway, sum, ofGateway) => {
  const offered = choosable(rows, gateway)
  expect([sumOf(offered.orders), offered.ofGateway]).toEqual([sum, ofGateway])
})
