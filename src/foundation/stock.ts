import type { InventoryItem } from './backend/schema'
import { num } from './text/numbers'
import { MAIN_WAREHOUSE } from './text/storedNames'

/** The quantity at which an item runs low: its own level, also 0, or 3 where none was set. */
export const minStockOf = ({ min_stock }: { min_stock?: number | string | null }): number =>
  min_stock === null || min_stock === undefined || min_stock === '' ? 3 : num(min_stock)

/** Quantities are kept to three decimals. */
export const roundQty = (qty: number): number => Math.round(qty * 1000) / 1000

type Cost = number | string | null

/** What a piece in stock is worth: what it was bought for, or else what it cost to make. */
export const stockUnitValue = (item: { cost_price?: Cost; manufacturing_cost?: Cost }): number =>
  num(item.cost_price) || num(item.manufacturing_cost)

/** How much to buy of an item that runs low: up to twice its level, and never nothing. */
export const reorderQtyOf = (item: { qty?: number | string | null; min_stock?: number | string | null }): number =>
  Math.max(2 * minStockOf(item) - num(item.qty), 1)

export type WarehouseStockMap = Record<string, number>

/** How much of an item lies where. Until it is kept by warehouse, all of it lies in its own. */
export function stockByWarehouse(
  item: Partial<Pick<InventoryItem, 'qty' | 'warehouse' | 'stock_by_warehouse'>>,
): WarehouseStockMap {
  const { stock_by_warehouse: map, warehouse, qty } = item
  return map && Object.keys(map).length > 0 ? map : { [warehouse || MAIN_WAREHOUSE]: num(qty) }
}

/**
 * How much of an item is to be found where, as all lists show it; below 0 where more was sold than had come. What left nobody knows
 * where is taken off its own warehouse, then off the others. `travelling` is on its way between two of them. The server has the same
 * rule (app.placed_stock).
 */
export function placedStock(
  item: Partial<Pick<InventoryItem, 'qty' | 'warehouse' | 'stock_by_warehouse'>>,
  travelling = 0,
): WarehouseStockMap {
  const own = item.warehouse || MAIN_WAREHOUSE
  const placed = { ...stockByWarehouse(item) }
  const open = roundQty(num(item.qty) - travelling - Object.values(placed).reduce((sum, qty) => sum + num(qty), 0))
  if (open > 0) placed[own] = roundQty((placed[own] ?? 0) + open)
  let missing = -open
  for (const place of [own, ...Object.keys(placed).sort()]) {
    const taken = Math.min(missing, placed[place] ?? 0)
    if (taken <= 0) continue
    placed[place] = roundQty(placed[place] - taken)
    missing -= taken
  }
  return placed
}
