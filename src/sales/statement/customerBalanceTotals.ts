import { roundMoney } from '../../foundation/text/numbers'
import type { CustomerBalance } from './jsonColumns'

type Sum = 'opening' | 'debit' | 'credit' | 'closing'

/** What accounts come to together, and what is owed by and to their customers. */
export function customerBalanceTotals(rows: readonly Pick<CustomerBalance, Sum | 'side'>[]) {
  const sum = (key: Sum, of = rows) => roundMoney(of.reduce((total, row) => total + row[key], 0))
  const debtors = rows.filter(({ side }) => side === 'debit')
  const creditors = rows.filter(({ side }) => side === 'credit')
  return {
    opening: sum('opening'),
    debit: sum('debit'),
    credit: sum('credit'),
    closing: sum('closing'),
    debtors: debtors.length,
    debtorsTotal: sum('closing', debtors),
    creditors: creditors.length,
    creditorsTotal: Math.abs(sum('closing', creditors)),
  }
}
