import { useMemo } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Procedures } from '../../foundation/backend/schema'
import { readServerPages, type ServerPage, useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import {
  type InvoiceFilter,
  type InvoicePageRow,
  type InvoicePageSummary,
  pageFilterParams,
  SERVER_PAGE_SIZE,
} from '../../foundation/reference/invoicePaging'

const EXPORT_LIMIT = 200_000

type Question = Procedures['invoices_page']['Args']

async function readPage(
  question: Question,
  p_limit: number,
  p_offset: number,
): Promise<ServerPage<InvoicePageRow, InvoicePageSummary>> {
  const sorted = { ...question, p_sort: 'date', p_dir: 'desc' }
  const { data, error } = await supabase.rpc('invoices_page', { ...sorted, p_limit, p_offset })
  if (error) throw error
  if (!data) throw new Error('empty')
  return { ...data, count: data.summary.rowCount }
}

/** One page of the invoices that match a filter, and what all of them come to. Another `version` asks again. */
export function useInvoicePage(enabled: boolean, filter: InvoiceFilter, version: string) {
  const { party, status, method } = filter
  const { from, to } = filter.range
  const q = useTypedText(filter.q)
  const question = useMemo(
    () => pageFilterParams({ range: { from, to }, party, q, status, method }),
    [from, to, party, q, status, method],
  )
  return useServerPage(readPage, question, { size: SERVER_PAGE_SIZE, enabled, version })
}

/** Every invoice that matches a filter; fails when any page of them does. */
export const fetchAllInvoicePages = (filter: InvoiceFilter): Promise<InvoicePageRow[]> =>
  readServerPages(readPage, pageFilterParams(filter), { limit: EXPORT_LIMIT })
