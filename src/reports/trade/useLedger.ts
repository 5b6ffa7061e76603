import { useMemo } from 'react'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { useReport } from '../useReport'
import { ledgerTotals } from './ledger'

/** The movements of cash and bank that belong to sales or purchases, over a period. */
export function useLedger(kind: 'sales' | 'purchases', period: DateRange, includeOther: boolean) {
  const cash = useReport('cash_report', period)
  const sums = cash.answer?.figures
  const totals = useMemo(() => sums && ledgerTotals(sums, kind, includeOther), [sums, kind, includeOther])
  return { cash, totals }
}

export type Ledger = ReturnType<typeof useLedger>
