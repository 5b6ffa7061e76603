import { changedFields } from '../foundation/backend/changedFields'
import type { InventoryItem, NewRow } from '../foundation/backend/schema'
import { nextCode } from '../foundation/reference/recordCodes'
import { num, textOf } from '../foundation/text/numbers'
import { skuPrefix } from './itemRules'

/** The fields of an item while they are typed. */
export interface ItemForm {
  code: string
  name: string
  qty: string
  uom: string
  warehouse: string
  cost_price: string
  manufacturing_cost: string
  asset_category: string
  margin_type: 'percentage' | 'manual'
  margin_value: string
  sale_price: string
  min_stock: string
  barcode: string
  tracking: 'none' | 'lot' | 'serial'
  shelf_life_days: string
}

export function itemForm(item: Partial<InventoryItem>): ItemForm {
  return {
    code: textOf(item.code),
    name: textOf(item.name),
    qty: textOf(item.qty ?? 0),
    uom: textOf(item.uom),
    warehouse: textOf(item.warehouse),
    cost_price: textOf(item.cost_price),
    manufacturing_cost: textOf(item.manufacturing_cost),
    asset_category: textOf(item.asset_category),
    margin_type: item.margin_type ?? 'percentage',
    margin_value: textOf(item.margin_value),
    sale_price: textOf(item.sale_price),
    min_stock: textOf(item.min_stock ?? 3),
    barcode: textOf(item.barcode),
    tracking: item.tracking ?? 'none',
    shelf_life_days: textOf(item.shelf_life_days),
  }
}

/** The next free code in the series of a category. What an item was once called stays free as well. */
export const nextItemCode = (
  category: string,
  items: Pick<InventoryItem, 'code'>[],
  formerCodes: readonly string[],
): string => nextCode(skuPrefix(category), [...items.map(({ code }) => code), ...formerCodes])

const valuesOf = (form: ItemForm) => ({
  code: form.code.trim(),
  name: form.name,
  qty: num(form.qty),
  uom: form.uom,
  warehouse: form.warehouse,
  cost_price: num(form.cost_price),
  manufacturing_cost: num(form.manufacturing_cost),
  asset_category: form.asset_category,
  margin_type: form.margin_type,
  margin_value: num(form.margin_value),
  sale_price: num(form.sale_price),
  min_stock: num(form.min_stock),
  barcode: form.barcode.trim() || null,
  tracking: form.tracking,
  shelf_life_days: form.shelf_life_days === '' ? null : Math.round(num(form.shelf_life_days)),
})

/** A new item as it is stored. What only some databases have a column for is sent when it says something. */
export function newItemValues(form: ItemForm): NewRow<'inventory'> {
  const { barcode, tracking, shelf_life_days, ...values } = valuesOf(form)
  return {
    ...values,
    ...(barcode !== null && { barcode }),
    ...(tracking !== 'none' && { tracking }),
    ...(shelf_life_days !== null && { shelf_life_days }),
  }
}

/** What was changed since the form opened. The rest may have moved on meanwhile: purchases and sales write it too. */
export function itemChanges(before: ItemForm, after: ItemForm): Partial<InventoryItem> {
  return changedFields(valuesOf(before), valuesOf(after))
}
