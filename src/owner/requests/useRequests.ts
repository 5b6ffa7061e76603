import type { SupabaseClient } from '@supabase/supabase-js'
import { useCallback, useState } from 'react'
import { answersInOrder } from '../../foundation/backend/answersInOrder'
import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'
import type { Tables } from '../../foundation/backend/schema'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'

const ASKED_EVERY_MS = 20_000
const FEW = 20

type RequestTable = 'unlock_requests' | 'service_requests' | 'stk_links'

interface Answer<Row> {
  rows: Row[]
  hasMore: boolean
  error: { code?: string } | null
}

/**
 * What companies ask of the operator: first all requests that wait for him, then the latest of the others, both the newest
 * first. Null until the first answer. `waiting` names the statuses of the first, and stays the same.
 */
export function useRequests<Name extends RequestTable>(table: Name, waiting: readonly string[]) {
  type Row = Tables[Name]
  const [answer, setAnswer] = useState<Answer<Row> | null>(null)
  const [wanted, setWanted] = useState(FEW)

  const [answers] = useState(answersInOrder)
  const reload = useCallback(async () => {
    const counts = answers.ask()
    const backend: SupabaseClient = supabase
    try {
      const [open, { data: settled }] = await Promise.all([
        readAllRows<Row>(() => backend.from(table).select().in('status', waiting)),
        backend
          .from(table)
          .select()
          .not('status', 'in', `(${waiting})`)
          .order('created_at', { ascending: false })
          .order('id')
          .limit(wanted + 1)
          .throwOnError(),
      ])
      if (!counts(false)) return
      setAnswer({ rows: [...open.rows, ...settled.slice(0, wanted)], hasMore: settled.length > wanted, error: null })
    } catch (error) {
      if (!counts(true)) return
      // What was read last still stands; the server refuses what it no longer fits.
      setAnswer(before => ({ rows: [], hasMore: false, ...before, error: error as Answer<Row>['error'] }))
    }
  }, [table, waiting, wanted, answers])
  useAskedAgain(reload, ASKED_EVERY_MS, true)

  return { answer, reload, showMore: () => setWanted(wanted + 5 * FEW) }
}
