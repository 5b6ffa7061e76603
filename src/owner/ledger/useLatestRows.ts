import type { SupabaseClient } from '@supabase/supabase-js'
import { useCallback, useState } from 'react'
import { answersInOrder } from '../../foundation/backend/answersInOrder'
import { supabase } from '../../foundation/backend/client'
import type { Tables } from '../../foundation/backend/schema'
import { useFresh } from '../../foundation/backend/useFresh'

const LISTED = 100

/** The latest payments or expenses; null until they were read. */
export function useLatestRows<Name extends 'platform_revenue' | 'platform_expenses'>(table: Name) {
  const [rows, setRows] = useState<Tables[Name][] | null>(null)
  const [failed, setFailed] = useState(false)
  const [answers] = useState(answersInOrder)
  const reload = useCallback(async () => {
    const counts = answers.ask()
    const backend: SupabaseClient = supabase
    const { data, error } = await backend
      .from(table)
      .select()
      .order('date', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id')
      .limit(LISTED)
    if (!counts(error !== null)) return
    if (data) setRows(data)
    setFailed(error !== null)
  }, [table, answers])
  useFresh(reload)
  return { rows, reload, onRetry: failed && !rows ? reload : undefined }
}
