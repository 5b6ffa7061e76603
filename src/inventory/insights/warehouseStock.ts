import type { InventoryItem } from '../../foundation/backend/schema'
import { placedStock, stockUnitValue } from '../../foundation/stock'
import { roundCents } from '../../foundation/text/numbers'

export interface WarehouseValue {
  name: string
  /** How many items have a place there. */
  items: number
  value: number
}

/** What lies in each warehouse, the largest value first. What is on its way counts where its item belongs. */
export function warehouseStock(items: readonly InventoryItem[]): WarehouseValue[] {
  const places = new Map<string, WarehouseValue>()
  for (const item of items) {
    const unitValue = stockUnitValue(item)
    const map = placedStock(item)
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
