import { sharedTables, useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { expensePostings } from '../expenses/expensePostings'
import { takeBackPayment } from '../payments'
import { addManualTx, useCashBook } from './cashBook'
import { TreasuryPage } from './TreasuryPage'

const { addExpenseWithCashbox } = expensePostings({
  expensesTable: sharedTables.expenses.actions,
  cashboxTable: sharedTables.cashbox.actions,
})

const VouchersMount = lazyScreen(() => import('../vouchers/VouchersMount'), 'VouchersMount')

export function CashBookMount({ focus }: HubScreenProps) {
  const { access } = useWorkspace()
  const { rows: bankAccounts } = useSharedTable('bank_accounts')
  const withVouchers = useStore(tenantContext, ({ vch }) => vch)
  return (
    <TreasuryPage
      startsWith={focus === 'vouchers' ? 'vouchers' : 'ledger'}
      book={useCashBook()}
      addManualTx={addManualTx}
      addExpense={addExpenseWithCashbox}
      bankAccounts={bankAccounts}
      settings={useCompanySettings()}
      onTakeBack={access.approvals.includes('finance') ? takeBackPayment : undefined}
      vouchers={withVouchers && <VouchersMount />}
    />
  )
}
