import { sharedTables, useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { expensePostings } from '../expenses/expensePostings'
import { addManualTx, useCashBook } from './cashBook'
import { TreasuryPage } from './TreasuryPage'

const { addExpenseWithCashbox } = expensePostings({
  expensesTable: sharedTables.expenses.actions,
  cashboxTable: sharedTables.cashbox.actions,
})

export function CashBookMount() {
  const { rows: bankAccounts } = useSharedTable('bank_accounts')
  return (
    <TreasuryPage
      book={useCashBook()}
      addManualTx={addManualTx}
      addExpense={addExpenseWithCashbox}
      bankAccounts={bankAccounts}
      settings={useCompanySettings()}
    />
  )
}
