import { roundCents } from '../../foundation/text/numbers'
import type { Classify } from './expenseClassifier'
import type { MonthlySums } from './jsonColumns'

/** The money that a business moves in a period, each flow above 0, and what is left of it. */
export interface CycleFigures {
  sales: number
  returns: number
  purchases: number
  liabilities: number
  /** Operating expenses and payroll. */
  opex: number
  opexExpenses: number
  payroll: number
  misc: number
  /** Already counted in the miscellaneous or the liabilities. */
  govFees: number
  net: number
  /** The most people that one payroll run paid. */
  headcount: number
  hires: number
  negativeRows: number
  unclassifiedRows: number
}

export const CYCLE_BUCKETS = ['sales', 'purchases', 'liabilities', 'opex', 'misc'] as const
export type CycleBucket = (typeof CYCLE_BUCKETS)[number]

export const CYCLE_COLORS: Record<CycleBucket, string> = {
  sales: '#4A2FE0',
  purchases: '#64748B',
  liabilities: '#D4A24C',
  opex: '#1D3F8F',
  misc: '#9DB2C9',
}

export const CYCLE_ICONS: Record<CycleBucket, string> = {
  sales: '🛍️',
  purchases: '🛒',
  liabilities: '🏦',
  opex: '👥',
  misc: '⚙️',
}

export const sumOf = <Row>(rows: readonly Row[], amountOf: (row: Row) => number): number =>
  roundCents(rows.reduce((sum, row) => sum + amountOf(row), 0))

/** `inPeriod` tells whether a month, "YYYY-MM", belongs to the period. */
export function cycleFigures(
  data: Partial<MonthlySums>,
  classify: Classify,
  inPeriod: (month: string) => boolean,
): CycleFigures {
  const within = <Row extends { month: string }>(rows: readonly Row[] = []) => rows.filter(row => inPeriod(row.month))
  const documents = within(data.documents)
  const runs = within(data.payroll)
  const spending = within(data.expenses)
    .filter(row => !row.non_cash)
    .map(row => ({ ...row, ...classify(row.category) }))
  const spentOn = (bucket: string) =>
    sumOf(
      spending.filter(row => row.bucket === bucket),
      row => row.spent,
    )

  const sales = sumOf(documents, row => row.sales)
  const returns = sumOf(documents, row => row.returns)
  const purchases = sumOf(documents, row => row.purchases)
  const payroll = sumOf(runs, run => run.total)
  const opexExpenses = spentOn('opex')
  const opex = roundCents(opexExpenses + payroll)
  const misc = spentOn('misc')
  const liabilities = spentOn('liabilities')
  return {
    sales,
    returns,
    purchases,
    liabilities,
    opex,
    opexExpenses,
    payroll,
    misc,
    govFees: sumOf(
      spending.filter(row => row.gov),
      row => row.spent,
    ),
    net: roundCents(sales - returns - purchases - opex - misc - liabilities),
    headcount: Math.max(0, ...runs.map(run => run.headcount)),
    hires: sumOf(within(data.hires), row => row.hires),
    negativeRows: sumOf(spending, row => row.negative_rows),
    unclassifiedRows: sumOf(
      spending.filter(row => row.unclassified),
      row => row.rows,
    ),
  }
}
