/** This month's expenses, VAT included, and how much of it is input VAT. */
export interface ExpenseFigures {
  month: number
  vat: number
  /** Recurring expenses that aren't paused, and months of them that are still to be written down. */
  recurring: number
  due: number
}

declare module '../../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    platform_expense_figures: ExpenseFigures
  }
}
