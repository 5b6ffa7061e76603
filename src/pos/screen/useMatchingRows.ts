import type { SupabaseClient } from '@supabase/supabase-js'
import { useCallback, useMemo, useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { readAllPages } from '../../foundation/backend/readAllPages'
import type { Tables } from '../../foundation/backend/schema'
import type { RecordTable } from '../../foundation/backend/tableSource'
import { readyTenant, tenantContext } from '../../foundation/backend/tenantContext'
import { useFresh } from '../../foundation/backend/useFresh'
import { useStore } from '../../foundation/store'

const backend: SupabaseClient = supabase

export interface MatchingRows<Row> {
  /** The newest first. Null until they were read. */
  rows: Row[] | null
  failed: boolean
  /** Reads them again. What was there before stays when that fails. */
  refresh: () => Promise<void>
  /** Shows a row that the server has just saved. */
  take: (saved: Row) => void
}

/** The few rows of a table that a screen needs, where all of them would be too many. Null asks for none. */
export function useMatchingRows<Name extends RecordTable>(
  table: Name,
  match: Partial<Tables[Name]> | null,
): MatchingRows<Tables[Name]> {
  type Row = Tables[Name]
  const tenant = useStore(tenantContext, () => readyTenant())
  const question = match && tenant ? JSON.stringify({ ...match, tenant_id: tenant }) : ''
  const [answer, setAnswer] = useState({ question: '', rows: null as Row[] | null, failed: false })
  const written = useRef(0)
  const askedAt = useRef({ question: '', at: 0 })

  const refresh = useCallback(async () => {
    if (!question) return
    askedAt.current = { question, at: performance.now() }
    const already = written.current
    const show = (found: { rows?: Row[]; failed: boolean }) => {
      if (askedAt.current.question !== question) return
      setAnswer(shown => ({ ...(shown.question === question ? shown : { rows: null }), question, ...found }))
    }
    try {
      const { rows } = await readAllPages<Row>(async (from, to) => {
        const matching = backend.from(table).select().match(JSON.parse(question))
        const newestFirst = matching.order('created_at', { ascending: false }).order('id')
        const { data } = await newestFirst.range(from, to).throwOnError()
        return data
      })
      // What was saved meanwhile may be missing.
      if (written.current === already) show({ rows, failed: false })
      else await refresh()
    } catch {
      show({ failed: true })
    }
  }, [table, question])

  useFresh(
    useCallback(
      olderThanMs => {
        const { question: asked, at } = askedAt.current
        if (asked !== question || performance.now() - at >= olderThanMs) refresh()
      },
      [question, refresh],
    ),
  )

  const take = useCallback((saved: Row) => {
    written.current++
    setAnswer(shown => ({ ...shown, rows: [saved, ...(shown.rows ?? []).filter(({ id }) => id !== saved.id)] }))
  }, [])

  const { rows, failed } = answer.question === question ? answer : { rows: null, failed: false }
  return useMemo(() => ({ rows, failed, refresh, take }), [rows, failed, refresh, take])
}
