import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { useRegister } from '../../foundation/records/useRegister'
import { CustomerStatement } from './CustomerStatement'

/** Other tabs open it at a customer, by its id. */
export function CustomerStatementMount({ focus }: HubScreenProps) {
  const customers = useRegister('customers')
  return <CustomerStatement customers={customers} focus={focus} />
}
