import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { UsersPermissionsTab } from './UsersPermissionsTab'

export function UsersPermissionsMount() {
  const source = useSharedTable('employees')
  const { figures: logins } = useFigures('staff_login_states', {})
  return (
    <UsersPermissionsTab
      employees={source.rows}
      logins={logins}
      {...listState(source)}
      updateEmployee={source.updateRow}
    />
  )
}
