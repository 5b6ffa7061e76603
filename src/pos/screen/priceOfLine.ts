import type { PosCartLine } from '../offlineOutbox/cart'
import { linePriceBreakdown } from '../pieces/linePrice'

/** What a line of the cart shows of its price. An amount of discount is for each unit. */
export function priceOfLine({ qty, unit_price, discount_type, discount_value, tax_rate }: PosCartLine) {
  const discount = discount_type === 'percent' ? (unit_price * discount_value) / 100 : discount_value
  return linePriceBreakdown(unit_price, tax_rate, qty, discount * qty)
}
