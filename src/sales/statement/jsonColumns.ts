import type { Customer } from '../../foundation/backend/schema'
import type { AccountLine, AccountStatement } from '../../foundation/paper/accountStatement'

export type StatementKind =
  | 'invoice'
  | 'paid_at_sale'
  | 'return'
  /** What was given back at once for a note to a cash sale. */
  | 'refund'
  | 'debit_note'
  /** From before the start. */
  | 'opened'
  | 'payment'
  | 'payment_reversal'

export type StatementLine = AccountLine<StatementKind>

/** A customer's account over a period. What is above 0 is owed by the customer. */
export type CustomerStatementFigures = AccountStatement<StatementKind, 'invoices' | 'payments' | 'returns'>

/** What the account of a customer comes to over a period. */
export interface CustomerBalance extends Pick<Customer, 'name'> {
  /** Null for somebody who is known by a name on documents alone. */
  id: string | null
  company_name: string
  code: string
  phone: string
  opening: number
  debit: number
  credit: number
  closing: number
  /** The lines of the period, and the day of the last one. */
  moves: number
  lastDate: string
  creditLimit: number | null
  side: 'debit' | 'credit' | 'zero'
  overLimit: boolean
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    customer_statement: CustomerStatementFigures
    customer_balances: CustomerBalance[]
  }
}
