import type { PublisherInfo } from '../../foundation/reference/publisherDefaults'

/** What a month came to; amounts of documents and expenses as the VAT return wants them. */
export interface MonthSums {
  month: string
  revenue: number
  expenses: number
  out_net: number
  out_vat: number
  cr_net: number
  cr_vat: number
  input_base: number
  input_vat: number
  invoices: number
  credit_notes: number
}

/** What all invoices came to; credit notes are taken off the first three sums. */
export interface InvoiceTotals {
  count: number
  issued: number
  net: number
  vat: number
  paid: number
  unpaid: number
  unpaidCount: number
  credited: number
}

/** The operator as a document names him, whatever he changes later. */
export type SellerSnapshot = Omit<PublisherInfo, 'entity_ar' | 'cr_issued' | 'vat_effective'>

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'platform_invoices.seller': SellerSnapshot
    platform_invoice_totals: InvoiceTotals
    platform_month_sums: MonthSums[]
  }
}
