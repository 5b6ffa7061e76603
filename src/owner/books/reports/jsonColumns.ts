import type { PlatformExpense, PlatformInvoice } from '../../../foundation/backend/schema'

/** A document of a register; credit notes count below 0. */
export type RegisteredDocument = Pick<
  PlatformInvoice,
  | 'id'
  | 'number'
  | 'kind'
  | 'status'
  | 'issue_date'
  | 'customer_name'
  | 'customer_vat'
  | 'plan'
  | 'net'
  | 'vat'
  | 'total'
>

export interface SalesGroup {
  /** A month, a plan or a customer. */
  key: string
  invoices: number
  net: number
  vat: number
  total: number
}

export interface SalesSums {
  months: SalesGroup[]
  plans: SalesGroup[]
  customers: SalesGroup[]
  paid: number
  unpaid: number
}

/** Above 0: more is owed since. */
export interface CustomerMovement {
  date: string
  kind: PlatformInvoice['kind'] | 'payment' | 'refund'
  ref: string
  amount: number
}

export interface CustomerAccount {
  /** What was owed before the period. */
  opening: number
  movements: CustomerMovement[]
}

export interface DeferredInvoice {
  number: string
  customer: string | null
  period_end: string
  days_left: number
  net: number
  deferred: number
}

/** A movement of money, or what several of a kind come to; above 0 what came in. */
export interface CashSum {
  source: 'payment' | 'credit_note' | 'expense' | 'withdrawal' | 'contribution'
  /** What it was for. */
  account: 'revenue' | 'partner' | 'vat_out' | Exclude<PlatformExpense['category'], 'vat'>
  net: number
  vat: number
  total: number
}

export interface CashMovement extends CashSum {
  date: string
  ref: string
  description: string
}

export interface ListedExpense extends PlatformExpense {
  net: number
  /** VAT that was paid to the authority, whatever its category says. */
  pays_vat?: true
}

declare module '../../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    platform_register_page: {
      rows: RegisteredDocument[]
      count: number
      summary: Pick<RegisteredDocument, 'net' | 'vat' | 'total'>
    }
    platform_expenses_page: {
      rows: ListedExpense[]
      count: number
      summary: Record<'net' | 'vat_amount' | 'amount', number>
    }
    platform_sales_sums: SalesSums
    platform_customer_account: CustomerAccount
    platform_deferred_invoices: DeferredInvoice[]
    platform_journal: CashMovement[]
    platform_journal_sums: (CashSum & { count: number })[]
  }
}
