/*
 * Feeds the register and cashier access managers from the workspace and the shared tables, so that
 * those screens take their lists as props.
 */
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { CashierAccessManager } from './access/CashierAccessManager'
import { RegistersManager } from './registers/RegistersManager'

export function RegistersMount() {
  // Being an administrator is what canManage means here; others get the screen with it false.
  const { isAdmin } = useWorkspace()
  const { rows: branches } = useSharedTable('branches')
  const { rows: warehouses } = useSharedTable('warehouses')
  return <RegistersManager canManage={isAdmin} branches={branches} warehouses={warehouses} />
}

export function CashierAccessMount() {
  const { isAdmin } = useWorkspace()
  const { rows: employees } = useSharedTable('employees')
  return <CashierAccessManager canManage={isAdmin} employees={employees} />
}
