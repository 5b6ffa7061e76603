import { useSharedTable } from '../../foundation/backend/sharedTables'
import type { HubScreenProps } from '../../foundation/kit/hub'
import { CustomerStatement } from './CustomerStatement'

/** Other tabs open it at a customer, by its id. */
export function CustomerStatementMount({ focus }: HubScreenProps) {
  const { rows: customers } = useSharedTable('customers')
  return <CustomerStatement customers={customers} focus={focus} />
}
