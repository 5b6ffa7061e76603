import type { PurchaseOrder } from '../foundation/backend/schema'
import { num } from '../foundation/text/numbers'

/** Riyals for one unit of a purchase's currency; goods are received at their price in riyals. */
export function fxRateOf(
  purchase: Pick<PurchaseOrder, 'currency_code' | 'functional_currency_code' | 'exchange_rate'>,
): number {
  const rate = num(purchase.exchange_rate)
  const foreign = !!purchase.currency_code && purchase.currency_code !== purchase.functional_currency_code
  return foreign && rate > 0 ? rate : 1
}
