import { sumMoney } from '../../foundation/tax/invoiceMaths'
import type { MoneyOrder } from '../jsonColumns'

const plain = (gateway: string | null): string => (gateway ?? '').trim().toLowerCase()

/** The orders that are ticked at once: those of the gateway, or all where it has none. */
export function choosable(rows: MoneyOrder[], gateway: string) {
  const own = gateway ? rows.filter(order => plain(order.gateway) === plain(gateway)) : []
  return { orders: own.length > 0 ? own : rows, ofGateway: own.length > 0 }
}

/** What gateways hold of some orders. */
export const sumOf = (orders: readonly MoneyOrder[]): number => sumMoney(orders, ({ unsettled }) => unsettled)
