import { useMemo } from 'react'
import { useOthersRows } from '../../foundation/backend/formWork'
import type { BoqItem } from '../../foundation/backend/schema'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { toHalalas } from '../../foundation/tax/invoiceMaths'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { num, SAR, textOf } from '../../foundation/text/numbers'
import { certifiedQty, itemAmount } from './certificates'
import { addItem, changeItem, deleteItem } from './contractSteps'
import type { ContractProps } from './ProjectContract'
import { contractingText } from './texts'

/** The bill of quantities of a project, which is its contract. */
export function BoqPanel(props: ContractProps) {
  const { projectId, about, agreed, certificates, canEdit, picker, take, ...state } = props
  const { lang } = useLanguage()
  const items = useOthersRows(props.items)
  const columns = useMemo(() => boqColumns(lang), [lang])
  const rows = useMemo(
    () => items.map(item => ({ ...item, certified: certifiedQty(item.id, certificates) })),
    [items, certificates],
  )
  const total = toHalalas(items.reduce((sum, item) => sum + itemAmount(item), 0))
  return (
    <>
      <CrudListScreen
        id="boq"
        title={{ ar: 'جدول الكميات', en: 'Bill of quantities' }}
        newLabel={{ ar: 'بند جديد', en: 'New item' }}
        {...state}
        canCreate={canEdit}
        extraToolbar={picker}
        filters={about}
        fields={FIELDS}
        validate={(entered, row) => {
          const fault = validateBoqItem(entered, items, row?.id)
          return fault && contractingText(lang, fault)
        }}
        rows={rows}
        columns={columns}
        searchKeys={['code', 'description']}
        exportName="boq"
        emptyText={{ ar: 'لا توجد بيانات بعد.', en: 'No data yet.' }}
        belongs={{
          ar: 'أضف أعمال العقد بكمياتها وأسعارها؛ ومنها تُصدر المستخلصات.',
          en: 'List the work of the contract with its quantities and prices. Certificates claim from it.',
        }}
        rowActions={[{ ...EDIT_ACTION, show: ({ certified }) => canEdit && certified === 0 }]}
        onSave={(item, row) =>
          take<unknown>(row ? changeItem(row.id, item) : addItem({ ...item, project_id: projectId }))
        }
        onDelete={canEdit ? ({ id }) => take(deleteItem(id)) : undefined}
        canDelete={({ certified }) => canEdit && certified === 0}
      />
      {agreed > 0 && total > 0 && total !== toHalalas(agreed) && (
        <p data-testid="boq-agreed" className="mt-2 text-slate-600 text-sm">
          {fillTemplate(contractingText(lang, 'other_value'), { amount: SAR(agreed) })}
        </p>
      )}
    </>
  )
}

interface ListedItem extends BoqItem {
  /** How much of it approved certificates claim. */
  certified: number
}

/** The first thing that is wrong with an entered item. */
export function validateBoqItem(entered: FormValues, items: readonly BoqItem[], id?: string) {
  const codeOf = (item: { code?: unknown }) => textOf(item.code).trim().toLowerCase()
  if (!(num(entered.qty) > 0)) return 'bad_qty'
  if (textOf(entered.unit_price).trim() === '' || !(Number(entered.unit_price) >= 0)) return 'bad_price'
  return items.some(item => item.id !== id && codeOf(item) === codeOf(entered)) ? 'duplicate' : null
}

const FIELDS = [
  { key: 'code', label: { ar: 'الرمز', en: 'Code' }, required: true },
  { key: 'unit', label: { ar: 'الوحدة', en: 'Unit' } },
  { key: 'description', label: { ar: 'الوصف', en: 'Description' }, type: 'textarea', required: true },
  { key: 'qty', label: { ar: 'الكمية', en: 'Quantity' }, type: 'number', required: true },
  { key: 'unit_price', label: { ar: 'سعر الوحدة', en: 'Unit price' }, type: 'number', required: true },
] satisfies CrudField<ListedItem>[]

const boqColumns = (lang: Lang): ReportColumn<ListedItem>[] => [
  { key: 'code', label: contractingText(lang, 'code'), strong: true, ltr: true },
  { key: 'description', label: contractingText(lang, 'description'), card: 'name' },
  { key: 'unit', label: contractingText(lang, 'unit'), text: ({ unit }) => unit || '—' },
  quantityColumn('qty', contractingText(lang, 'qty')),
  { key: 'unit_price', label: contractingText(lang, 'unit_price'), type: 'money' },
  {
    key: 'amount',
    label: contractingText(lang, 'amount'),
    type: 'money',
    total: 'sum',
    value: itemAmount,
    card: 'figure',
  },
  {
    key: 'certified',
    label: '',
    noExport: true,
    noSort: true,
    card: 'plain',
    render: ({ certified }) =>
      certified > 0 && <span className="text-slate-500 text-xs">{contractingText(lang, 'in_use')}</span>,
  },
]
