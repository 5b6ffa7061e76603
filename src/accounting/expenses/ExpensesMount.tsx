import { useCallback, useState } from 'react'
import { sharedTables, useCompanySettings, useCostCentres } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState, useTenantTable } from '../../foundation/backend/useTenantTable'
import { type DateRange, periodRange } from '../../foundation/reports/periods'
import { useStore } from '../../foundation/store'
import { ExpensesPanel } from './ExpensesPanel'
import { expensePostings } from './expensePostings'

/** The whole years that hold both periods; an empty end is open. */
function withPeriod(held: DateRange, { from, to }: DateRange): DateRange {
  const first = held.from && from && [held.from, `${from.slice(0, 4)}-01-01`].sort()[0]
  const last = held.to && to && [held.to, `${to.slice(0, 4)}-12-31`].sort()[1]
  return first === held.from && last === held.to ? held : { from: first, to: last }
}

export function ExpensesMount() {
  // The register shows a year at first. Earlier ones are read once somebody asks for them.
  const [held, setHeld] = useState(() => periodRange('year'))
  const expenses = useTenantTable('expenses', held)
  const settings = useCompanySettings()
  const suggestions = useFigures('expense_suggestions', {})
  const extended = useStore(tenantContext, ({ expx }) => expx === true)
  useCostCentres()

  const { addExpenseWithCashbox, payExpense } = expensePostings({
    expensesTable: expenses,
    cashboxTable: sharedTables.cashbox.actions,
  })
  return (
    <ExpensesPanel
      expenses={expenses.rows}
      {...listState(expenses)}
      onPeriod={useCallback((period: DateRange) => setHeld(years => withPeriod(years, period)), [])}
      suggestions={suggestions.figures}
      extended={extended}
      addExpense={async expense => {
        const saved = await addExpenseWithCashbox(expense)
        if (saved) suggestions.retry()
        return saved
      }}
      deleteExpense={expenses.deleteRow}
      payExpense={payExpense}
      settings={settings}
    />
  )
}
