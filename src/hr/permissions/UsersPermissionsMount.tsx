import { useSharedTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { UsersPermissionsTab } from './UsersPermissionsTab'

export function UsersPermissionsMount() {
  const source = useSharedTable('employees')
  return <UsersPermissionsTab employees={source.rows} {...listState(source)} updateEmployee={source.updateRow} />
}
