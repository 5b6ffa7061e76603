/*
 * Turns the stock_lots rows into a list that can be searched, edited and exported, with expiry
 * figures above it and a notice where lots and item stock disagree. The rows take three paths:
 * with expiry and days added they fill the table, unchanged they feed the summary, and grouped by
 * item code they are compared with each item's quantity. Form entries pass through validate before
 * onSave splits them into an insert or an update. One value of today runs through the statuses,
 * day counts, summary and form default, so they agree with each other.
 */
import { CalendarClock, CalendarX2, Layers, TriangleAlert } from 'lucide-react'
import { useMemo } from 'react'
import type { InventoryItem, StockLot } from '../foundation/backend/schema'
import { useOptionalTenantTable } from '../foundation/backend/useOptionalTenantTable'
import { listState } from '../foundation/backend/useTenantTable'
import { Notice } from '../foundation/kit/notices/Notice'
import { CrudListScreen } from '../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../foundation/lists/crud/crudSpec'
import { optionsOf } from '../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { quantityColumn } from '../foundation/lists/table/quantityColumn'
import { groupBy } from '../foundation/perList'
import { statusColumn } from '../foundation/records/statuses'
import { daysLeftText, daysUntil } from '../foundation/records/validity'
import { todayISO } from '../foundation/text/dates'
import { type Lang, useLanguage } from '../foundation/text/language'
import { num } from '../foundation/text/numbers'
import { type ExpiryStatus, expiryStatus, lotCoverage, lotError, lotSummary } from './lots'
import { StockDifferences } from './StockDifferences'
import { inventoryText } from './texts'
import {
  itemField,
  nameOfItem,
  SQL_INVENTORY_TRACKING,
  type TrackingPanelProps,
  warehouseField,
} from './trackingFields'
import { LOT_STATUS_LABELS, TRACKING_ERROR_TEXT } from './trackingTexts'

/**
 * A stored lot with two values worked out for display. Neither is saved; both are computed anew
 * when the lots or the day change.
 */
interface ListedLot extends StockLot {
  /**
   * Wider than ExpiryStatus because a lot with nothing left gets 'empty' whatever its date says.
   * The status column, the filter (statusKey) and the row colour all read this field, so an
   * emptied lot is never coloured as expired.
   */
  expiry: ExpiryStatus | 'empty'
  /**
   * Whole cell text depends on this: null leaves the expiry column blank, while 0 is a real count
   * and is shown.
   */
  days: number | null
}

interface LotsPanelProps extends TrackingPanelProps {
  /** How much of an item is on its way between branches, and in no lot. */
  travelling?: ReadonlyMap<string, number>
}

/** Received lots, with what is left of each and until when it can be sold. */
export function LotsPanel({ items, today = todayISO(), user = 'admin', warehouses, travelling }: LotsPanelProps) {
  // The language goes into the column and notice texts; title, labels and other texts given as an
  // ar/en pair are passed on as pairs.
  const { lang } = useLanguage()
  const {
    exists,
    rows: lots,
    ...source
  } = useOptionalTenantTable('stock_lots', { orderBy: 'expiry_date', ascending: true })

  // An empty list means "no lots" only once the source is connected and has finished loading.
  // Without this check the whole stock of each lot-tracked item would be announced as unassigned
  // while the rows are still on their way. Rows that are already there count as known even during
  // a reload.
  const areKnown = lots.length > 0 || (source.connected && !source.loading)
  // The map builds new objects and a new array, so the sort, which works in place, leaves the
  // loaded rows alone. Sorting compares 0 for lots with stock and 1 for empty ones; equal lots
  // keep the expiry_date order asked of the table, because the sort is stable.
  const listed = useMemo(() => {
    const rows = lots.map((lot): ListedLot => {
      // Zero and negative quantities both count as empty, and this is tested before the date is
      // looked at.
      const isEmpty = num(lot.qty) <= 0
      // The status and the day count use the same today, which keeps the badge and the "days left"
      // text from disagreeing around midnight.
      return { ...lot, expiry: isEmpty ? 'empty' : expiryStatus(lot, today), days: daysUntil(lot.expiry_date, today) }
    })
    // What was sold out long ago would stand above what expires next.
    return rows.sort((a, b) => Number(a.expiry === 'empty') - Number(b.expiry === 'empty'))
  }, [lots, today])
  // Works on the loaded lots, not on the listed ones, so the figures don't depend on the 'empty'
  // status added for the table.
  const summary = useMemo(() => lotSummary(lots, today), [lots, today])
  // Builds a function that StockDifferences calls for each item. Lots are grouped once here, so
  // that each call is a lookup instead of a search through the whole table. Goods on the way
  // between branches are in no lot and are taken off first: with 100 in stock and 30 travelling,
  // lotCoverage is given 70. The result can't start below zero, since the difference is cut off at
  // 0.
  const unassigned = useMemo(() => {
    const lotsOf = groupBy(lots, ({ item_code }) => item_code)
    // An item not tracked by lot answers 0, which StockDifferences treats as no difference. The
    // function must keep its identity while lots and travelling are unchanged, as StockDifferences
    // memoizes on it.
    return (item: InventoryItem) =>
      item.tracking === 'lot'
        ? lotCoverage(
            { ...item, qty: Math.max(num(item.qty) - (travelling?.get(item.id) ?? 0), 0) },
            lotsOf.get(item.code ?? '') ?? [],
          ).unassigned
        : 0
  }, [lots, travelling])
  // Rebuilt only for another language; the columns hold texts but no rows.
  const columns = useMemo(() => lotColumns(lang), [lang])
  // Depends on items and warehouses because the form offers them as choices, and on today for the
  // default receiving date.
  const fields = useMemo(() => lotFields({ items, warehouses }, today), [items, warehouses, today])

  return (
    <CrudListScreen
      id="lots"
      title={{ ar: 'الدفعات وتواريخ الصلاحية', en: 'Lots & expiry dates' }}
      subtitle={{
        ar: 'سجّل كل دفعة مستلمة برقمها وتاريخ انتهائها، ويتنبّه النظام قبل الانتهاء ويسحب الأقدم أولاً (FEFO).',
        en: 'Record each received lot with its expiry date. The system warns before expiry and picks the oldest first (FEFO).',
      }}
      newLabel={{ ar: 'استلام دفعة', en: 'Receive lot' }}
      notEnabled={exists === false}
      sqlFile={SQL_INVENTORY_TRACKING}
      {...listState(source)}
      // Where only the server holds the items, none is kept in lots.
      besideFigures={
        areKnown && (
          <>
            {!('byCode' in items) && <StockDifferences of="lots" items={items} unassigned={unassigned} />}
            {summary.expired > 0 && (
              <Notice tone="warn" className="grow-3 basis-60 py-2!">
                {inventoryText(lang, 'lots_still_in_stock')}
              </Notice>
            )}
          </>
        )
      }
      kpis={[
        { id: 'active', icon: Layers, label: inventoryText(lang, 'lots_active'), value: summary.lots },
        {
          id: 'expired',
          icon: CalendarX2,
          label: inventoryText(lang, 'lots_expired'),
          value: summary.expired,
          warn: summary.expired > 0,
        },
        {
          id: 'critical',
          icon: TriangleAlert,
          label: inventoryText(lang, 'lots_critical'),
          value: summary.critical,
          warn: summary.critical > 0,
        },
        { id: 'warning', icon: CalendarClock, label: inventoryText(lang, 'lots_warning'), value: summary.warning },
      ]}
      fields={fields}
      validate={(values, lot) => {
        // The lot being edited passes its own id along, so that it can be told apart from the
        // other lots. For a new lot the id is undefined. The answer is a key into
        // TRACKING_ERROR_TEXT, or falsy when the entry may be saved.
        const fault = lotError(values, lots, lot?.id)
        return fault && TRACKING_ERROR_TEXT[fault]
      }}
      rows={listed}
      columns={columns}
      searchKeys={['item_code', 'item_name', 'lot_no', 'supplier_name']}
      statusKey="expiry"
      statusOptions={optionsOf(LOT_STATUS_LABELS)}
      exportName="stock-lots"
      belongs={{
        ar: 'سجّل كل دفعة عند استلامها ليتنبّه النظام قبل انتهائها.',
        en: 'Record each lot when it is received, and you are warned before it expires.',
      }}
      rowClass={({ expiry }) => (expiry === 'expired' ? 'bg-rose-50' : undefined)}
      rowActions={[EDIT_ACTION]}
      onSave={({ qty, ...record }, lot) => {
        // The stored lot is spread first and the entered values over it, so the item is still
        // found when the form leaves a field out. The name is saved with the lot, and a missing
        // warehouse is saved as an empty string.
        const entered = {
          ...record,
          item_name: nameOfItem(items, { ...lot, ...record }),
          warehouse: record.warehouse ?? '',
        }
        // A new lot starts with received_qty equal to qty: receiving 50 stores 50 in both. Later
        // edits touch qty alone, so the received amount stays as the record of what came in.
        if (!lot) return source.insertRow({ ...entered, qty, received_qty: qty, created_by: user })
        // Sales lower the quantity meanwhile: it is only sent when it was corrected here.
        return source.updateRow(lot.id, qty === lot.qty ? entered : { ...entered, qty })
      }}
      onDelete={lot => source.deleteRow(lot.id)}
    />
  )
}

/**
 * The order here is the order of the form. The lot number can be entered once and is locked on
 * edit. "satisfies" checks each key against StockLot without widening the literal types.
 */
const lotFields = (given: TrackingPanelProps, today: string) =>
  [
    itemField(given.items),
    { key: 'lot_no', label: { ar: 'رقم الدفعة', en: 'Lot number' }, required: true, readOnlyOnEdit: true },
    warehouseField(given),
    { key: 'qty', label: { ar: 'الكمية المتبقية', en: 'Quantity on hand' }, type: 'number', required: true },
    { key: 'received_date', label: { ar: 'تاريخ الاستلام', en: 'Received on' }, type: 'date', default: today },
    { key: 'expiry_date', label: { ar: 'تاريخ الانتهاء', en: 'Expiry date' }, type: 'date' },
    { key: 'unit_cost', label: { ar: 'تكلفة الوحدة', en: 'Unit cost' }, type: 'number' },
    { key: 'supplier_name', label: { ar: 'المورّد', en: 'Supplier' } },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<StockLot>[]

/**
 * Puts the stored date and the wording of the remaining days into one cell text.
 */
function expiryText({ expiry_date, days }: ListedLot, lang: Lang): string {
  // Compares with null rather than testing for falsy, because a lot with 0 days left must keep its
  // text.
  if (days === null) return ''
  return `${expiry_date} (${daysLeftText(days, lang)})`
}

/**
 * Takes the language as an argument since only the expiry and status columns turn their values
 * into words here; the labels carry both languages.
 */
const lotColumns = (lang: Lang): ReportColumn<ListedLot>[] => [
  {
    key: 'item_name',
    label: { ar: 'الصنف', en: 'Item' },
    // Uses || so that an empty name falls back to the code just as a missing one does.
    text: lot => lot.item_name || lot.item_code,
    // The code is added in small print only beside a name. Without a name the code already stands
    // in its place and would appear twice.
    render: lot => (
      <>
        <bdi className="font-semibold">{lot.item_name || lot.item_code}</bdi>{' '}
        {lot.item_name && <bdi className="whitespace-nowrap text-xs text-slate-500">{lot.item_code}</bdi>}
      </>
    ),
  },
  { key: 'lot_no', label: { ar: 'الدفعة', en: 'Lot' } },
  { key: 'warehouse', label: { ar: 'المستودع', en: 'Warehouse' } },
  quantityColumn('qty', { ar: 'الكمية', en: 'Qty' }),
  { key: 'expiry_date', label: { ar: 'الانتهاء', en: 'Expiry' }, text: lot => expiryText(lot, lang) },
  statusColumn(LOT_STATUS_LABELS, lang, ({ expiry }) => expiry),
]
