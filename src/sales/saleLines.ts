import type { Figure } from '../foundation/backend/jsonColumns'
import type { InventoryItem } from '../foundation/backend/schema'
import { repriced as repricedLines } from '../inventory/documentLines/draftLines'

/** A line of what a customer is offered or orders, as it is being written. */
export interface SaleLine {
  id: string
  description: string
  qty: Figure
  unit_price: Figure
  /** What its description and its price came from. */
  item?: InventoryItem
}

export type PriceOf = (item: InventoryItem) => number

/** The lines at the prices of another customer. Those that were typed stay. */
export const repriced = <Line extends SaleLine>(lines: readonly Line[], before: PriceOf, now: PriceOf): Line[] =>
  repricedLines(lines, ({ item }) => item, before, now)
