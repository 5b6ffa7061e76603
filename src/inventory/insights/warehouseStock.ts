import type { InventoryItem } from '../../foundation/backend/schema'
import { roundCents } from '../../foundation/charts/series'
import { stockByWarehouse, stockUnitValue } from '../../foundation/stock'
import { num } from '../../foundation/text/numbers'

export interface WarehouseValue {
  name: string
  /** How many items have a place there. */
  items: number
  value: number
}

/**
 * What lies in each warehouse, the largest value first. It follows the items' own maps, which needn't add up to what the
 * items hold in all.
 */
export function warehouseStock(items: readonly InventoryItem[]): WarehouseValue[] {
  const places = new Map<string, WarehouseValue>()
  for (const item of items) {
    const unitValue = stockUnitValue(item)
    const map = stockByWarehouse(item)
    for (const warehouse in map) {
      const name = warehouse || '—'
      const place = places.get(name) ?? { name, items: 0, value: 0 }
      place.items++
      place.value += num(map[warehouse]) * unitValue
      places.set(name, place)
    }
  }
  return [...places.values()]
    .map(place => ({ ...place, value: roundCents(place.value) }))
    .sort((one, other) => other.value - one.value)
}
