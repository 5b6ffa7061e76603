import { roundCents } from '../../foundation/text/numbers'
import type { MonthSums } from './jsonColumns'

export interface MonthFigures {
  /** Of payments, net of VAT. */
  revenue: number
  credits: number
  net: number
  expenses: number
  profit: number
}

const sumOf = (months: readonly MonthSums[], key: Exclude<keyof MonthSums, 'month'>) =>
  roundCents(months.reduce((sum, month) => sum + month[key], 0))

function figuresOf(months: readonly MonthSums[]): MonthFigures {
  const [revenue, credits, expenses] = [sumOf(months, 'revenue'), sumOf(months, 'credits'), sumOf(months, 'expenses')]
  const net = roundCents(revenue - credits)
  return { revenue, credits, net, expenses, profit: roundCents(net - expenses) }
}

/** Profit by month, and of all months: a payment counts when it comes in, a credit note once its invoice is paid. */
export function monthlyFigures(sums: readonly MonthSums[]) {
  const rows = sums
    .map(month => ({ month: month.month, ...figuresOf([month]) }))
    // A month with nothing but an unpaid invoice earned and spent nothing.
    .filter(({ revenue, credits, expenses }) => revenue || credits || expenses)
  return { rows, total: figuresOf(sums) }
}

export const quarterOf = (date: string): number => Math.ceil(Number(date.slice(5, 7)) / 3)

/** The first and last day of a quarter. */
export function quarterRange(year: number, quarter: number) {
  const [first, last] = [`${quarter * 3 - 2}`.padStart(2, '0'), `${quarter * 3}`.padStart(2, '0')]
  return { from: `${year}-${first}-01`, to: `${year}-${last}-${quarter === 1 || quarter === 4 ? 31 : 30}` }
}

/** What the VAT return of a quarter says: by the dates of documents and expenses, paid or not. */
export function quarterVat(sums: readonly MonthSums[], year: number, quarter: number) {
  const { from, to } = quarterRange(year, quarter)
  const months = sums.filter(({ month }) => from.slice(0, 7) <= month && month <= to.slice(0, 7))
  const [outNet, outVat] = [sumOf(months, 'out_net'), sumOf(months, 'out_vat')]
  const [crNet, crVat] = [sumOf(months, 'cr_net'), sumOf(months, 'cr_vat')]
  const inputVat = sumOf(months, 'input_vat')
  const netOutputVat = roundCents(outVat - crVat)
  return {
    year,
    quarter,
    from,
    to,
    outNet,
    outVat,
    crNet,
    crVat,
    netSales: roundCents(outNet - crNet),
    netOutputVat,
    inputBase: sumOf(months, 'input_base'),
    inputVat,
    /** Below 0: to get back. */
    payable: roundCents(netOutputVat - inputVat),
    invoiceCount: sumOf(months, 'invoices'),
    creditCount: sumOf(months, 'credit_notes'),
  }
}
