import type { Customer, CustomerActivity, Quotation } from '../../foundation/backend/schema'
import type { ServerPage } from '../../foundation/backend/serverPages'

/** Something that happened with a customer: a contact, or an invoice with its number as text. */
export interface CustomerFeedEntry {
  id: string
  kind: NonNullable<CustomerActivity['type']> | 'invoice'
  date: string
  text: string
  /** Of an invoice, in its own currency. */
  amount: number | null
  currency: string | null
}

export interface CustomerSummary {
  customer: Pick<Customer, 'id' | 'name' | 'phone' | 'credit_limit'>
  /** Null when nothing is owed. */
  /** What he owes, as his limit counts it; below 0 he has paid ahead. */
  balance: number
  debt: Record<'invoiced' | 'collected' | 'outstanding' | 'b0_30' | 'b31_60' | 'b61_90' | 'b90plus', number> | null
  quotes: Pick<Quotation, 'id' | 'number' | 'status' | 'total'>[]
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    customer_360: ServerPage<CustomerFeedEntry, CustomerSummary>
  }
}
