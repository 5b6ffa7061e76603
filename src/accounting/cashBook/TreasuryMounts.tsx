import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { TreasuryBankPanel } from './TreasuryBankPanel'

function useTreasury() {
  const accounts = useSharedTable('bank_accounts')
  const { onRetry } = listState(accounts)
  const { figures, failed, retry } = useFigures('treasury_balances', {})
  /** An account takes its movements along, and leaves them behind. */
  const counted = async <Saved,>(saving: Promise<Saved>) => {
    const saved = await saving
    if (saved) retry()
    return saved
  }
  return {
    balances: figures,
    bankAccounts: accounts.rows,
    loading: accounts.loading,
    onRetry:
      onRetry || (failed && !figures)
        ? () => {
            onRetry?.()
            retry()
          }
        : undefined,
    onAssigned: retry,
    addBankAccount: (account: Parameters<typeof accounts.insertRow>[0]) => counted(accounts.insertRow(account)),
    updateBankAccount: (id: string, changes: Parameters<typeof accounts.updateRow>[1]) =>
      counted(accounts.updateRow(id, changes)),
    deleteBankAccount: (id: string) => counted(accounts.deleteRow(id)),
  }
}

export const VaultsMount = () => <TreasuryBankPanel section="vaults" {...useTreasury()} />

export const BanksMount = () => <TreasuryBankPanel section="banks" {...useTreasury()} />
