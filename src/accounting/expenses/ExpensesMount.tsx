import { useCallback, useMemo } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { ExpenseRow } from '../../foundation/backend/schema'
import { type ServerPage, useServerPage } from '../../foundation/backend/serverPages'
import { sharedTables, useCompanySettings, useCostCentres, useKeptTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { type DateRange, periodRange } from '../../foundation/lists/filters/periods'
import { categoryName } from '../../foundation/reference/expenseCategories'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { ExpensesPanel } from './ExpensesPanel'
import { expensePostings } from './expensePostings'

/** The register shows a year at first. Earlier ones are read once somebody asks for them. */
const register = createTableSource('expenses', { from: periodRange('year').from })

const { addExpenseWithCashbox, payExpense } = expensePostings({
  expensesTable: register.actions,
  cashboxTable: sharedTables.cashbox.actions,
})

/** What has yet to be paid of earlier years. */
async function readUnpaid(_: unknown, limit: number): Promise<ServerPage<ExpenseRow, null>> {
  const earlier = supabase.from('expenses').select().lt('date', periodRange('year').from)
  const { data, error } = await earlier.eq('paid', false).limit(limit)
  if (error) throw error
  return { rows: data, count: data.length, summary: null }
}
const ALL = {}

/** Takes an expense back with its money. Of a closed month it stays, beside what makes up for it. */
async function deleteExpense(id: string): Promise<boolean> {
  let left: ExpenseRow[] = []
  const deleted = await register.actions.deleteRow(id, async () => {
    const { data, error } = await supabase.rpc('cancel_expense', { p_id: id })
    if (error) throw error
    left = data
  })
  if (deleted) {
    register.actions.takeRows(left)
    // Others can settle now what it did, or were costs through it.
    register.renew(0)
    sharedTables.cashbox.actions.refresh()
  }
  return deleted
}

export function ExpensesMount({ focus }: Pick<HubScreenProps, 'focus'>) {
  const { access } = useWorkspace()
  const expenses = useKeptTable(register)
  const settings = useCompanySettings()
  const suggestions = useFigures('expense_suggestions', {})
  const extended = useStore(tenantContext, ({ expx }) => expx === true)
  const { rows: unpaidBefore } = useServerPage(readUnpaid, ALL, {
    size: 1000,
    enabled: extended && !expenses.loading,
    version: expenses.rows,
  })
  useCostCentres()

  // One category is one, in whichever language it was chosen.
  const { lang } = useLanguage()
  const [rows, early] = useMemo(
    () =>
      [expenses.rows, expenses.early].map(read =>
        read.map(row => (row.category ? { ...row, category: categoryName(row.category, lang) } : row)),
      ),
    [expenses.rows, expenses.early, lang],
  )

  const { holdFrom } = expenses
  const showPeriod = useCallback(
    ({ from }: DateRange) => holdFrom(from ? `${from.slice(0, 4)}-01-01` : undefined),
    [holdFrom],
  )
  return (
    <ExpensesPanel
      expenses={rows}
      early={early}
      unpaidBefore={unpaidBefore}
      {...listState(expenses)}
      onPeriod={showPeriod}
      suggestions={suggestions.figures}
      extended={extended}
      initialPeriod={focus === 'month' ? focus : undefined}
      addExpense={async expense => {
        const saved = await addExpenseWithCashbox(expense)
        if (saved) suggestions.retry()
        return saved
      }}
      findSimilar={async expense => (await supabase.rpc('similar_expense', { p_expense: { ...expense } })).data}
      deleteExpense={deleteExpense}
      returnsMoney={access.approvals.includes('finance')}
      payExpense={payExpense}
      settings={settings}
    />
  )
}
