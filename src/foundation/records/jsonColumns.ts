/** What a customer may owe and does owe. */
export interface CustomerCredit {
  /** Null: any amount. */
  limit: number | null
  outstanding: number
  /** What may still be invoiced beyond the limit, because an administrator accepted quotes over it. */
  granted: number
}

declare module '../backend/jsonColumns' {
  interface JsonColumns {
    customer_credit: CustomerCredit
  }
}
