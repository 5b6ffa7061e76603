import type { PostgrestError, SupabaseClient } from '@supabase/supabase-js'
import { useCallback, useState } from 'react'
import { answersInOrder } from '../foundation/backend/answersInOrder'
import { supabase } from '../foundation/backend/client'
import { readAllRows } from '../foundation/backend/readAllRows'
import type { Tables } from '../foundation/backend/schema'
import type { RecordTable } from '../foundation/backend/tableSource'
import { useAskedAgain } from '../foundation/backend/useAskedAgain'

const backend: SupabaseClient = supabase
const A_DAY_MS = 24 * 60 * 60 * 1000

/**
 * A table of the operator's own, all its rows. `poll` reads it again that often; without it the caller does after its
 * writes. After a failure the rows stay as they were, and `error` says why; `loading` ends when they were read once.
 */
export function useOwnerTable<Name extends RecordTable>(table: Name, { poll = A_DAY_MS } = {}) {
  const [state, setState] = useState({
    rows: [] as Tables[Name][],
    loading: true,
    error: null as PostgrestError | null,
  })
  const [answers] = useState(answersInOrder)
  const reload = useCallback(async () => {
    const counts = answers.ask()
    try {
      const { rows } = await readAllRows<Tables[Name]>(() => backend.from(table).select(), {
        orderBy: [],
        most: Number.POSITIVE_INFINITY,
      })
      if (counts(false)) setState({ rows, loading: false, error: null })
    } catch (error) {
      if (counts(true)) setState(before => ({ ...before, error: error as PostgrestError }))
    }
  }, [table, answers])
  useAskedAgain(reload, poll, true)
  return { ...state, reload }
}
