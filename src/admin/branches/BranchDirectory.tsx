/*
 * Lists the branches and lets those who may manage them add and change them. The generic list
 * screen does the work of table, form and search, and this code gives it the columns, fields,
 * checks and saving. Registers, warehouses and cost centres are read alongside for the counts and
 * for the choice of a centre. A branch that is opened without a cost centre is given one right
 * after it is stored.
 */
import { Landmark, Receipt, Store, Warehouse } from 'lucide-react'
import { useMemo } from 'react'
import { useBranchCentre } from '../../accounting/costCentres/useBranchCentre'
import type { Branch, CostCentre } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { validateOrgCode } from '../../foundation/reference/orgEngine'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { coded } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import { orgText } from '../org/texts'
import { scopedBranches, useManaging } from './registers'
import { branchText } from './texts'
import { BRANCH_TYPES, SQL_BRANCH_DIMENSION } from './vocabulary'

/** The branches with all that is known of them. */
export function BranchDirectory() {
  const { lang } = useLanguage()
  const { canManage, editing } = useManaging<Branch>()
  // What remains in source is the state of the list for the screen and the functions that store a
  // branch.
  const { rows: all, ...source } = useSharedTable('branches')
  // Registers are an optional table. The screen reports the feature as not enabled when exists is
  // exactly false, so a state that is not known yet does not trigger that message.
  const { exists: hasRegisters, rows: registers } = useOptionalTenantTable('pos_registers')
  const { rows: warehouses } = useSharedTable('warehouses')
  const { rows: centres } = useSharedTable('cost_centers')
  const giveCentre = useBranchCentre()

  // The table shows the scoped branches, while the counts of active and linked branches and the
  // check for a code in use go by all of them.
  const rows = useMemo(() => scopedBranches(all), [all])
  // Inactive registers count neither in the card nor in the column of a branch, so the two agree.
  const tills = useMemo(() => registers.filter(({ active }) => active), [registers])
  const columns = useMemo(
    () => directoryColumns(lang, id => tills.filter(({ branch_id }) => branch_id === id).length),
    [lang, tills],
  )
  // The choices for the cost centre are part of the fields, so these are made anew when the
  // centres arrive or change.
  const fields = useMemo(() => directoryFields(centres), [centres])
  const figure = (id: string, icon: typeof Store, label: Parameters<typeof branchText>[1], count: number) => ({
    id,
    icon,
    label: branchText(lang, label),
    value: formatInt(count),
  })

  return (
    <CrudListScreen
      id="br-dir"
      title={{ ar: 'دليل الفروع', en: 'Branch directory' }}
      newLabel={{ ar: 'فرع جديد', en: 'New branch' }}
      notEnabled={hasRegisters === false}
      sqlFile={SQL_BRANCH_DIMENSION}
      {...listState(source)}
      kpis={[
        figure('active', Store, 'active_branches', all.filter(({ active }) => active).length),
        figure('registers', Receipt, 'registers', tills.length),
        figure('warehouses', Warehouse, 'warehouses', warehouses.length),
        figure('centres', Landmark, 'with_centre', all.filter(({ cost_center_id }) => cost_center_id).length),
      ]}
      canCreate={canManage}
      fields={fields}
      validate={({ code, name }, row) => {
        // Without a code, the database gives the next one.
        const { errors } = validateOrgCode(
          { code: String(code ?? '') || 'X', name: String(name) },
          code ? all : [],
          row?.id,
        )
        return errors.length > 0 ? errors.map(error => orgText(lang, error)).join('، ') : null
      }}
      rows={rows}
      columns={columns}
      searchKeys={['code', 'name', 'city', 'manager_name']}
      exportName="branches"
      emptyText={{ ar: 'لا توجد فروع بعد.', en: 'No branches yet.' }}
      rowActions={editing}
      onSave={async ({ code, ...entered }, row) => {
        // Codes are stored in capitals, so 'br-7' becomes 'BR-7'. An empty code is left out
        // altogether and not sent as an empty text, which would take the place of the one that the
        // database gives.
        const branch = { ...entered, ...(code && { code: code.toUpperCase() }) }
        // A change ends here: emptying the cost centre of an existing branch does not give it a
        // new one.
        if (row) return source.updateRow(row.id, branch)
        // The branch has to be stored first, because the centre is given to the stored row. If
        // storing gives nothing back, no centre is made, and a centre chosen in the form is kept.
        const opened = await source.insertRow(branch)
        // What it earns and costs from its first day on is its own.
        if (opened && !opened.cost_center_id) await giveCentre(opened)
        return opened
      }}
    />
  )
}

/**
 * Used for the choices and for the name of the chosen centre, so both read the same. A centre
 * without a code goes by its name alone.
 */
const centreName = ({ code, name }: CostCentre) => (code ? coded(code, name) : name)

/**
 * The centre can be chosen among those that are not closed, and each choice carries the id of the
 * centre as its value.
 */
const directoryFields = (centres: readonly CostCentre[]) =>
  [
    { key: 'name', label: { ar: 'اسم الفرع', en: 'Branch name' }, required: true },
    { key: 'code', label: { ar: 'الرمز (تلقائي إن تُرك)', en: 'Code (auto if empty)' } },
    {
      key: 'branch_type',
      label: { ar: 'النوع', en: 'Type' },
      type: 'select',
      options: optionsOf(BRANCH_TYPES),
      default: 'branch',
    },
    { key: 'city', label: { ar: 'المدينة', en: 'City' } },
    { key: 'address', label: { ar: 'العنوان', en: 'Address' } },
    { key: 'phone', label: { ar: 'الهاتف', en: 'Phone' }, type: 'tel' },
    { key: 'manager_name', label: { ar: 'مدير الفرع', en: 'Branch manager' } },
    { key: 'cr_number', label: { ar: 'السجل التجاري للفرع', en: 'Branch CR number' } },
    { key: 'vat_number', label: { ar: 'الرقم الضريبي', en: 'VAT number' } },
    { key: 'opened_date', label: { ar: 'تاريخ الافتتاح', en: 'Opening date' }, type: 'date' },
    {
      key: 'cost_center_id',
      label: { ar: 'مركز التكلفة (نتائج الفرع)', en: 'Cost centre (branch results)' },
      type: 'select',
      options: centres
        .filter(({ status }) => status !== 'closed')
        .map(centre => ({ v: centre.id, l: centreName(centre) })),
      // Looks among all centres, closed ones included, so a branch whose centre was closed later
      // still shows its name and not a bare id. An unknown id gives undefined.
      nameOf: id => {
        const centre = centres.find(one => one.id === id)
        return centre && centreName(centre)
      },
    },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<Branch>[]

/**
 * The number of registers is not a field of the branch, so the caller hands in a function that
 * counts them by branch id.
 */
const directoryColumns = (lang: Lang, tillsOf: (branch: string) => number): ReportColumn<Branch>[] => [
  { key: 'code', label: { ar: 'الرمز', en: 'Code' }, ltr: true },
  { key: 'name', label: { ar: 'الفرع', en: 'Branch' }, strong: true },
  {
    key: 'branch_type',
    label: { ar: 'النوع', en: 'Type' },
    // A branch may have no type, and looking that up in BRANCH_TYPES would fail on the missing
    // entry, so it gives an empty text.
    text: ({ branch_type }) => (branch_type ? BRANCH_TYPES[branch_type][lang] : ''),
  },
  { key: 'city', label: { ar: 'المدينة', en: 'City' } },
  { key: 'manager_name', label: { ar: 'المدير', en: 'Manager' } },
  { key: 'registers', label: { ar: 'نقاط البيع', en: 'Registers' }, type: 'num', value: ({ id }) => tillsOf(id) },
]
