import type { AccountKind } from '../../foundation/reference/chartOfAccounts'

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
  /** What employees still owe of their advances. */
  staffAdvances: number
}

/** What an account of the journal brought in during a period, below 0 what it cost, and its balance at the end. */
export interface AccountStatement {
  account: string
  kind: AccountKind | 'other'
  earned: number
  /** Debits above 0. */
  balance: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    derived_balance: DerivedSums
    journal_statements: AccountStatement[]
  }
}
