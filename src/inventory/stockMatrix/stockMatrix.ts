import type { InventoryItem } from '../../foundation/backend/schema'
import { placedStock, stockUnitValue } from '../../foundation/stock'
import { num, roundMoney } from '../../foundation/text/numbers'
import { textOrder } from '../../foundation/text/order'
import { warehouseQtyMap } from '../supplyRules'

type StockedItem = Pick<
  InventoryItem,
  'id' | 'name' | 'code' | 'qty' | 'stock_by_warehouse' | 'warehouse' | 'cost_price' | 'manufacturing_cost'
>

export interface StockRow extends Pick<InventoryItem, 'id' | 'name' | 'code'> {
  per: Record<string, number>
  /** What lies in none of them: goods on their way, and what was sold before it was there (below 0). */
  unplaced: number
  total: number
  value: number
}

// Without it 0.3 less 0.1 would leave crumbs.
const roundQty = (qty: number): number => Math.round(qty * 1e6) / 1e6 || 0

/** How much of each item lies in which warehouse, and what it is worth. */
export function stockMatrix(
  items: readonly StockedItem[],
  defaultWarehouse: string,
  travelling?: ReadonlyMap<string, number>,
) {
  const sums = new Map<string, number>()
  const lacking = new Set<string>()
  const totals = { unplaced: 0, qty: 0, value: 0 }
  const rows = items.map((item): StockRow => {
    const warehouse = item.warehouse || defaultWarehouse
    const stock_by_warehouse = warehouseQtyMap(item, warehouse)
    const per = placedStock({ qty: item.qty, warehouse, stock_by_warehouse }, travelling?.get(item.id))
    let placed = 0
    for (const warehouse in per) {
      placed += per[warehouse]
      // What it sold came from another one.
      if (per[warehouse] < 0 && num(item.qty) > per[warehouse]) lacking.add(warehouse)
      sums.set(warehouse, (sums.get(warehouse) ?? 0) + per[warehouse])
    }
    const total = num(item.qty)
    const row = {
      id: item.id,
      name: item.name,
      code: item.code,
      per,
      total,
      unplaced: roundQty(total - placed),
      value: roundMoney(total * stockUnitValue(item)),
    }
    totals.unplaced += row.unplaced
    totals.qty += total
    totals.value += row.value
    return row
  })
  const others = [...sums.keys()].filter(name => name !== defaultWarehouse).sort(textOrder.compare)
  const warehouses = sums.has(defaultWarehouse) ? [defaultWarehouse, ...others] : others
  return {
    warehouses,
    /** Those that sold more of an item than had come. */
    lacking: [...lacking].sort(textOrder.compare),
    rows,
    totals: {
      per: Object.fromEntries(warehouses.map(name => [name, roundQty(sums.get(name) ?? 0)])),
      unplaced: roundQty(totals.unplaced),
      qty: roundQty(totals.qty),
      value: roundMoney(totals.value),
    },
  }
}
