import { fromHalalas, toHalalas } from '../../../foundation/tax/invoiceMaths'
import { num } from '../../../foundation/text/numbers'

const FIGURES = ['cnt', 'gross', 'disc', 'vat', 'total', 'cash', 'card', 'rcount', 'ramount', 'rcash'] as const

/**
 * What tills did on a day or in a month: sales, then what came back (`ramount`) and the cash given for it (`rcash`). What was
 * given back to cards is off `card`.
 */
export type RegisterReportRow = { day: string } & Record<(typeof FIGURES)[number], number>

export interface ReportedRow extends RegisterReportRow {
  net: number
  /** What should reach the bank. */
  expectedCash: number
}

export interface SoldItem {
  code: string
  name: string
  qty: number
  revenue: number
  returned: number
}

/** What `pos_report` answers. */
export interface PosReport {
  /** In their order. */
  days: RegisterReportRow[]
  registers: ({ register_id: string | null } & Pick<RegisterReportRow, 'total' | 'disc' | 'cash' | 'rcash'>)[]
  cashiers: ({ cashier_name: string } & Pick<RegisterReportRow, 'cnt' | 'total' | 'disc'>)[]
  /** What sold best first. Of a very long list only both ends are here. */
  products: SoldItem[]
}

export type Grouping = 'day' | 'month'

// Sums are made of whole halalas, so that no binary fraction shows.
const plus = (a: number, b: number): number => fromHalalas(toHalalas(a) + toHalalas(b))
const minus = (a: number, b: number): number => plus(a, -b)
const percent = (part: unknown, whole: number): number =>
  whole === 0 ? 0 : Math.floor((toHalalas(part) / whole) * 1000 + 0.5) / 10

export const withNetAndExpectedCash = <Row extends RegisterReportRow>(row: Row): Row & ReportedRow => ({
  ...row,
  net: minus(row.total, row.ramount),
  expectedCash: minus(row.cash, row.rcash),
})

const sumOf = (day: string, rows: RegisterReportRow[]): RegisterReportRow => {
  const sum = { day } as RegisterReportRow
  for (const figure of FIGURES) sum[figure] = rows.reduce((whole, row) => plus(whole, row[figure]), 0)
  return sum
}

/** The days as they are, or added up to months. */
export function registerReportByPeriod(rows: RegisterReportRow[] = [], grouping: Grouping = 'day'): ReportedRow[] {
  if (grouping === 'day') return rows.map(withNetAndExpectedCash)
  const months = [...new Set(rows.map(({ day }) => day.slice(0, 7)))].sort()
  return months.map(month =>
    withNetAndExpectedCash(
      sumOf(
        month,
        rows.filter(({ day }) => day.startsWith(month)),
      ),
    ),
  )
}

export function registerReportTotals(rows: RegisterReportRow[] = []) {
  const totals = withNetAndExpectedCash(sumOf('', rows))
  return { ...totals, discPct: percent(totals.disc, toHalalas(totals.gross)) }
}

/** Each row with its part of the whole column, in percent. */
export function withShares<Row extends object>(rows: Row[], key = 'total'): (Row & { share: number })[] {
  const whole = rows.reduce((sum, row) => sum + toHalalas(Reflect.get(row, key)), 0)
  return rows.map(row => ({ ...row, share: percent(Reflect.get(row, key), whole) }))
}

/** What sold most, and what sold least with the slowest first. */
export function bestWorstItems<Item extends Pick<SoldItem, 'qty' | 'revenue'>>(items: Item[], n = 5) {
  const sorted = items.toSorted((a, b) => num(b.qty) - num(a.qty) || num(b.revenue) - num(a.revenue))
  return { best: sorted.slice(0, n), worst: sorted.slice(-n).reverse() }
}
