import type { SalesInvoice } from '../backend/schema'
import type { ServerSummary } from '../lists/listSummary'
import { recall } from '../remember'

export const SERVER_PAGE_SIZE = 50

/** From how many invoices on the list asks the server for pages; a device can have its own number. */
export function serverPageThreshold(): number {
  const stored = Number(recall('navo_server_page_at'))
  return stored > 0 ? stored : 1000
}

export interface InvoiceFilter {
  range: { from?: string | null; to?: string | null }
  party?: string | null
  q?: string | null
  status?: string | null
  method?: string | null
}

/** The arguments of `invoices_page` for the list's filter, and whatever else the caller asks for. */
export const pageFilterParams = <Extra extends object>(
  { range, party, q, status, method }: InvoiceFilter,
  extra?: Extra,
) => ({
  p_from: range.from || null,
  p_to: range.to || null,
  p_party: party || null,
  p_q: q || null,
  p_status: status || null,
  p_method: method || null,
  ...extra,
})

/** An invoice as the server lists it: with its status after its notes, and what it and they come to in riyals. */
export interface InvoicePageRow extends SalesInvoice {
  f_total: number
  f_vat: number
  note_count: number
  debit_total: number
  credit_total: number
}

/** What all invoices that match a filter come to. */
export interface InvoicePageSummary extends ServerSummary {
  rowCount: number
}

/** What `invoices_page` answers. */
export interface InvoicePage {
  rows: InvoicePageRow[]
  count: number
  summary: InvoicePageSummary
}
