import { Banknote, UserMinus, Users } from 'lucide-react'
import { useMemo } from 'react'
import { inBranchScope } from '../../foundation/access/scopes'
import type { Employee } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { calledAmong } from '../../foundation/records/namesakes'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import { branchLabel, useBranchField, useManaging } from './registers'
import { branchText } from './texts'

interface BranchEmployee extends Employee {
  shown_name: string
  /** Null for whoever may not see it. */
  pay: number | null
}

/** Who works where. */
export function BranchStaff() {
  const { lang } = useLanguage()
  const { editing } = useManaging<BranchEmployee>()
  const { rows: employees, ...source } = useSharedTable('employees')
  const { branches, field } = useBranchField()

  const rows = useMemo(
    () =>
      employees
        .filter(({ active, branch_id }) => active !== false && inBranchScope(branch_id))
        .map(
          (employee): BranchEmployee => ({
            ...employee,
            shown_name: calledAmong(employees, {
              ...employee,
              name: employee.full_name || employee.name || employee.employee_code || employee.id,
            }),
            pay: employee.monthly_salary ?? employee.salary,
          }),
        ),
    [employees],
  )
  const placed = rows.filter(({ branch_id }) => branch_id)
  const columns = useMemo(() => staffColumns(lang, id => branchLabel(branches, id)), [lang, branches])
  const fields = useMemo(() => [{ ...field, required: false }] satisfies CrudField<BranchEmployee>[], [field])

  return (
    <CrudListScreen
      id="br-staff"
      title={{ ar: 'موظفو الفروع', en: 'Branch staff' }}
      subtitle={{
        ar: 'عيّن لكل موظف فرعه. مدير الفرع (بحسب نطاق صلاحياته) يرى موظفي فرعه فقط. الحضور والإجازات والسلف تبقى في الموارد البشرية.',
        en: 'Assign each employee to a branch. A branch manager (by permission scope) sees only their branch staff. Attendance, leave and advances stay in HR, filtered by branch.',
      }}
      {...listState(source)}
      kpis={[
        { id: 'staff', icon: Users, label: branchText(lang, 'employees'), value: formatInt(rows.length) },
        {
          id: 'unplaced',
          icon: UserMinus,
          label: branchText(lang, 'no_branch'),
          value: formatInt(rows.length - placed.length),
        },
        {
          id: 'payroll',
          icon: Banknote,
          label: branchText(lang, 'branch_payroll'),
          value: SAR(placed.reduce((sum, { pay }) => sum + Math.round(num(pay) * 100), 0) / 100),
        },
      ]}
      canCreate={false}
      fields={fields}
      rows={rows}
      columns={columns}
      searchKeys={['shown_name', 'job_title']}
      exportName="branch-staff"
      rowActions={editing}
      onSave={async ({ branch_id }, row) => row !== undefined && source.updateRow(row.id, { branch_id })}
    />
  )
}

const staffColumns = (lang: Lang, branchOf: (id: string) => string): ReportColumn<BranchEmployee>[] => [
  { key: 'shown_name', label: { ar: 'الموظف', en: 'Employee' }, strong: true },
  { key: 'job_title', label: { ar: 'المسمى الوظيفي', en: 'Job title' } },
  {
    key: 'branch_id',
    label: { ar: 'الفرع', en: 'Branch' },
    text: ({ branch_id }) => (branch_id ? branchOf(branch_id) : branchText(lang, 'not_assigned')),
  },
  { key: 'pay', label: { ar: 'الراتب (SAR)', en: 'Salary (SAR)' }, type: 'money', card: 'figure' },
]
