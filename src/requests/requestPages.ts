import { useMemo, useState } from 'react'
import { supabase } from '../foundation/backend/client'
import type { Procedures } from '../foundation/backend/schema'
import { pagesOf, readServerPages, type ServerPage, useServerPage } from '../foundation/backend/serverPages'
import type { Sort } from '../foundation/lists/table/sorting'
import { useStore } from '../foundation/store'
import type { FoundRequest } from './answers'
import { requestsVersion } from './requestActions'

export const PAGE_SIZE = 50

/** Which requests are sought: those of a list, and there of a state, of a type or of a search. */
export type RequestsQuestion = Omit<Procedures['requests_page']['Args'], 'p_limit' | 'p_offset' | 'p_sums'>

const requestPages = pagesOf('requests_page')

/** What is shown was changed here meanwhile. */
const useVersion = () => useStore(requestsVersion, ({ writes }) => writes)

/** The requests that are sought, one page at a time. */
export function useRequestPage(question: RequestsQuestion) {
  const [sort, onSort] = useState<Sort>()
  const sent = JSON.stringify({ ...question, p_sort: sort?.key, p_dir: sort?.dir })
  const same = useMemo((): RequestsQuestion => JSON.parse(sent), [sent])
  return { ...useServerPage(requestPages, same, { size: PAGE_SIZE, version: useVersion() }), sort, onSort }
}

async function readDetails(p_id: string): Promise<ServerPage<FoundRequest, null>> {
  const { data, error } = await supabase.rpc('request_detail', { p_id })
  if (error) throw error
  const rows = data ? [data] : []
  return { rows, count: rows.length, summary: null }
}

/** One request whole: undefined until the first answer, null where it isn't there or isn't to be seen. */
export function useRequestDetails(id: string) {
  const { rows, count, error, retry } = useServerPage(readDetails, id, { size: 1, version: useVersion() })
  return { details: count === null ? undefined : (rows.at(0) ?? null), failed: Boolean(error), retry }
}

/** Which requests the oversight looks at. */
export interface OversightQuestion {
  p_from: string | null
  p_to: string | null
  p_type: string | null
  p_dept: string | null
}

/** The requests behind each figure of the oversight. */
export type OversightSet = 'all' | 'open' | 'overdue' | 'late_done' | 'waiting' | 'no_reason' | 'closed' | 'answered'

const oversightPages = pagesOf('requests_oversight_page')

export function useOversightPage(question: OversightQuestion, set: OversightSet) {
  const same = useMemo(() => ({ ...question, p_set: set }), [question, set])
  return useServerPage(oversightPages, same, { size: PAGE_SIZE, version: useVersion() })
}

export const readOversightRows = (question: OversightQuestion, p_set: OversightSet, limit?: number) =>
  readServerPages(oversightPages, { ...question, p_set }, { limit })
