import type { ReportSection } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import { roundCents } from '../../foundation/text/numbers'
import type { CashSum } from '../jsonColumns'
import { tradeReportText } from './texts'

/** How some movements of cash and bank went over a period, in riyals. */
export interface LedgerTotals {
  /** Which ones, as a text. */
  movements: `cash_of_${'sales' | 'purchases'}${'' | '_other'}`
  opening: number
  debit: number
  credit: number
  closing: number
  net: number
}

/** How the money of sales or purchases moved, with all other movements of the cash book if wanted. */
export function ledgerTotals(sums: readonly CashSum[], of: 'sales' | 'purchases', includeOther: boolean): LedgerTotals {
  const counted = sums.filter(({ kind }) => kind === of || (includeOther && kind === 'other'))
  const sumOf = (field: 'opening' | 'debit' | 'credit') =>
    roundCents(counted.reduce((sum, movements) => sum + movements[field], 0))
  const [opening, debit, credit] = [sumOf('opening'), sumOf('debit'), sumOf('credit')]
  return {
    movements: `cash_of_${of}${includeOther ? '_other' : ''}`,
    ...{ opening, debit, credit, closing: roundCents(opening + debit - credit), net: roundCents(debit - credit) },
  }
}

interface BalanceLine {
  k: string
  v: number
  strong?: boolean
}

/** The sums of the cash book as the last section of a report. */
export function balanceSummarySection(
  ledger: LedgerTotals | undefined,
  lang: Lang,
): ReportSection<BalanceLine> | undefined {
  if (!ledger) return undefined
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  return {
    title: text('balance_summary'),
    columns: [
      { key: 'k', label: text(ledger.movements) },
      { key: 'v', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money' },
    ],
    totals: false,
    rows: [
      { k: text('previous'), v: ledger.opening },
      { k: text('debits'), v: ledger.debit },
      { k: text('credits'), v: 0 - ledger.credit },
      { k: text('movement'), v: ledger.net },
      { k: text('closing'), v: ledger.closing, strong: true },
    ],
  }
}
