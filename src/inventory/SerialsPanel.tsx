import { Hash, PackageCheck, PackageX, ShoppingCart } from 'lucide-react'
import { useMemo } from 'react'
import type { SerialUnit } from '../foundation/backend/schema'
import { useOptionalTenantTable } from '../foundation/backend/useOptionalTenantTable'
import { listState } from '../foundation/backend/useTenantTable'
import { Badge, type BadgeTone } from '../foundation/kit/Badge'
import { CrudListScreen } from '../foundation/reports/CrudListScreen'
import type { CrudRowAction } from '../foundation/reports/CrudRowActions'
import type { ReportColumn } from '../foundation/reports/columns'
import type { CrudField, FormValues } from '../foundation/reports/crudSpec'
import { optionsOf } from '../foundation/reports/optionsOf'
import { todayISO } from '../foundation/text/dates'
import { type Lang, useLanguage } from '../foundation/text/language'
import { num, textOf } from '../foundation/text/numbers'
import { pickLang } from '../foundation/text/pickLang'
import { serialError, type WarrantyStatus, warrantyStatus, warrantyUntil } from './serialUnits'
import { inventoryText } from './texts'
import {
  itemField,
  nameOfItem,
  SQL_INVENTORY_TRACKING,
  type TrackingPanelProps,
  warehouseField,
} from './trackingFields'
import { SERIAL_STATUS_LABELS, TRACKING_ERROR_TEXT, WARRANTY_LABELS } from './trackingTexts'

const TONES: Record<SerialUnit['status'], BadgeTone> = {
  in_stock: 'good',
  sold: 'info',
  returned: 'warn',
  defective: 'risk',
}
const WARRANTY_TONES: Record<Exclude<WarrantyStatus, 'na'>, BadgeTone> = {
  active: 'good',
  ending: 'warn',
  expired: 'none',
}

/** Units with a number of their own: where each is, who bought it, and how long its warranty lasts. */
export function SerialsPanel({ items, today = todayISO(), user = 'admin', warehouses }: TrackingPanelProps) {
  const { lang } = useLanguage()
  const { exists, rows: units, ...source } = useOptionalTenantTable('stock_serials')
  const columns = useMemo(() => serialColumns(lang, today), [lang, today])
  const fields = useMemo(() => serialFields({ items, warehouses }, today), [items, warehouses, today])
  const count = (status: SerialUnit['status']) => units.filter(unit => unit.status === status).length

  function save(record: FormValues, unit?: SerialUnit) {
    const entered = {
      ...record,
      item_code: textOf(record.item_code),
      item_name: nameOfItem(items, record.item_code),
      serial_no: textOf(record.serial_no).trim(),
      warranty_months: record.warranty_months === null ? null : Math.round(num(record.warranty_months)),
    }
    if (unit) return source.updateRow(unit.id, entered)
    return source.insertRow({ ...entered, status: 'in_stock', created_by: user })
  }

  const move = (
    key: string,
    label: CrudRowAction<SerialUnit>['label'],
    from: SerialUnit['status'][],
    changes: (unit: SerialUnit) => Partial<SerialUnit>,
  ): CrudRowAction<SerialUnit> => ({
    key,
    label,
    show: ({ status }) => from.includes(status),
    onClick: unit => source.updateRow(unit.id, changes(unit)),
  })

  return (
    <CrudListScreen<SerialUnit>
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
      kpis={[
        { id: 'total', icon: Hash, label: inventoryText(lang, 'units_total'), value: units.length },
        { id: 'in_stock', icon: PackageCheck, label: inventoryText(lang, 'units_in_stock'), value: count('in_stock') },
        { id: 'sold', icon: ShoppingCart, label: inventoryText(lang, 'units_sold'), value: count('sold') },
        { id: 'defective', icon: PackageX, label: inventoryText(lang, 'units_defective'), value: count('defective') },
      ]}
      fields={fields}
      validate={(values, unit) => {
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
        { key: 'edit', label: { ar: 'تعديل', en: 'Edit' }, onClick: (_, form) => form.edit() },
      ]}
      onSave={save}
      onDelete={unit => source.deleteRow(unit.id)}
      canDelete={({ status }) => status !== 'sold'}
    />
  )
}

const serialFields = (given: TrackingPanelProps, today: string): CrudField<SerialUnit>[] => [
  itemField(given.items, 'serial'),
  { key: 'serial_no', label: { ar: 'الرقم التسلسلي', en: 'Serial number' }, required: true, readOnlyOnEdit: true },
  { key: 'lot_no', label: { ar: 'رقم الدفعة (اختياري)', en: 'Lot (optional)' } },
  warehouseField(given),
  { key: 'warranty_months', label: { ar: 'مدة الضمان (أشهر)', en: 'Warranty (months)' }, type: 'number' },
  { key: 'received_date', label: { ar: 'تاريخ الاستلام', en: 'Received on' }, type: 'date', default: today },
  { key: 'invoice_number', label: { ar: 'رقم فاتورة البيع', en: 'Sales invoice no.' } },
  { key: 'customer_name', label: { ar: 'العميل', en: 'Customer' } },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' } },
]

const serialColumns = (lang: Lang, today: string): ReportColumn<SerialUnit>[] => [
  { key: 'serial_no', label: { ar: 'الرقم التسلسلي', en: 'Serial' }, strong: true, ltr: true },
  {
    key: 'item_name',
    label: { ar: 'الصنف', en: 'Item' },
    text: unit => unit.item_name || unit.item_code,
    card: 'plain',
  },
  {
    key: 'status',
    label: { ar: 'الحالة', en: 'Status' },
    text: ({ status }) => pickLang(SERIAL_STATUS_LABELS[status], lang),
    render: ({ status }) => <Badge tone={TONES[status]} text={pickLang(SERIAL_STATUS_LABELS[status], lang)} />,
  },
  { key: 'customer_name', label: { ar: 'العميل', en: 'Customer' }, card: 'plain' },
  {
    key: 'warranty_until',
    label: { ar: 'نهاية الضمان', en: 'Warranty ends' },
    text: unit => {
      const warranty = warrantyStatus(unit, today)
      return [unit.warranty_until, warranty !== 'na' && pickLang(WARRANTY_LABELS[warranty], lang)]
        .filter(Boolean)
        .join(' · ')
    },
    render: unit => {
      const warranty = warrantyStatus(unit, today)
      return (
        <span className="inline-flex items-center gap-2">
          {unit.warranty_until || '—'}
          {warranty !== 'na' && (
            <Badge tone={WARRANTY_TONES[warranty]} text={pickLang(WARRANTY_LABELS[warranty], lang)} />
          )}
        </span>
      )
    },
  },
]
