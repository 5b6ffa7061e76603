/*
 * Draws the human resources hub: a table of lazy screens, one for each tab, handed to ModuleHub
 * together with the counts of what waits for a decision. The counts are requested with arguments
 * only for those who can decide, judged by the workspace's admin flag and approvals. The screens
 * get no data from here, so the hub itself reads nothing but these counts.
 */
import { Users } from 'lucide-react'
import { useFigures } from '../../foundation/backend/useFigures'
import { type HubScreens, ModuleHub } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { hrText } from '../../hr/texts'

/** The screens of human resources. */
const HR_SCREENS: HubScreens<'hr'> = {
  dashboard: lazyScreen(() => import('../../hr/dashboard/HrDashboardMount'), 'HrDashboardMount'),
  list: lazyScreen(() => import('../../hr/employees/EmployeesMount'), 'EmployeesMount'),
  attendance: lazyScreen(() => import('../../attendance/sheet/AttendanceTab'), 'AttendanceTab'),
  shifts: lazyScreen(() => import('../../attendance/checkIn/ShiftsOvertimeTab'), 'ShiftsOvertimeTab'),
  mobile: lazyScreen(() => import('../../phones/MobileAppTab'), 'MobileAppTab'),
  payroll: lazyScreen(() => import('../../hr/payroll/PayrollRunScreen'), 'PayrollRunScreen'),
  requests: lazyScreen(() => import('../../hr/requests/HrRequestsTab'), 'HrRequestsTab'),
  contracts: lazyScreen(() => import('../../hr/contracts/ContractsTab'), 'ContractsTab'),
  custody: lazyScreen(() => import('../../hr/custody/CustodyTab'), 'CustodyTab'),
  offboarding: lazyScreen(() => import('../../hr/offboarding/OffboardingTab'), 'OffboardingTab'),
  payslips: lazyScreen(() => import('../../hr/payslips/PayslipsTab'), 'PayslipsTab'),
  performance: lazyScreen(() => import('../../hr/performance/PerformanceTab'), 'PerformanceTab'),
  training: lazyScreen(() => import('../../hr/training/TrainingTab'), 'TrainingTab'),
  discipline: lazyScreen(() => import('../../hr/discipline/DisciplineTab'), 'DisciplineTab'),
  liabilities: lazyScreen(() => import('../../hr/liabilities/LiabilitiesScreen'), 'LiabilitiesScreen'),
  access: lazyScreen(() => import('../../hr/permissions/UsersPermissionsMount'), 'UsersPermissionsMount'),
  leave: lazyScreen(() => import('../../hr/leave/LeaveBalanceTab'), 'LeaveBalanceTab'),
  recruitment: lazyScreen(() => import('../../requests/hiring/RecruitmentTab'), 'RecruitmentTab'),
}

/** The people of the company. Each tab reads for itself what it shows: years of attendance and pay are too much for a page. */
export function HrHub() {
  const { lang } = useLanguage()
  const { isAdmin, access } = useWorkspace()
  // An administrator decides without holding the hr approval; anybody else needs it in the list.
  // Seeing the hub isn't enough to have the counts requested.
  const decides = isAdmin || access.approvals.includes('hr')
  // The hook has to run on every render, so the condition sits in its argument and not around the
  // call. The fallback to an empty object covers the time before the figures arrive as well as
  // people who don't decide, so ModuleHub always gets an object.
  const waiting = useFigures('hr_waiting', decides ? {} : null).figures ?? {}
  // The figures go in whole, where the other hubs build waiting by hand with tab keys. The names
  // in hr_waiting therefore have to match the keys of HR_SCREENS for a count to find its tab.
  return (
    <ModuleHub
      view="hr"
      testId="hr-workspace"
      icon={Users}
      title={hrText(lang, 'title')}
      screens={HR_SCREENS}
      waiting={waiting}
    />
  )
}
