import { useMemo } from 'react'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { useReport } from '../useReport'
import { ledgerTotals } from './ledger'

/** How the money of sales or purchases moved over a period, with all other movements of the cash book if wanted. */
export function useLedger(kind: 'sales' | 'purchases', period: DateRange, includeOther: boolean) {
  const cash = useReport('cash_report', period)
  const sums = cash.answer?.figures
  const totals = useMemo(
    () => sums && ledgerTotals(sums, includeOther ? [kind, 'other'] : [kind]),
    [sums, kind, includeOther],
  )
  return { cash, totals, movements: `cash_of_${kind}${includeOther ? '_other' : ''}` as const }
}

export type Ledger = ReturnType<typeof useLedger>
