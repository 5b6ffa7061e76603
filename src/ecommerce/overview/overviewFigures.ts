import { addDays } from '../../foundation/text/dates'
import type { EcomOverviewSums } from '../jsonColumns'
import { sumBy } from '../storeFigures'

/** How many stores sell, what they offer, and what came in. */
export function storeOverview({ stores, orders7, intake }: Pick<EcomOverviewSums, 'stores' | 'orders7' | 'intake'>) {
  return {
    stores: stores.filter(({ status }) => status === 'active').length,
    published: sumBy(stores, ({ published }) => published),
    orders7,
    waiting: (intake.received ?? 0) + (intake.needs_review ?? 0),
  }
}

/** The days up to today, the oldest first, each with what the sums have of it. */
export function ecomOverviewFigures(
  { orders, sales, ...sums }: EcomOverviewSums,
  { now = new Date(), days = 14 } = {},
) {
  const daily = (figures: Record<string, number>) =>
    Array.from({ length: days }, (_, at) => {
      const day = addDays(at + 1 - days, now)
      return { day, value: figures[day] ?? 0 }
    })
  return { ...sums, orders: daily(orders), sales: daily(sales) }
}
