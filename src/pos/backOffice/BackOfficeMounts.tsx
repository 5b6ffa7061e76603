/*
 * Connects the till management screens to the app: each component reads the workspace and the
 * shared tables and hands the results down as props. PosBackOffice loads these components by
 * export name, so a rename has to be made there too.
 */
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { CashierAccessManager } from './access/CashierAccessManager'
import { RegisterDeposits } from './deposits/RegisterDeposits'
import { RegistersManager } from './registers/RegistersManager'
import { PosSalesReport } from './report/PosSalesReport'

export function RegistersMount() {
  const { isAdmin } = useWorkspace()
  const { rows: branches } = useSharedTable('branches')
  const { rows: warehouses } = useSharedTable('warehouses')
  return <RegistersManager canManage={isAdmin} branches={branches} warehouses={warehouses} />
}

export function CashierAccessMount() {
  const { isAdmin, navigation } = useWorkspace()
  const { rows: employees } = useSharedTable('employees')
  const { rows: branches } = useSharedTable('branches')
  // Passing goTab lets the cashier card inside lead to other screens.
  return <CashierAccessManager canManage={isAdmin} employees={employees} branches={branches} onGo={navigation.goTab} />
}

export function DepositsMount() {
  const { access, actorName } = useWorkspace()
  // Verifying deposits hangs on the finance approval, not on being an administrator as in the two
  // mounts above.
  return <RegisterDeposits canVerify={access.approvals.includes('finance')} actor={actorName} />
}

export function ReportMount() {
  const { rows: branches } = useSharedTable('branches')
  return <PosSalesReport branches={branches} />
}
