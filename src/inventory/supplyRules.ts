import type { InventoryItem } from '../foundation/backend/schema'
import { daysBetween } from '../foundation/charts/series'
import { minStockOf, reorderQtyOf, stockByWarehouse, type WarehouseStockMap } from '../foundation/stock'
import { num } from '../foundation/text/numbers'

/** A number as a record holds it, or as it is being typed. */
type Figure = number | string | null

interface ItemCosts {
  purchase_price?: Figure
  cost?: Figure
  manufacturing_cost?: Figure
  cost_price?: Figure
}

/** What one piece of an item costs: the first of its costs that somebody has set. @spare */
export function unitCostOf({ purchase_price, cost, manufacturing_cost, cost_price }: ItemCosts): number {
  // Items that aren't made here hold a manufacturing cost of 0, and are worth what was paid for them.
  const costs = [purchase_price, cost, num(manufacturing_cost) || null, cost_price]
  return num(costs.find(known => known !== null && known !== undefined && known !== ''))
}

/** How much of an item lies where; all of it in the default warehouse until it is kept by warehouse. */
export const warehouseQtyMap = (
  { qty, stock_by_warehouse }: Partial<Pick<InventoryItem, 'qty' | 'stock_by_warehouse'>>,
  defaultWarehouse: string,
): WarehouseStockMap => stockByWarehouse({ qty, stock_by_warehouse, warehouse: defaultWarehouse })

export interface ReorderSuggestion<Item> {
  item: Item
  qty: number
  min: number
  /** What is missing up to the minimum. */
  shortfall: number
  suggested: number
}

/** The items that ran low, the shortest first. */
export const reorderSuggestions = <Item extends { qty?: Figure; min_stock?: Figure }>(
  items: readonly Item[],
): ReorderSuggestion<Item>[] =>
  items
    .map(item => ({ item, qty: num(item.qty), min: minStockOf(item) }))
    .filter(({ qty, min }) => qty <= min)
    .map(row => ({ ...row, shortfall: row.min - row.qty, suggested: reorderQtyOf(row.item) }))
    .sort((a, b) => a.qty - a.min - (b.qty - b.min))

/**
 * The class of the next item of a ranked list, by what those before it come to: A makes up the first 80 percent of the
 * whole, B the next 15, and C the rest. An item that crosses a border still belongs before it.
 */
export function abcClassAfter(before: number, whole: number): 'A' | 'B' | 'C' {
  // No binary fraction decides at a border.
  const share = Math.round((before / whole) * 1e9) / 1e9
  return share < 0.8 ? 'A' : share < 0.95 ? 'B' : 'C'
}

export const dateDiffDays = daysBetween
