/*
 * Lists units that carry a serial number and moves them between in stock, sold, returned and
 * defective. The loaded units feed the table, the counts per status and the comparison with each
 * item's stock. Row actions change a unit's status through updateRow, while the form edits its
 * other details; a new unit starts in stock. After a successful registration the entered values
 * are kept in last and become the defaults of the next form, which speeds up entering a delivery.
 * Sold units can't be deleted.
 */
import { Hash, PackageCheck, PackageX, ShoppingCart } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { InventoryItem, SerialUnit } from '../foundation/backend/schema'
import { useOptionalTenantTable } from '../foundation/backend/useOptionalTenantTable'
import { listState } from '../foundation/backend/useTenantTable'
import { CrudListScreen } from '../foundation/lists/crud/CrudListScreen'
import { type CrudRowAction, EDIT_ACTION } from '../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../foundation/lists/crud/crudSpec'
import { optionsOf } from '../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { groupBy } from '../foundation/perList'
import { statusColumn } from '../foundation/records/statuses'
import { ValidityBadge, validityText } from '../foundation/records/validity'
import { todayISO } from '../foundation/text/dates'
import { type Lang, useLanguage } from '../foundation/text/language'
import { num } from '../foundation/text/numbers'
import { StockDifferences } from './StockDifferences'
import { serialError, WARRANTY_SOON_DAYS, warrantyStatus, warrantyUntil } from './serialUnits'
import { inventoryText } from './texts'
import {
  itemField,
  nameOfItem,
  SQL_INVENTORY_TRACKING,
  type TrackingPanelProps,
  warehouseField,
} from './trackingFields'
import { SERIAL_STATUS_LABELS, TRACKING_ERROR_TEXT } from './trackingTexts'

/** Units with a number of their own: where each is, who bought it, and how long its warranty lasts. */
export function SerialsPanel({ items, today = todayISO(), user = 'admin', warehouses }: TrackingPanelProps) {
  const { lang } = useLanguage()
  // Exists is kept apart from the rest because only an explicit false, not a still unknown answer,
  // shows the screen as not enabled.
  const { exists, rows: units, ...source } = useOptionalTenantTable('stock_serials')
  // Depends on today as well as the language, since the warranty column says how a date relates to
  // the current day.
  const columns = useMemo(() => serialColumns(lang, today), [lang, today])
  /** The next unit of a delivery differs by its number alone. */
  const [last, setLast] = useState<Partial<SerialUnit>>({})
  // Saving a new unit changes last, and that rebuilds the fields with fresh defaults.
  const fields = useMemo(() => serialFields({ items, warehouses }, today, last), [items, warehouses, today, last])
  // Builds the function by which StockDifferences compares stock with registered units. Only units
  // in stock count, because sold, returned and defective ones aren't part of the quantity being
  // explained. With a quantity of 5 and 3 units in stock the answer is 2, to be registered; with 7
  // units it is -2, a surplus.
  const unassigned = useMemo(() => {
    const inStock = groupBy(
      units.filter(({ status }) => status === 'in_stock'),
      ({ item_code }) => item_code,
    )
    // Each unit stands for a quantity of one, so the length of the group is the amount on record.
    // A negative stock is taken as 0 before subtracting, and an item that isn't tracked by serial
    // answers 0 and so is never named.
    return (item: InventoryItem) =>
      item.tracking === 'serial' ? Math.max(num(item.qty), 0) - (inStock.get(item.code ?? '')?.length ?? 0) : 0
  }, [units])
  // Holds the comparison back until the units are loaded; before that, each serial-tracked item
  // would seem to lack all of its numbers.
  const areKnown = units.length > 0 || (source.connected && !source.loading)
  // Counts over all loaded units, whatever the list is filtered to.
  const count = (status: SerialUnit['status']) => units.filter(unit => unit.status === status).length

  // Builds a row action for one step in a unit's life. The steps used below are: in stock to sold,
  // sold to returned, returned or defective back to stock, and in stock to defective. A sold unit
  // therefore has to be returned before it can be put back on the shelf.
  const move = (
    key: string,
    label: CrudRowAction<SerialUnit>['label'],
    from: SerialUnit['status'][],
    changes: (unit: SerialUnit) => Partial<SerialUnit>,
  ): CrudRowAction<SerialUnit> => ({
    key,
    label,
    // The action is offered only for the statuses in from, which is what keeps the order of the
    // steps.
    show: ({ status }) => from.includes(status),
    // The changes are worked out at the click from the unit itself: a sale needs its
    // warranty_months to set the end of the warranty, counted from today.
    onClick: unit => source.updateRow(unit.id, changes(unit)),
  })

  return (
    <CrudListScreen
      id="serials"
      title={{ ar: 'الأرقام التسلسلية والضمان', en: 'Serial numbers & warranty' }}
      subtitle={{
        ar: 'تتبّع كل وحدة برقمها: في المخزون، مباعة لمن وبأي فاتورة، ومتى ينتهي ضمانها.',
        en: 'Track each unit by serial number: in stock, who bought it on which invoice, and when its warranty ends.',
      }}
      newLabel={{ ar: 'تسجيل وحدة', en: 'Register unit' }}
      notEnabled={exists === false}
      sqlFile={SQL_INVENTORY_TRACKING}
      {...listState(source)}
      early={source.early}
      besideFigures={
        areKnown && !('byCode' in items) && <StockDifferences of="units" items={items} unassigned={unassigned} />
      }
      kpis={[
        { id: 'total', icon: Hash, label: inventoryText(lang, 'units_total'), value: units.length },
        { id: 'in_stock', icon: PackageCheck, label: inventoryText(lang, 'units_in_stock'), value: count('in_stock') },
        { id: 'sold', icon: ShoppingCart, label: inventoryText(lang, 'units_sold'), value: count('sold') },
        { id: 'defective', icon: PackageX, label: inventoryText(lang, 'units_defective'), value: count('defective') },
      ]}
      fields={fields}
      validate={(values, unit) => {
        // The id lets the unit being edited be told apart from the others when its values are
        // checked against all units; a new one has none.
        const fault = serialError(values, units, unit?.id)
        return fault && TRACKING_ERROR_TEXT[fault]
      }}
      rows={units}
      columns={columns}
      searchKeys={['item_code', 'item_name', 'serial_no', 'customer_name', 'invoice_number']}
      statusKey="status"
      statusOptions={optionsOf(SERIAL_STATUS_LABELS)}
      exportName="stock-serials"
      belongs={{
        ar: 'سجّل الوحدات برقمها التسلسلي لتعرف لمن بيعت ومتى ينتهي ضمانها.',
        en: 'Register units by serial number to know who bought them and until when they are under warranty.',
      }}
      rowActions={[
        move('sell', { ar: 'تسجيل بيع', en: 'Mark sold' }, ['in_stock'], unit => ({
          status: 'sold',
          sold_date: today,
          warranty_until: warrantyUntil(today, unit.warranty_months),
        })),
        move('return', { ar: 'مرتجع', en: 'Returned' }, ['sold'], () => ({ status: 'returned' })),
        move('restock', { ar: 'إعادة للمخزون', en: 'Back to stock' }, ['returned', 'defective'], () => ({
          status: 'in_stock',
        })),
        move('defect', { ar: 'تالف', en: 'Defective' }, ['in_stock'], () => ({ status: 'defective' })),
        EDIT_ACTION,
      ]}
      onSave={async (record, unit) => {
        // Used for both insert and update. The name is looked up from the stored unit overlaid
        // with the entered values, so it is found even if the form omits a locked field. Months
        // are rounded to whole ones, 12.4 becoming 12, while an empty value or 0 passes through
        // the && unchanged.
        const entered = {
          ...record,
          item_name: nameOfItem(items, { ...unit, ...record }),
          warranty_months: record.warranty_months && Math.round(record.warranty_months),
        }
        // An edit sends no status: that changes only through the row actions, so correcting a note
        // can't put a sold unit back in stock.
        if (unit) return source.updateRow(unit.id, entered)
        // Awaited, unlike the update, because the next line needs to know whether the unit was
        // stored.
        const saved = await source.insertRow({ ...entered, status: 'in_stock', created_by: user })
        // A failed insert leaves the earlier defaults in place. The whole record is kept, but
        // serialFields takes only the item, lot, warehouse and warranty months from it, so the
        // serial number has to be entered anew for each unit.
        if (saved) setLast(entered)
        return saved
      }}
      onDelete={unit => source.deleteRow(unit.id)}
      canDelete={({ status }) => status !== 'sold'}
    />
  )
}

/**
 * Spreads the shared item and warehouse fields and adds a default, leaving the shared definitions
 * untouched. Receiving dates default to today rather than to the last entry.
 */
const serialFields = (given: TrackingPanelProps, today: string, last: Partial<SerialUnit>) =>
  [
    { ...itemField(given.items), default: last.item_code },
    { key: 'serial_no', label: { ar: 'الرقم التسلسلي', en: 'Serial number' }, required: true, readOnlyOnEdit: true },
    { key: 'lot_no', label: { ar: 'رقم الدفعة (اختياري)', en: 'Lot (optional)' }, default: last.lot_no },
    { ...warehouseField(given), default: last.warehouse },
    {
      key: 'warranty_months',
      label: { ar: 'مدة الضمان (أشهر)', en: 'Warranty (months)' },
      type: 'number',
      default: last.warranty_months,
    },
    { key: 'received_date', label: { ar: 'تاريخ الاستلام', en: 'Received on' }, type: 'date', default: today },
    { key: 'invoice_number', label: { ar: 'رقم فاتورة البيع', en: 'Sales invoice no.' } },
    { key: 'customer_name', label: { ar: 'العميل', en: 'Customer' } },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' } },
  ] satisfies CrudField<SerialUnit>[]

/**
 * Text and render are given separately for the warranty: text yields a plain string, render yields
 * the date with a badge.
 */
const serialColumns = (lang: Lang, today: string): ReportColumn<SerialUnit>[] => {
  // Gathers what validityText and ValidityBadge both need, so the words and the badge follow the
  // same date, threshold and day.
  const warranty = ({ warranty_until }: SerialUnit) => ({ until: warranty_until, soonDays: WARRANTY_SOON_DAYS, today })
  return [
    { key: 'serial_no', label: { ar: 'الرقم التسلسلي', en: 'Serial' }, strong: true, ltr: true },
    {
      key: 'item_name',
      label: { ar: 'الصنف', en: 'Item' },
      // An empty name falls back to the item code, as in the lots list.
      text: unit => unit.item_name || unit.item_code,
      card: 'plain',
    },
    statusColumn(SERIAL_STATUS_LABELS, lang),
    { key: 'customer_name', label: { ar: 'العميل', en: 'Customer' }, card: 'plain' },
    {
      key: 'warranty_until',
      label: { ar: 'نهاية الضمان', en: 'Warranty ends' },
      // Status 'na' means there is no validity to describe here, so the bare date is returned;
      // otherwise the wording is joined to it after a dot.
      text: unit =>
        warrantyStatus(unit, today) === 'na'
          ? unit.warranty_until
          : `${unit.warranty_until} · ${validityText(warranty(unit), lang)}`,
      // Shows a dash for a missing date and leaves the badge out under the same 'na' condition as
      // the text above.
      render: unit => (
        <span className="inline-flex items-center gap-2">
          {unit.warranty_until || '—'}
          {warrantyStatus(unit, today) !== 'na' && <ValidityBadge {...warranty(unit)} calm />}
        </span>
      ),
    },
  ]
}
