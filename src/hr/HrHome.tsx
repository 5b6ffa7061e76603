import { Users } from 'lucide-react'
import { type GroupedTab, ModuleHub } from '../foundation/kit/hub'
import { lazyScreen } from '../foundation/kit/lazyScreen'
import { useLanguage } from '../foundation/text/language'
import { useWorkspace } from '../foundation/workspace'
import { hrText } from './texts'

const AttendanceTab = lazyScreen(() => import('../attendance/sheet/AttendanceTab'), 'AttendanceTab')
const EmployeesMount = lazyScreen(() => import('./employees/EmployeesMount'), 'EmployeesMount')
const LiabilitiesMount = lazyScreen(() => import('./liabilities/LiabilitiesMount'), 'LiabilitiesMount')
const PayrollMount = lazyScreen(() => import('./payroll/PayrollMount'), 'PayrollMount')
const PayslipsMount = lazyScreen(() => import('./payslips/PayslipsMount'), 'PayslipsMount')
const ShiftsOvertimeTab = lazyScreen(() => import('../attendance/checkIn/ShiftsOvertimeTab'), 'ShiftsOvertimeTab')
const UsersPermissionsMount = lazyScreen(() => import('./permissions/UsersPermissionsMount'), 'UsersPermissionsMount')

/** The screens of human resources. */
export const HR_TABS: GroupedTab<Parameters<typeof hrText>[1], 'people'>[] = [
  { key: 'dashboard', group: 'people', label: 'dashboard' },
  { key: 'list', group: 'people', label: 'list', Screen: EmployeesMount },
  { key: 'attendance', group: 'people', label: 'attendance', Screen: AttendanceTab },
  { key: 'shifts', group: 'people', label: 'shifts', Screen: ShiftsOvertimeTab },
  { key: 'mobile', group: 'people', label: 'mobile' },
  { key: 'payroll', group: 'people', label: 'payroll', Screen: PayrollMount },
  { key: 'requests', group: 'people', label: 'requests' },
  { key: 'contracts', group: 'people', label: 'contracts' },
  { key: 'custody', group: 'people', label: 'custody' },
  { key: 'offboarding', group: 'people', label: 'offboarding' },
  { key: 'payslips', group: 'people', label: 'payslips', Screen: PayslipsMount },
  { key: 'performance', group: 'people', label: 'performance' },
  { key: 'training', group: 'people', label: 'training' },
  { key: 'discipline', group: 'people', label: 'discipline' },
  { key: 'liabilities', group: 'people', label: 'liabilities', Screen: LiabilitiesMount },
  { key: 'access', group: 'people', label: 'access', Screen: UsersPermissionsMount },
  { key: 'leave', group: 'people', label: 'leave' },
  { key: 'recruitment', group: 'people', label: 'recruitment' },
]

/** The people of the company. Each tab reads for itself what it shows: years of attendance and pay are too much for a page. */
export function HrHome() {
  const { lang } = useLanguage()
  const { isAdmin } = useWorkspace()
  return (
    <ModuleHub
      view="hr"
      testId="hr-workspace"
      icon={Users}
      title={hrText(lang, 'title')}
      text={hrText}
      groups={[{ key: 'people', label: 'people' }]}
      tabs={isAdmin ? HR_TABS : HR_TABS.filter(({ key }) => key !== 'access')}
    />
  )
}
