import type { SerialUnit, StockLot } from '../foundation/backend/schema'
import type { CrudField } from '../foundation/lists/crud/crudSpec'
import { textOf } from '../foundation/text/numbers'
import { shownName } from '../foundation/text/storedNames'
import { itemField as fieldOfItems, type Items, itemFinder } from './itemSearch'

/** The migration that makes lots and serial numbers. */
export const SQL_INVENTORY_TRACKING = '20261016200000_inventory_tracking.sql'

/** What the registers of lots and of serial numbers are given. */
export interface TrackingPanelProps {
  /** Those to choose from. */
  items: Items
  today?: string
  /** Who records. */
  user?: string
  warehouses?: string[]
}

/** A field that lots and serial numbers share. */
type TrackingField = CrudField<StockLot | SerialUnit>

/** Both know their item by its code. */
export function itemField(items: Items) {
  const { find, nameOf } = fieldOfItems(items)
  const { byCode } = itemFinder(items)
  return {
    key: 'item_code',
    label: { ar: 'الصنف', en: 'Item' },
    required: true,
    readOnlyOnEdit: true,
    find: async (text, signal) => (await find(text, signal)).filter(({ value }) => byCode(value)?.code),
    nameOf: (code, { item_name }) => nameOf(code) ?? (textOf(item_name) || undefined),
  } satisfies TrackingField
}

export const warehouseField = ({ warehouses = [] }: TrackingPanelProps) =>
  ({
    key: 'warehouse',
    label: { ar: 'المستودع', en: 'Warehouse' },
    type: 'select',
    options: warehouses.map(name => ({ v: name, l: { ar: name, en: shownName(name, 'en') } })),
  }) satisfies TrackingField

/** The item's name as a record keeps it, whatever becomes of the item. */
export const nameOfItem = (items: Items, { item_code, item_name = '' }: Partial<StockLot | SerialUnit>): string =>
  itemFinder(items).byCode(textOf(item_code))?.name ?? item_name ?? ''
