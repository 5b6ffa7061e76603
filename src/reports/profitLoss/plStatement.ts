import { roundCents } from '../../foundation/text/numbers'
import type { PeriodColumn } from './cycleColumns'
import { sumOf } from './cycleFigures'
import type { ProfitAndLoss } from './jsonColumns'

/** By documents, or by what moved in the cash book. */
export const PL_BASES = ['accrual', 'cash'] as const
export type PlBasis = (typeof PL_BASES)[number]

/** What the statement says of one period. */
export interface PlPeriodFigures {
  label: string
  revenue: number
  returns: number
  exp: number
  net: number
  cashIn: number
  cashOut: number
  liquidNet: number
}

export function plPeriodFigures(data: ProfitAndLoss, { label, match }: PeriodColumn): PlPeriodFigures {
  const within = <Row extends { month: string }>(rows: readonly Row[]) => rows.filter(row => match(row.month))
  const documents = within(data.documents)
  const movements = within(data.cash)
  const revenue = sumOf(documents, row => row.sales)
  const returns = sumOf(documents, row => row.returns)
  const exp = sumOf(within(data.expenses), row => row.amount)
  const cashIn = sumOf(movements, row => row.cash_in)
  const cashOut = sumOf(movements, row => row.cash_out)
  return {
    label,
    revenue,
    returns,
    exp,
    net: roundCents(revenue - returns - exp),
    cashIn,
    cashOut,
    liquidNet: roundCents(cashIn - cashOut),
  }
}

type RowKey = 'revenue' | 'returns' | 'expenses_row' | 'debit_total' | 'credit_total' | 'net_profit'

export interface StatementRow {
  /** Also the key of its name. */
  key: RowKey
  /** One for each period; what was deducted is below 0. */
  amounts: number[]
  total: number
}

/** The statement on the basis that the user chose, its net profit last. */
export function plStatement(periods: readonly PlPeriodFigures[], basis: PlBasis) {
  const row = (key: RowKey, amountOf: (period: PlPeriodFigures) => number): StatementRow => {
    const amounts = periods.map(amountOf)
    return { key, amounts, total: sumOf(amounts, amount => amount) }
  }
  const net = row('net_profit', period => (basis === 'cash' ? period.liquidNet : period.net))
  const parts =
    basis === 'cash'
      ? [row('debit_total', period => period.cashIn), row('credit_total', period => 0 - period.cashOut)]
      : [
          row('revenue', period => period.revenue),
          row('returns', period => 0 - period.returns),
          row('expenses_row', period => 0 - period.exp),
        ]
  const earned = basis === 'cash' ? parts[0].total : roundCents(parts[0].total + parts[1].total)
  return {
    parts,
    net,
    /** The part of what came in that is left, in percent; null when nothing came in. */
    margin: earned > 0 ? (net.total / earned) * 100 : null,
  }
}
