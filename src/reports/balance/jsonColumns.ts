/** What the documents of a period come to before VAT, and what there is at its end, in riyals. */
export interface DerivedSums {
  netSalesRevenue: number
  /** With their freight. */
  purchasesSubtotal: number
  expensesTotal: number
  payrollTotal: number
  outputVat: number
  inputVat: number
  cashBalance: number
  bankBalance: number
  accountsReceivable: number
  /** As it is now. */
  inventoryValue: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    derived_balance: DerivedSums
  }
}
