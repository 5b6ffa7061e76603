import { useMemo } from 'react'
import { pagesOf, readServerPages, useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import {
  type InvoiceFilter,
  type InvoicePageRow,
  pageFilterParams,
  SERVER_PAGE_SIZE,
} from '../../foundation/reference/invoicePaging'

const EXPORT_LIMIT = 200_000

const invoicePages = pagesOf('invoices_page')

/** One page of the invoices that match a filter, and what all of them come to. Another `version` asks again. */
export function useInvoicePage(enabled: boolean, filter: InvoiceFilter, version: string, charts?: boolean) {
  const { party, status, method } = filter
  const { from, to } = filter.range
  const q = useTypedText(filter.q)
  const question = useMemo(
    () => pageFilterParams({ range: { from, to }, party, q, status, method }),
    [from, to, party, q, status, method],
  )
  return useServerPage(invoicePages, question, { size: SERVER_PAGE_SIZE, enabled, version, charts })
}

/** Every invoice that matches a filter; fails when any page of them does. */
export const fetchAllInvoicePages = (filter: InvoiceFilter): Promise<InvoicePageRow[]> =>
  readServerPages(invoicePages, pageFilterParams(filter), { limit: EXPORT_LIMIT })
