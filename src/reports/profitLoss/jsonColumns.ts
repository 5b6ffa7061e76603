/** What the documents of some months add up to, in riyals. Months are "YYYY-MM". */
export interface MonthlySums {
  /** With VAT; a note counts in its own month. */
  documents: { month: string; sales: number; returns: number; purchases: number }[]
  expenses: ExpenseSum[]
  payroll: { month: string; total: number; headcount: number }[]
  hires: { month: string; hires: number }[]
}

/** The expenses of a month that share a category and its spelling. */
export interface ExpenseSum {
  month: string
  category: string | null
  /** Depreciation, which nobody pays. */
  non_cash: boolean
  amount: number
  /** The same without signs. */
  spent: number
  rows: number
  negative_rows: number
}

export interface ProfitAndLoss extends MonthlySums {
  cash: { month: string; cash_in: number; cash_out: number }[]
  /** What purchase orders come to that were sent and not yet received, whatever their dates. */
  openPoCommitments: number
  /** All months with any figures, the latest first, whichever were asked for. */
  monthsWithData: string[]
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    profit_and_loss: ProfitAndLoss
  }
}
