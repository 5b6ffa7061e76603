import type { CustomerAccount } from '../payments'

/** A customer who owes money, in riyals. Who owes nothing has no row. */
export interface AgingRow extends CustomerAccount {
  totalInvoiced: number
  totalCollected: number
  totalOutstanding: number
  buckets: { b0_30: number; b31_60: number; b61_90: number; b90plus: number }
  /** What became due less what was collected, in each of the last six months. */
  trend: number[]
}

export interface CustomerDebts {
  rows: AgingRow[]
  /** What all customers paid in the last 30 days. */
  collected30: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    customer_debts: CustomerDebts
  }
}
