import type { Quotation, SalesInvoice } from '../../foundation/backend/schema'
import type { RankedItem, SeriesPoint } from '../../foundation/charts/series'

export interface LatestInvoice extends Pick<SalesInvoice, 'id' | 'number' | 'date' | 'total'> {
  customer: string
}

/** What the company's sales come to. Amounts are in riyals, less what came back; a canceled invoice counts nowhere. */
export interface SalesSums {
  today: string
  /** How many invoices there are, of all years and of this month. */
  invoices: number
  monthInvoices: number
  /** What was sold in the last 24 months; a month without invoices is missing. */
  months: SeriesPoint[]
  /** The invoices of all years by their weekday, Sunday first. */
  weekdays: number[]
  year: {
    sales: number
    invoices: number
    customers: number
    /** The six customers that bought most, the largest first. Databases from before 1.1 don't say who is in the register. */
    ranked: (RankedItem & { registered?: boolean })[]
    /** How many invoices were paid in which way. */
    payMix: RankedItem[]
  }
  /** Customers who bought nothing for more than 90 days. */
  dormant: number
  latest: LatestInvoice[]
  customers: number
  /** How many quotations stand at each step that has any. */
  quotes: Partial<Record<Quotation['status'], number>>
  expiredQuotes: number
  openOrders: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    sales_figures: SalesSums
  }
}
