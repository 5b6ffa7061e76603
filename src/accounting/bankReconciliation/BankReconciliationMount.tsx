import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/toasts'
import { useStore } from '../../foundation/store'
import { fillCounts } from '../../foundation/text/fillCounts'
import { storedLang } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { addManualTx } from '../cashBook/cashBook'
import { expensePostings } from '../expenses/expensePostings'
import { BankReconciliation } from './BankReconciliation'
import type { MovementCorrection } from './MatchApprovalRow'
import { type BankStatementLine, movementsFor } from './matchStatement'
import { statementLineIds } from './statementLineId'
import { reconciliationText } from './texts'

const { addExpenseWithCashbox } = expensePostings({
  expensesTable: sharedTables.expenses.actions,
  cashboxTable: sharedTables.cashbox.actions,
})

export function BankReconciliationMount() {
  const company = useStore(tenantContext, ({ id }) => id ?? '')
  const [lines, setLines] = useState<BankStatementLine[] | null>(null)
  const [question, asked] = useMemo(() => {
    const { p_amounts, ...period } = movementsFor(lines ?? [])
    return [
      { p_amounts, ...period },
      { p_lines: statementLineIds(company, lines ?? []), ...period },
    ]
  }, [company, lines])
  const movements = useFigures('bank_movements', question)
  const leads = useFigures('statement_leads', asked)
  const retry = () => Promise.all([movements.retry(), leads.retry()])

  async function reconcile(
    ids: string[],
    p_lines: string[],
    correction?: MovementCorrection,
  ): Promise<string[] | null> {
    const { data, error } = await supabase.rpc('reconcile_movements', {
      ...{ p_ids: ids, p_lines },
      p_date: correction?.date ?? null,
      p_ref: correction?.ref ?? null,
    })
    const lang = storedLang()
    if (error) {
      tellFailure(error)
      return null
    }
    const tell = (key: 'approved' | 'taken', n: number) =>
      fillCounts(reconciliationText(lang, key), { n: formatInt(n) })
    if (data.length > 0) showToast(tell('approved', data.length), 'success')
    if (data.length < ids.length) {
      showToast(tell('taken', ids.length - data.length))
      await retry()
    }
    return data
  }
  /** Somebody else may have booked the same line. */
  const booked = async <Saved,>(saving: Promise<Saved>) => {
    const saved = await saving
    if (!saved) retry()
    return saved
  }

  return (
    <BankReconciliation
      company={company}
      lines={lines}
      onLines={read => {
        setLines(read)
        // Of the same file again the answer is known, and may be from before it was reconciled.
        if (lines) retry()
      }}
      movements={movements.figures}
      leads={leads.figures}
      onRetry={movements.failed || leads.failed ? retry : undefined}
      reconcile={reconcile}
      addManualTx={movement => booked(addManualTx(movement))}
      addExpense={expense => booked(addExpenseWithCashbox(expense))}
    />
  )
}
