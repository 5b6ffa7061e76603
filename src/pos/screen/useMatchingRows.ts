import type { SupabaseClient } from '@supabase/supabase-js'
import { useCallback, useMemo, useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'
import { withChangedRows } from '../../foundation/backend/rowChanges'
import type { Tables } from '../../foundation/backend/schema'
import { latestMoment, tableChanges } from '../../foundation/backend/tableChanges'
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
  /** Reads only what others changed or added. */
  renew: () => Promise<void>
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
  /** The moment of the database that the rows show at least, where it can tell. */
  const shownMoment = useRef({ question: '', moment: null as string | null })

  const refresh = useCallback(async () => {
    if (!question) return
    askedAt.current = { question, at: performance.now() }
    const already = written.current
    const moment = latestMoment()
    const show = (found: { rows?: Row[]; failed: boolean }) => {
      if (askedAt.current.question !== question) return
      setAnswer(shown => ({ ...(shown.question === question ? shown : { rows: null }), question, ...found }))
    }
    try {
      const { rows } = await readAllRows<Row>(() => backend.from(table).select().match(JSON.parse(question)))
      // What was saved meanwhile may be missing.
      if (written.current !== already) return await refresh()
      show({ rows, failed: false })
      shownMoment.current = { question, moment }
    } catch {
      show({ failed: true })
    }
  }, [table, question])

  const renew = useCallback(async () => {
    const { question: shown, moment: since } = shownMoment.current
    if (shown !== question || !since) return refresh()
    const wanted = Object.entries(JSON.parse(question))
    try {
      const changes = await tableChanges({ table, tenant, since })
      if (!changes?.rows) return await refresh()
      if (shownMoment.current.question !== question) return
      shownMoment.current.moment = changes.moment
      const changed = changes.rows as Row[]
      const ids = new Set(changed.map(({ id }) => id))
      const matching = changed.filter(row => wanted.every(([column, value]) => Reflect.get(row, column) === value))
      setAnswer(now => {
        const others = (now.rows ?? []).filter(({ id }) => !ids.has(id))
        return { ...now, rows: withChangedRows(others, matching, { orderBy: 'created_at', ascending: false }) }
      })
    } catch {
      // Without an answer the rows are as good as they were.
    }
  }, [table, tenant, question, refresh])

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
  return useMemo(() => ({ rows, failed, refresh, renew, take }), [rows, failed, refresh, renew, take])
}
