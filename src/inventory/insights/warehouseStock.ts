import type { InventoryItem } from '../../foundation/backend/schema'
import { placedStock, stockUnitValue } from '../../foundation/stock'
import { roundCents } from '../../foundation/text/numbers'

export interface WarehouseValue {
  name: string
  /** How many items have a place there. */
  items: number
  value: number
}

/** What lies in each warehouse, the largest value first. */
export function warehouseStock(
  items: readonly InventoryItem[],
  travelling?: ReadonlyMap<string, number>,
): WarehouseValue[] {
  const places = new Map<string, WarehouseValue>()
  for (const item of items) {
    const unitValue = stockUnitValue(item)
    const map = placedStock(item, travelling?.get(item.id))
    for (const warehouse in map) {
      const name = warehouse || '—'
      const place = places.get(name) ?? { name, items: 0, value: 0 }
      place.items++
      place.value += map[warehouse] * unitValue
      places.set(name, place)
    }
  }
  return [...places.values()]
    .map(place => ({ ...place, value: roundCents(place.value) }))
    .sort((one, other) => other.value - one.value)
}
