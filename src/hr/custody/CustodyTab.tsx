/*
 * Lists the company property handed to employees and lets staff issue, edit, return, write off as
 * lost, print and delete entries. Rows come from the employee_assets table, and the same list
 * feeds the four counters and the table, while changes go back through the table's own insert,
 * update and delete calls. The form has no status field, so on this screen an existing entry
 * changes status through the two row actions built by moveTo. An entry that is still issued cannot
 * be deleted; it has to be returned or marked lost first.
 */
import { CircleAlert, PackageCheck, PackageOpen, Printer, Users } from 'lucide-react'
import { useMemo } from 'react'
import type { CustodyItem } from '../../foundation/backend/schema'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { printReportSpec } from '../../foundation/paper/printReport'
import { canMove, statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import { EMPLOYEE_COLUMN, EMPLOYEE_FIELD } from '../personnelRecords'
import { CUSTODY_CATEGORIES, CUSTODY_STATUSES, custodyReceiptSpec, custodySummary } from './custody'
import { custodyText } from './texts'

/** What employees hold of the company's things, from the handover to the return. */
export function CustodyTab() {
  const { lang } = useLanguage()
  const { actorName } = useWorkspace()
  const settings = useCompanySettings()
  // The rest object source carries the loading state that listState reads as well as insertRow,
  // updateRow and deleteRow, so pulling another member out here takes it away from those uses.
  // Below, exists is compared with false itself, so a value that is merely not known yet does not
  // show the list as not enabled.
  const { exists, rows, ...source } = useOptionalTenantTable('employee_assets')
  // Counted from the unfiltered rows, so searching or filtering the list leaves the four counters
  // as they are.
  const summary = useMemo(() => custodySummary(rows), [rows])
  const columns = useMemo(() => custodyColumns(lang), [lang])
  const text = (key: Parameters<typeof custodyText>[1]) => custodyText(lang, key)

  // Builds the show and onClick halves of a row action for one target status. The caller spreads
  // them after its own key and label, which keeps Return and Lost under the same transition rules.
  const moveTo = (status: CustodyItem['status']) => ({
    // An issued row offers both moves, because its next list is returned and lost. A returned or
    // lost row has an empty next list and offers neither. The first test also hides the action on
    // a row that already has the target status, whatever canMove answers for a status and itself.
    show: (row: CustodyItem) => row.status !== status && canMove(CUSTODY_STATUSES, row.status, status),
    // Sends a patch with the status alone, so the other columns of the row are not part of this
    // write.
    onClick: async ({ id, asset_name }: CustodyItem) => {
      // The notice depends on the awaited result: a falsy answer from updateRow shows no success
      // message here.
      if (await source.updateRow(id, { status })) tellSaved(asset_name)
    },
  })
  return (
    <CrudListScreen
      id="hr-custody"
      title={{ ar: 'العهد والأصول المسلّمة للموظفين', en: 'Employee custody & assets' }}
      subtitle={{
        ar: 'سجل بما يحمله كل موظف من أجهزة ومفاتيح ومركبات، مع محضر تسليم مطبوع ومنع إغلاق خدمة الموظف قبل استرداد عهدته.',
        en: 'What each employee holds (devices, keys, vehicles) with a printable handover receipt; offboarding is blocked until custody is returned.',
      }}
      newLabel={{ ar: 'تسليم عهدة', en: 'Issue custody' }}
      notEnabled={exists === false}
      sqlFile="20261014100000_hr_contracts_offboarding_custody.sql"
      {...listState(source)}
      kpis={[
        { id: 'custody-open', icon: PackageOpen, label: text('open'), value: formatInt(summary.open) },
        { id: 'custody-holders', icon: Users, label: text('holders'), value: formatInt(summary.employees) },
        { id: 'custody-returned', icon: PackageCheck, label: text('returned'), value: formatInt(summary.returned) },
        {
          id: 'custody-lost',
          icon: CircleAlert,
          label: text('lost'),
          value: formatInt(summary.lost),
          warn: summary.lost > 0,
        },
      ]}
      fields={CUSTODY_FIELDS}
      prefill={() => ({ issued_date: todayISO() })}
      rows={rows}
      columns={columns}
      searchKeys={['employee_name', 'asset_name', 'serial_no']}
      statusKey="status"
      statusOptions={optionsOf(CUSTODY_STATUSES)}
      exportName="custody"
      emptyText={{ ar: 'لا توجد عهد مسجّلة.', en: 'No custody recorded.' }}
      rowActions={[
        { key: 'return', label: { ar: 'استرداد', en: 'Return' }, ...moveTo('returned') },
        {
          key: 'receipt',
          label: { ar: 'محضر', en: 'Receipt' },
          icon: Printer,
          // The receipt follows the language the screen has now, not the one in use when the item
          // was issued. A null settings value becomes undefined before it goes into the spec.
          onClick: row => printReportSpec(custodyReceiptSpec(row, settings ?? undefined, lang)),
        },
        EDIT_ACTION,
        { key: 'lost', label: { ar: 'مفقودة', en: 'Lost' }, more: true, ...moveTo('lost') },
      ]}
      onSave={(item, row) =>
        row ? source.updateRow(row.id, item) : source.insertRow({ ...item, created_by: actorName })
      }
      canDelete={({ status }) => status !== 'issued'}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

/**
 * Read only when the component renders, so it may stand below it in the module. Using satisfies
 * checks the entries against CrudField without widening their literal types. The return condition
 * is hidden while there is no row, so it appears when editing and not when issuing. A new entry
 * starts in the category other.
 */
const CUSTODY_FIELDS = [
  EMPLOYEE_FIELD,
  { key: 'asset_name', label: { ar: 'الأصل / الوصف', en: 'Asset' }, required: true },
  {
    key: 'category',
    label: { ar: 'الفئة', en: 'Category' },
    type: 'select',
    required: true,
    options: optionsOf(CUSTODY_CATEGORIES),
    default: 'other',
  },
  { key: 'serial_no', label: { ar: 'الرقم التسلسلي', en: 'Serial no.' } },
  { key: 'issued_date', label: { ar: 'تاريخ التسليم', en: 'Issued on' }, type: 'date', required: true },
  { key: 'condition_out', label: { ar: 'الحالة عند التسليم', en: 'Condition (out)' } },
  { key: 'condition_in', label: { ar: 'الحالة عند الاسترداد', en: 'Condition (in)' }, hidden: (_, row) => !row },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<CustodyItem>[]

/**
 * A function of the language, since the category and status cells hold translated words; the
 * component rebuilds the columns when the language changes.
 */
const custodyColumns = (lang: Lang): ReportColumn<CustodyItem>[] => [
  EMPLOYEE_COLUMN,
  { key: 'asset_name', label: { ar: 'الأصل', en: 'Asset' } },
  {
    key: 'category',
    label: { ar: 'الفئة', en: 'Category' },
    // The row stores a key such as card_keys, which reads "Cards / keys" in English. Each category
    // a row can have needs an entry in CUSTODY_CATEGORIES, because indexing a missing one by
    // language throws.
    text: ({ category }) => CUSTODY_CATEGORIES[category][lang],
  },
  {
    key: 'serial_no',
    label: { ar: 'الرقم التسلسلي', en: 'Serial' },
    ltr: true,
    // The dash stands in for null or undefined only; an empty string would be shown as it is.
    text: ({ serial_no }) => serial_no ?? '—',
  },
  { key: 'issued_date', label: { ar: 'تاريخ التسليم', en: 'Issued' }, type: 'date' },
  statusColumn(CUSTODY_STATUSES, lang),
]
