/*
 * Adds this area's JSON shapes to the foundation's JsonColumns interface, so that they are typed
 * by key. It declares types alone and does nothing at run time.
 */
import type { Figure } from '../foundation/backend/jsonColumns'
import type { Customer, Lead, Quotation } from '../foundation/backend/schema'

/** A contact about a deal. Older ones have no id. */
export interface DealInteraction {
  id?: string
  type: 'call' | 'email' | 'meeting'
  note: string
  /** The day on which it was logged. */
  date: string
}

declare module '../foundation/backend/jsonColumns' {
  // Merges with the interface declared there. A key already present must have the same type, or
  // compilation fails.
  interface JsonColumns {
    'sales_quotes.lines': { description: string; qty: Figure; price: Figure }[]
    'price_lists.items': { code: string; name: string; price: Figure }[]
    'crm_deals.interactions': DealInteraction[]
    credit_watch: { id: string; name: string; limit: number; outstanding: number }[]
    follow_up_phones: Record<string, string>
    customer_lifetime_figures: { ltv: number; lastPurchaseDate: string | null; outstandingCredit: number }
    quotes_page: { rows: Quotation[]; count: number }
    convert_lead: { lead: Lead; customer: Customer }
  }
}
