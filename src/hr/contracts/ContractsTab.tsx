/*
 * Shows the employment contracts of a workspace as a list with counts, a form and actions to
 * renew, terminate, edit or delete. Contracts and employees are read from their tables; the
 * summary, form fields and columns are derived from them and from today's date. What is stored is
 * only a status such as active, while expiring, expired and probation are worked out by
 * contractState whenever they are shown. Changes go back through the table's own methods, except a
 * renewal, which the database does in one call.
 */
import { CalendarClock, CalendarX, FileSignature, UserX } from 'lucide-react'
import { useMemo } from 'react'
import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { Employee, EmploymentContract } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { isOutage, tellFailure } from '../../foundation/forms/saveMessages'
import { Badge } from '../../foundation/kit/Badge'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt, num, SAR, textOf } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import { allowancesTotal } from '../allowances'
import { EMPLOYEE_COLUMN, EMPLOYEE_FIELD } from '../personnelRecords'
import { proposals } from '../proposals'
import {
  CONTRACT_STATES,
  CONTRACT_STATUSES,
  CONTRACT_TYPES,
  contractState,
  employeeContractSummary,
} from './contractState'
import { contractText } from './texts'

/**
 * Goes by the stored status and not by the calendar: a contract whose end date has passed is still
 * active here, so it can be edited, renewed or terminated, but not deleted.
 */
const isActive = ({ status }: EmploymentContract) => status === 'active'

/** The contract of each employee, and which of them end soon. */
export function ContractsTab() {
  const { lang } = useLanguage()
  const { actorName } = useWorkspace()
  const { rows: employees } = useSharedTable('employees')
  const { exists, rows, ...source } = useOptionalTenantTable('employee_contracts')
  // A plain string, so the memos below stay as they are from one render to the next and are worked
  // out anew once the date changes.
  const today = todayISO()

  // The total counts each contract with the status active, also those past their end: with one
  // running, one expiring and one expired it is 3, and the other two figures are 1 each.
  const summary = useMemo(() => employeeContractSummary(rows, employees, today), [rows, employees, today])
  const fields = useMemo(() => contractFields(employees), [employees])
  const columns = useMemo(() => contractColumns(lang, today), [lang, today])
  const text = (key: Parameters<typeof contractText>[1]) => contractText(lang, key)

  // The database renews the contract and answers with the rows to show, which are handed to the
  // table instead of being worked out here. Without an answer that holds data, the failure is told
  // and nothing in the list is changed by hand.
  async function renew({ id, employee_name }: EmploymentContract) {
    const { data, error } = await untilAnswered(() => supabase.rpc('renew_contract', { p_id: id, p_by: actorName }))
    if (data) {
      source.takeRows(data)
      tellSaved(employee_name ?? '')
      return
    }
    // After an outage a refresh is left out; after a refusal the list may be out of date, so it is
    // read again.
    tellFailure(error)
    // Somebody else may have been first.
    if (!isOutage(error)) source.refresh()
  }

  // Changes the status alone, so the end date stays as agreed. Success is told only if the update
  // went through.
  async function terminate({ id, employee_name }: EmploymentContract) {
    if (await source.updateRow(id, { status: 'terminated' })) tellSaved(employee_name ?? '')
  }

  const { withoutContract } = summary
  return (
    <CrudListScreen
      id="hr-contracts"
      title={{ ar: 'العقود الوظيفية', en: 'Employment contracts' }}
      subtitle={{
        ar: 'عقد لكل موظف بنوعه ومدته وفترة التجربة، مع تنبيه قبل انتهاء العقد بـ 60 يومًا وتجديد بضغطة واحدة.',
        en: 'One contract per employee with type, term and probation; alerts 60 days before expiry and one-click renewal.',
      }}
      newLabel={{ ar: 'عقد جديد', en: 'New contract' }}
      notEnabled={exists === false}
      sqlFile="20261014100000_hr_contracts_offboarding_custody.sql"
      {...listState(source)}
      kpis={[
        { id: 'contracts-active', icon: FileSignature, label: text('active'), value: formatInt(summary.total) },
        {
          id: 'contracts-expiring',
          icon: CalendarClock,
          label: text('expiring'),
          value: formatInt(summary.expiring),
          warn: summary.expiring > 0,
        },
        {
          id: 'contracts-expired',
          icon: CalendarX,
          label: text('expired'),
          value: formatInt(summary.expired),
          warn: summary.expired > 0,
        },
        {
          id: 'contracts-without',
          icon: UserX,
          label: text('without'),
          value: formatInt(withoutContract.length),
          warn: withoutContract.length > 0,
          sub: joinNames(
            withoutContract.slice(0, 2).map(({ name }) => apart(name)),
            lang,
          ),
        },
      ]}
      fields={fields}
      formFoot={({ employee_id, basic_salary, allowances }) => {
        // Compares what is typed with the pay in the employee's record: 5,000 + 1,000 there
        // against 5,500 + 1,000 here shows the note with 6,000. It is only a hint and doesn't stop
        // saving. While no employee is chosen, or for one who has left, payOf gives null and
        // nothing is shown.
        const paid = payOf(employees.find(({ id }) => id === employee_id))
        return paid === null || paid === num(basic_salary) + num(allowances) ? null : (
          <p data-testid="contract-pay" className="text-amber-800 text-sm">
            {fillTemplate(text('pay_differs'), { amount: ltr(SAR(paid)) })}
          </p>
        )
      }}
      prefill={() => ({ start_date: today, contract_type: 'fixed' })}
      validate={({ start_date, end_date, probation_end, contract_type }) => {
        // An open contract may still hold an end date typed before its type was changed. The field
        // is hidden then and onSave drops the value, so it mustn't block the form. Dates are
        // compared as text, which works because year, month and day stand in that order; an end on
        // the day of the start passes.
        const ends = contract_type === 'open' ? '' : textOf(end_date)
        if (ends && ends < textOf(start_date)) {
          return { ar: 'تاريخ النهاية قبل البداية', en: 'End date is before the start date' }
        }
        // An empty probation end is left alone. It is compared with the start only, not with the
        // end of the contract.
        return textOf(probation_end) && textOf(probation_end) < textOf(start_date)
          ? { ar: 'نهاية التجربة قبل بداية العقد', en: 'Probation ends before the contract starts' }
          : null
      }}
      rows={rows}
      columns={columns}
      searchKeys={['employee_name']}
      statusKey="status"
      statusOptions={optionsOf(CONTRACT_STATUSES)}
      exportName="contracts"
      emptyText={{ ar: 'لا توجد عقود. أضف عقد كل موظف ليظهر تنبيه الانتهاء.', en: 'No contracts yet.' }}
      rowActions={[
        {
          key: 'renew',
          label: { ar: 'تجديد 12 شهرًا', en: 'Renew 12 mo' },
          onClick: renew,
          // Names the type and start as well, since one employee can have several contracts in the
          // list.
          asks: ({ employee_name, contract_type, start_date }) =>
            fillTemplate(text('renew_asks'), {
              name: apart(employee_name ?? ''),
              type: CONTRACT_TYPES[contract_type][lang],
              from: ltr(start_date),
            }),
          // An open contract has no end that 12 months could be added to.
          show: row => isActive(row) && row.contract_type !== 'open',
        },
        { ...EDIT_ACTION, show: isActive },
        {
          key: 'terminate',
          label: { ar: 'إنهاء', en: 'Terminate' },
          show: isActive,
          more: true,
          asks: true,
          onClick: terminate,
        },
      ]}
      onSave={(entered, row) => {
        // Keeps the rule that an open contract has no end, whatever the hidden field holds.
        // Otherwise contractState would find it expiring or expired by a date nobody sees.
        const contract = { ...entered, end_date: entered.contract_type === 'open' ? null : entered.end_date }
        // Who created a contract is set on a new one only, so an edit doesn't overwrite it.
        return row ? source.updateRow(row.id, contract) : source.insertRow({ ...contract, created_by: actorName })
      }}
      canDelete={row => !isActive(row)}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

/** What payroll goes by, of whoever works here. */
const payOf = (employee?: Employee) =>
  employee && employee.active !== false ? num(employee.salary) + allowancesTotal(employee) : null

/**
 * One propose function serves a whole list of fields. The memo in ContractsTab keeps it between
 * renders, until the employees change.
 */
function contractFields(employees: readonly Employee[]) {
  const propose = proposals()
  return [
    {
      ...EMPLOYEE_FIELD,
      // Offers the pay from the employee's record, with the allowances added up as payOf does, so
      // that accepted figures agree with payroll and the note under the form stays away. A missing
      // salary is offered as empty, not as 0, and the field is required, so somebody must enter
      // it.
      onChange: (chosen, fill, values) => {
        const employee = employees.find(({ id }) => id === chosen)
        if (employee) {
          fill(propose(values, { basic_salary: employee.salary ?? '', allowances: allowancesTotal(employee) }))
        }
      },
    },
    {
      key: 'contract_type',
      label: { ar: 'النوع', en: 'Type' },
      type: 'select',
      required: true,
      options: optionsOf(CONTRACT_TYPES),
    },
    { key: 'start_date', label: { ar: 'البداية', en: 'Start' }, type: 'date', required: true },
    {
      key: 'end_date',
      label: { ar: 'النهاية', en: 'End' },
      type: 'date',
      // Goes together with validate and onSave, which ignore the end of an open contract too.
      hidden: ({ contract_type }) => contract_type === 'open',
    },
    { key: 'probation_end', label: { ar: 'نهاية التجربة', en: 'Probation end' }, type: 'date' },
    { key: 'basic_salary', label: { ar: 'الراتب الأساسي', en: 'Basic salary' }, type: 'number', required: true },
    { key: 'allowances', label: { ar: 'البدلات', en: 'Allowances' }, type: 'number', default: 0 },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<EmploymentContract>[]
}

/**
 * Only an expiring contract shows its days: on 2026-03-01 one that ends on 2026-03-31 reads
 * “Expiring (30)”, and one that ends today has 0.
 */
function stateText(contract: EmploymentContract, lang: Lang, today: string): string {
  const { state, daysLeft } = contractState(contract, today)
  return CONTRACT_STATES[state][lang] + (state === 'expiring' ? ` (${formatInt(daysLeft)})` : '')
}

/**
 * Words and states are fixed when the columns are built, so language and date must both be among
 * the memo's dependencies.
 */
const contractColumns = (lang: Lang, today: string): ReportColumn<EmploymentContract>[] => [
  EMPLOYEE_COLUMN,
  {
    key: 'contract_type',
    label: { ar: 'النوع', en: 'Type' },
    text: ({ contract_type }) => CONTRACT_TYPES[contract_type][lang],
  },
  { key: 'start_date', label: { ar: 'البداية', en: 'Start' }, type: 'date' },
  { key: 'end_date', label: { ar: 'النهاية', en: 'End' }, type: 'date', text: ({ end_date }) => end_date ?? '—' },
  {
    key: 'pay',
    label: { ar: 'الراتب + البدلات', en: 'Salary + allowances' },
    type: 'money',
    card: 'figure',
    // The pay agreed in the contract, which may differ from the employee's record.
    value: ({ basic_salary, allowances }) => num(basic_salary) + num(allowances),
  },
  {
    key: 'status',
    label: { ar: 'الحالة', en: 'Status' },
    // Shows the state by the calendar, whereas statusOptions knows the stored ones only: a row
    // under Active can read Expired here.
    text: contract => stateText(contract, lang, today),
    render: contract => (
      <span data-testid={`contract-state-${contract.id}`}>
        <Badge
          tone={CONTRACT_STATES[contractState(contract, today).state].tone}
          text={stateText(contract, lang, today)}
        />
      </span>
    ),
  },
]
