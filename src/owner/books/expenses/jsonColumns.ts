/** This month's expenses, VAT included, and how much of it is input VAT. */
export interface ExpenseFigures {
  month: number
  vat: number
  /** Recurring expenses that aren't paused. */
  recurring: number
  /** Those with months that are still to be written down: how many, and what they come to. */
  due: { name: string; months: number; amount: number }[]
}

declare module '../../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    platform_expense_figures: ExpenseFigures
  }
}
