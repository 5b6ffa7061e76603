import { useEffect, useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Procedures } from '../../foundation/backend/schema'
import {
  type InvoiceFilter,
  type InvoicePageRow,
  type InvoicePageSummary,
  pageFilterParams,
  SERVER_PAGE_SIZE,
} from '../../foundation/reference/invoicePaging'

interface InvoicePageState {
  rows: InvoicePageRow[]
  summary: InvoicePageSummary | null
  error: unknown
  loading: boolean
}

const NOTHING: InvoicePageState = { rows: [], summary: null, error: null, loading: false }
const SEARCH_PAUSE_MS = 300
const EXPORT_PAGE_SIZE = 1000
const EXPORT_LIMIT = 200_000

type Question = Procedures['invoices_page']['Args']

async function ask(question: Question, p_limit: number, p_offset: number) {
  const sorted = { ...question, p_sort: 'date', p_dir: 'desc' }
  const { data, error } = await supabase.rpc('invoices_page', { ...sorted, p_limit, p_offset })
  if (error) throw error
  if (!data) throw new Error('empty')
  return data
}

/** The text once nothing more was typed for a moment. */
function useTypedText(text: string | null | undefined) {
  const [typed, setTyped] = useState(text)
  useEffect(() => {
    const pause = setTimeout(() => setTyped(text), SEARCH_PAUSE_MS)
    return () => clearTimeout(pause)
  }, [text])
  return typed
}

/**
 * One page of the invoices that match a filter, and what all of them come to, worked out by the server. Another filter
 * begins at its first page; another `version` asks again.
 */
export function useInvoicePage(enabled: boolean, filter: InvoiceFilter, version: string) {
  const { party, status, method } = filter
  const { from, to } = filter.range
  const q = useTypedText(filter.q)
  const question = useMemo(
    () => pageFilterParams({ range: { from, to }, party, q, status, method }),
    [from, to, party, q, status, method],
  )
  const [answer, setAnswer] = useState(NOTHING)
  const [turned, setTurned] = useState({ question, page: 0 })

  // The last page disappears when its invoices no longer match.
  const pages = Math.ceil((answer.summary?.rowCount ?? Number.POSITIVE_INFINITY) / SERVER_PAGE_SIZE)
  const page = turned.question === question ? Math.max(0, Math.min(turned.page, pages - 1)) : 0

  const request = useMemo(() => ({ question, page, version }), [question, page, version])
  useEffect(() => {
    if (!enabled) return
    let latest = true
    setAnswer(shown => ({ ...shown, loading: true }))
    ask(request.question, SERVER_PAGE_SIZE, request.page * SERVER_PAGE_SIZE).then(
      ({ rows, summary }) =>
        latest && setAnswer({ rows: rows ?? [], summary: summary ?? null, error: null, loading: false }),
      error => latest && setAnswer({ ...NOTHING, error }),
    )
    return () => {
      latest = false
    }
  }, [enabled, request])

  return { ...answer, page, setPage: (page: number) => setTurned({ question, page }) }
}

/** Every invoice that matches a filter; fails when any page of them does. */
export async function fetchAllInvoicePages(filter: InvoiceFilter): Promise<InvoicePageRow[]> {
  const question = pageFilterParams(filter)
  // An invoice that is written meanwhile moves the others on, and one comes twice.
  const all = new Map<string, InvoicePageRow>()
  for (let offset = 0; offset < EXPORT_LIMIT; offset += EXPORT_PAGE_SIZE) {
    const { rows } = await ask(question, EXPORT_PAGE_SIZE, offset)
    for (const row of rows) all.set(row.id, row)
    if (rows.length < EXPORT_PAGE_SIZE) break
  }
  return [...all.values()]
}
