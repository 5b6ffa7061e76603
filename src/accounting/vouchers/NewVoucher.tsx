import type { ComponentProps } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { useRegister } from '../../foundation/records/useRegister'
import { VoucherForm } from './VoucherForm'

/** The form with the parties, vaults and accounts that it proposes. */
export function NewVoucher(
  props: Pick<ComponentProps<typeof VoucherForm>, 'kind' | 'given' | 'canRefund' | 'onIssue'>,
) {
  const customers = useRegister('customers')
  const suppliers = useRegister('suppliers')
  const { rows: employees } = useSharedTable('employees')
  const { rows: accounts } = useSharedTable('bank_accounts')
  const { figures } = useFigures('vault_names', {})
  return (
    <VoucherForm
      {...props}
      customers={customers}
      suppliers={suppliers}
      employees={employees}
      vaults={figures ?? []}
      bankAccounts={accounts.map(({ bank_name }) => bank_name)}
    />
  )
}
