import { type ReactNode, useMemo } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { Badge } from '../../foundation/kit/Badge'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import { EMPLOYEE_FIELD } from '../personnelRecords'
import { type LeaveBalance, leaveBalances } from './leaveBalances'

export const leaveText = moduleTexts({
  title: ['رصيد الإجازات السنوية', 'Annual leave balance'],
  hint: [
    'رصيد الإجازة السنوية وفق نظام العمل السعودي (21 يومًا سنويًا، و30 يومًا بعد 5 سنوات) محسوبًا شهريًا من تاريخ التعيين، ويُخصم منه ما اعتُمد من طلبات الإجازة. ولا تُحسب إجازات أُخذت قبل أن تبدأ الشركة هنا، ولا أيام إجازة سُجّلت في كشف الحضور بلا طلب، إلا بعد أن يقدّم الموظف طلب إجازة بتواريخها ويُعتمد.',
    'Annual leave under Saudi Labour Law (21 days/year, 30 after 5 years), accrued monthly from the hire date, less approved leave requests. Leave taken before the company began here isn’t counted, nor days that the attendance sheet marks as leave without a request, until the employee files a leave request for those days and it is approved.',
  ],
  nobody: ['لا يوجد موظفون', 'No employees'],
  no_hire_date: ['لا يوجد تاريخ تعيين', 'No hire date'],
})

/** How much leave everybody has earned, had and left. */
export function LeaveBalanceTab() {
  const { lang } = useLanguage()
  const employees = useSharedTable('employees')
  const taken = useFigures('leave_taken', {})
  const { loading, onRetry } = listState(employees)
  const today = todayISO()
  const rows = useMemo(
    () => leaveBalances(employees.rows, taken.figures ?? [], today),
    [employees.rows, taken.figures, today],
  )
  const columns = useMemo(() => leaveColumns(lang), [lang])

  if (taken.failed && !taken.figures) return <NotLoaded id="leave" onRetry={taken.retry} />
  if (!taken.figures || (loading && rows.length === 0)) return <ScreenLoading />
  return (
    <div data-testid="leave-tab">
      <ListPage id="leave" title={leaveText(lang, 'title')} onRetry={rows.length === 0 ? onRetry : undefined}>
        <ReportTable
          id="leave"
          title={leaveText(lang, 'title')}
          exportName="leave-balances"
          rowKey="id"
          columns={columns}
          rows={rows}
          rowTestId="leave-row"
          empty={leaveText(lang, 'nobody')}
          extraNotes={[leaveText(lang, 'hint')]}
        />
        <p className="text-slate-600 text-sm leading-6">{leaveText(lang, 'hint')}</p>
      </ListPage>
    </div>
  )
}

/** Days stand as they are: whole or with a part. */
const days = (key: 'accrued' | 'used' | 'pending' | 'balance') => ({
  key,
  type: 'num' as const,
  value: (row: LeaveBalance) => row[key],
  render: (row: LeaveBalance): ReactNode => row[key],
})

const leaveColumns = (lang: Lang): ReportColumn<LeaveBalance>[] => [
  {
    key: 'name',
    label: EMPLOYEE_FIELD.label,
    strong: true,
    text: ({ name }) => name,
    render: ({ name, hire_date }) => (
      <>
        <bdi>{name}</bdi> {!hire_date && <Badge tone="warn" text={leaveText(lang, 'no_hire_date')} />}
      </>
    ),
  },
  { ...days('accrued'), label: { ar: 'المستحق', en: 'Accrued' } },
  { ...days('used'), label: { ar: 'المستخدم', en: 'Used' } },
  { ...days('pending'), label: { ar: 'قيد الاعتماد', en: 'Pending' } },
  {
    ...days('balance'),
    label: { ar: 'الرصيد', en: 'Balance' },
    render: ({ balance }) => <b className={balance < 0 ? 'text-rose-700' : 'text-emerald-700'}>{balance}</b>,
  },
]
