import type { InventoryItem, SerialUnit, StockLot } from '../foundation/backend/schema'
import type { CrudField, CrudOption } from '../foundation/lists/crudSpec'

/** The migration that makes lots and serial numbers. */
export const SQL_INVENTORY_TRACKING = '20261016200000_inventory_tracking.sql'

/** What the registers of lots and of serial numbers are given. */
export interface TrackingPanelProps {
  items: InventoryItem[]
  today?: string
  /** Who records. */
  user?: string
  warehouses?: (string | { name: string })[]
}

/** A field that lots and serial numbers share. */
type TrackingField = CrudField<StockLot | SerialUnit>

/** The items that are tracked in this way, or all of them while none is. */
function itemOptions(items: InventoryItem[], tracking: InventoryItem['tracking']): CrudOption[] {
  const tracked = items.filter(item => item.tracking === tracking)
  return (tracked.length > 0 ? tracked : items).flatMap(({ code, name }) =>
    code ? { v: code, l: `${code} — ${name}` } : [],
  )
}

export const itemField = (items: InventoryItem[], tracking: InventoryItem['tracking']) =>
  ({
    key: 'item_code',
    label: { ar: 'الصنف', en: 'Item' },
    type: 'select',
    options: itemOptions(items, tracking),
    required: true,
    readOnlyOnEdit: true,
  }) satisfies TrackingField

export function warehouseField({ warehouses = [], items }: TrackingPanelProps) {
  const given = warehouses.map(warehouse => (typeof warehouse === 'string' ? warehouse : warehouse.name))
  const names = new Set([...given, ...items.map(({ warehouse }) => warehouse ?? '')])
  return {
    key: 'warehouse',
    label: { ar: 'المستودع', en: 'Warehouse' },
    type: 'select',
    options: [...names].filter(name => name !== '').map(name => ({ v: name, l: name })),
  } satisfies TrackingField
}

/** The item's name as a record keeps it, whatever becomes of the item. */
export const nameOfItem = (items: InventoryItem[], code: unknown): string =>
  items.find(item => item.code === code)?.name ?? ''
