import { sharedTables, useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import type { HubScreenProps } from '../../foundation/kit/hub'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { useStore } from '../../foundation/store'
import { expensePostings } from '../expenses/expensePostings'
import { addManualTx, useCashBook } from './cashBook'
import { TreasuryPage } from './TreasuryPage'

const { addExpenseWithCashbox } = expensePostings({
  expensesTable: sharedTables.expenses.actions,
  cashboxTable: sharedTables.cashbox.actions,
})

const VouchersMount = lazyScreen(() => import('../vouchers/VouchersMount'), 'VouchersMount')

export function CashBookMount({ focus }: HubScreenProps) {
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
      vouchers={withVouchers && <VouchersMount />}
    />
  )
}
