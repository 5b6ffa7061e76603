/*
 * Lists which employee may sell on which register and lets administrators grant, change or
 * withdraw that access. Grants and registers come from two tables and are joined in memory to show
 * the register's code; the form fields, columns and validation are built by the helpers below the
 * component. Saving passes grantFault first, then either updates a row or inserts one after a
 * check for duplicates. A row action opens the cashier's card, which shares the same grants and
 * registers.
 */
import { type ComponentProps, useMemo, useState } from 'react'
import type { Branch, Employee, PosRegister, RegisterAccess } from '../../../foundation/backend/schema'
import { useOptionalTenantTable, useTableExists } from '../../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../../foundation/backend/useTenantTable'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../../foundation/lists/crud/CrudRowActions'
import type { CrudField, FormValues } from '../../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { coded } from '../../../foundation/text/ltr'
import { textOf } from '../../../foundation/text/numbers'
import { pickLang } from '../../../foundation/text/pickLang'
import { CashierCard } from '../cashierCard/CashierCard'
import { SQL_REGISTERS } from '../flags'
import { backOfficeText } from '../texts'
import { CASHIER_ROLES } from './cashierRoles'

interface CashierAccessManagerProps {
  /** Administrators. */
  canManage: boolean
  /**
   * Used to find the person behind a grant for the card. If he isn't in this list, the id and name
   * stored on the grant stand in for him.
   */
  employees: Employee[]
  branches: Branch[]
  /** Opens another screen of the app. */
  onGo?: ComponentProps<typeof CashierCard>['onGo']
}

/**
 * A stored grant plus a value worked out for display. The form has no field for code, so it isn't
 * among what gets saved.
 */
interface ListedGrant extends RegisterAccess {
  /** The register's. */
  code: string
}

/** Who sells on which register, and how far each may go. */
export function CashierAccessManager({ canManage, employees, branches, onGo }: CashierAccessManagerProps) {
  const { lang } = useLanguage()
  const columns = useMemo(() => grantColumns(lang), [lang])
  // What remains in source carries the loading state for listState and the insert, update and
  // delete functions.
  const { exists, rows: grants, ...source } = useOptionalTenantTable('pos_register_access')
  // Sorted by code, which is also the order of the choices in the register field.
  const { rows: registers } = useOptionalTenantTable('pos_registers', { orderBy: 'code', ascending: true })
  // Compared with true, so the extra permissions stay hidden until the table is known to exist.
  const isAudited = useTableExists('pos_events') === true
  // The grant whose card is open; undefined means the card is closed.
  const [shown, setShown] = useState<ListedGrant>()

  const rows = useMemo(() => {
    // A map spares searching the registers again for each grant. A grant whose register isn't
    // found, for instance before the registers have loaded, shows a dash.
    const codeOf = new Map(registers.map(({ id, code }) => [id, code]))
    return grants.map(grant => ({ ...grant, code: codeOf.get(grant.register_id) ?? '—' }))
  }, [grants, registers])
  const fields = useMemo(() => grantFields(registers, isAudited), [registers, isAudited])

  return (
    <>
      <CrudListScreen
        id="pos-access"
        title={{ ar: 'صلاحيات الكاشير', en: 'Cashier access' }}
        subtitle={{
          ar: 'من يحق له البيع على أي نقطة، وحد خصمه الشخصي، وهل يرجع أو يغلق الوردية. المالك والمدير المالي يصلان لكل النقاط دائمًا.',
          en: 'Who may sell on which register, their personal discount cap, and whether they may refund or close the shift. Owner and finance reach every register.',
        }}
        newLabel={{ ar: 'منح صلاحية', en: 'Grant access' }}
        notEnabled={exists === false}
        sqlFile={SQL_REGISTERS}
        {...listState(source)}
        fields={fields}
        validate={grantFault}
        rows={rows}
        columns={columns}
        searchKeys={['employee_name']}
        canCreate={canManage}
        rowActions={[
          { key: 'card', label: { ar: 'بيانات الكاشير', en: 'Cashier details' }, onClick: setShown },
          { ...EDIT_ACTION, show: () => canManage },
        ]}
        onSave={({ register_id, employee_id, employee_name, ...given }, row) => {
          // An edit sends given alone: register, employee and name were taken out above, in line
          // with readOnlyOnEdit on both fields. Moving a cashier to another register therefore
          // takes a new grant.
          if (row) return source.updateRow(row.id, given)
          // One grant per register and employee, judged by the rows loaded here. Inactive grants
          // count as well, so access that was switched off is restored by editing the old row, not
          // by granting again.
          if (grants.some(grant => grant.register_id === register_id && grant.employee_id === employee_id)) {
            showToast(backOfficeText(lang, 'pos_register_access_granted'))
            // False tells the form that nothing was saved; the toast has already given the reason.
            return Promise.resolve(false)
          }
          return source.insertRow({ ...given, register_id, employee_id, employee_name })
        }}
        onDelete={canManage ? ({ id }) => source.deleteRow(id) : undefined}
      />
      <CashierCard
        open={shown !== undefined}
        onClose={() => setShown(undefined)}
        employee={
          shown &&
          (employees.find(({ id }) => id === shown.employee_id) ?? { id: shown.employee_id, name: shown.employee_name })
        }
        grants={grants}
        registers={registers}
        branches={branches}
        onGo={onGo}
      />
    </>
  )
}

/**
 * Gives the message to show, or null when the values may be saved.
 */
function grantFault({ register_id, employee_id, discount_limit_pct }: FormValues) {
  if (!register_id || !employee_id) return { ar: 'اختر نقطة البيع والموظف.', en: 'Choose a register and an employee.' }
  // Both limits are allowed: 0 and 100 pass, 100.5 and -1 don't. Empty text becomes 0 and passes,
  // which an optional cap needs. Text that is no number becomes NaN, which fails both comparisons
  // and is refused.
  const cap = Number(textOf(discount_limit_pct))
  return cap >= 0 && cap <= 100 ? null : { ar: 'نسبة الخصم بين 0 و100.', en: 'Discount cap must be 0–100.' }
}

/**
 * Takes the registers for the choices of the first field, and isAudited to decide whether the two
 * permissions that ask for a logged reason are offered.
 */
function grantFields(registers: PosRegister[], isAudited: boolean) {
  // Left out of the form, these keys are also absent from what it saves, so a database without the
  // events table isn't sent them from here.
  const audited = [
    {
      key: 'can_override_price',
      type: 'yes_no',
      default: true,
      label: { ar: 'يسمح بتعديل السعر (بسبب مسجّل)', en: 'May override price (reason logged)' },
    },
    {
      key: 'can_open_drawer',
      type: 'yes_no',
      default: true,
      label: { ar: 'يسمح بفتح الدرج يدويًا (بسبب مسجّل)', en: 'May open drawer manually (reason logged)' },
    },
  ] satisfies CrudField<ListedGrant>[]
  return [
    {
      key: 'register_id',
      label: { ar: 'نقطة البيع', en: 'Register' },
      type: 'select',
      required: true,
      readOnlyOnEdit: true,
      // Inactive registers can't be picked for a new grant, but the one already on the row stays
      // in the list. Otherwise editing a grant on a closed register would show no value for it.
      options: ({ register_id }) =>
        registers
          .filter(({ id, active }) => active || id === register_id)
          .map(({ id, code, name }) => ({ v: id, l: coded(code, name) })),
    },
    {
      key: 'employee_id',
      label: { ar: 'الموظف', en: 'Employee' },
      type: 'employee',
      required: true,
      nameKey: 'employee_name',
      readOnlyOnEdit: true,
    },
    {
      key: 'role',
      label: { ar: 'الدور', en: 'Role' },
      type: 'select',
      required: true,
      options: optionsOf(CASHIER_ROLES),
      default: 'cashier',
    },
    {
      key: 'discount_limit_pct',
      type: 'number',
      label: {
        ar: 'حد خصمه الشخصي (%) — اتركه فارغًا لحد النقطة',
        en: 'Personal discount cap (%) — empty = register cap',
      },
    },
    { key: 'can_return', label: { ar: 'يسمح بالمرتجع', en: 'May refund' }, type: 'yes_no', default: true },
    { key: 'can_close', label: { ar: 'يسمح بإغلاق الوردية', en: 'May close shift' }, type: 'yes_no', default: true },
    ...(isAudited ? audited : []),
    { key: 'active', label: { ar: 'فعّال', en: 'Active' }, type: 'yes_no', default: true },
  ] satisfies CrudField<ListedGrant>[]
}

/**
 * The text functions return finished strings, so the language is needed when the columns are
 * built; the component rebuilds them when it changes.
 */
const grantColumns = (lang: Lang): ReportColumn<ListedGrant>[] => [
  { key: 'code', label: { ar: 'نقطة البيع', en: 'Register' }, strong: true, ltr: true },
  { key: 'employee_name', label: { ar: 'الموظف', en: 'Employee' }, card: 'plain' },
  {
    key: 'role',
    label: { ar: 'الدور', en: 'Role' },
    text: ({ role }) => pickLang(CASHIER_ROLES[role], lang),
  },
  {
    key: 'discount_limit_pct',
    label: { ar: 'حد الخصم', en: 'Cap' },
    ltr: true,
    // Null is no personal cap and shows a dash, while 0 is a real cap and shows 0%. A plain truth
    // test would mix the two up.
    text: ({ discount_limit_pct: cap }) => (cap === null ? '—' : `${cap}%`),
  },
  {
    key: 'can_return',
    label: { ar: 'مرتجع', en: 'Refund' },
    // Only an explicit false shows the cross; a value that isn't set counts as allowed, matching
    // the default of the form field.
    text: ({ can_return }) => (can_return === false ? '✗' : '✓'),
  },
]
