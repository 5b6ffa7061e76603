import type { ComponentProps } from 'react'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useWorkspace } from '../../foundation/workspace'
import { addRequest } from '../../requests/internalRequests'
import { EmployeeProfile } from './EmployeeProfile'
import type { Award } from './MoneyLedger'

type Shown = Omit<ComponentProps<typeof EmployeeProfile>, 'rows' | 'onAward' | 'onTakeBack'>

/** The page of an employee, with the money and the days of this one alone. */
export function ProfileMount(props: Shown) {
  const { employee } = props
  const { acting, actorName } = useWorkspace()
  const { figures, failed, retry } = useFigures('employee_profile', { p_employee: employee.id })
  if (!figures) return failed ? <NotLoaded id="emp-profile" onRetry={retry} /> : <ScreenLoading />

  async function award({ id, type, amount, details }: Award) {
    const saved = await addRequest({
      id,
      type,
      amount,
      details,
      department: 'hr',
      status: 'approved',
      employee_id: employee.id,
      employee_name: employee.name,
      requested_by_name: actorName,
      requested_by_role: '',
    })
    await retry()
    return saved
  }
  async function takeBack({ id }: { id: string }) {
    const taken = await sharedTables.hr_requests.actions.updateRow(id, { status: 'rejected' })
    await retry()
    return taken
  }

  // Nobody awards himself anything, and the server holds that too.
  const writes = acting?.id === employee.id ? {} : { onAward: award, onTakeBack: takeBack }
  return <EmployeeProfile {...props} rows={figures} {...writes} />
}
