import { useCallback, useEffect, useMemo, useReducer, useRef, useState } from 'react'
import { useFresh } from './useFresh'

/** One page of the rows that answer a question, how many there are, and what all of them come to. */
export interface ServerPage<Row, Summary> {
  rows: Row[]
  count: number
  summary: Summary
}

type ReadPage<Question, Row, Summary> = (
  question: Question,
  limit: number,
  offset: number,
) => Promise<ServerPage<Row, Summary>>

const SEARCH_PAUSE_MS = 300

/** The text once nothing more was typed for a moment. */
export function useTypedText(text: string | null | undefined) {
  const [typed, setTyped] = useState(text)
  useEffect(() => {
    const pause = setTimeout(() => setTyped(text), SEARCH_PAUSE_MS)
    return () => clearTimeout(pause)
  }, [text])
  return typed
}

interface PageState<Row, Summary> {
  rows: Row[]
  /** Null until the first answer, as the summary. */
  count: number | null
  summary: Summary | null
  error: unknown
  loading: boolean
}

const NOTHING: PageState<never, never> = { rows: [], count: null, summary: null, error: null, loading: false }

interface PageOptions {
  size: number
  enabled?: boolean
  /** Another one asks again. */
  version?: unknown
}

/**
 * A list that only the server holds whole, one page at a time. Another question, which the caller memoises, begins at
 * its first page. What others change is shown when the screen opens, or the page comes back to the front after a while.
 */
export function useServerPage<Question, Row, Summary>(
  read: ReadPage<Question, Row, Summary>,
  question: Question,
  { size, enabled = true, version }: PageOptions,
) {
  const [answer, setAnswer] = useState<PageState<Row, Summary>>(NOTHING)
  const [turned, setTurned] = useState({ question, page: 0 })
  const [renewals, renew] = useReducer((count: number) => count + 1, 0)
  const askedAt = useRef(Number.NEGATIVE_INFINITY)

  // The last page disappears with its last row.
  const pages = Math.ceil((answer.count ?? Number.POSITIVE_INFINITY) / size)
  const page = turned.question === question ? Math.max(0, Math.min(turned.page, pages - 1)) : 0

  const request = useMemo(() => ({ question, page, version, renewals }), [question, page, version, renewals])
  const answered = useRef<typeof request>(undefined)
  useEffect(() => {
    if (!enabled) return
    let latest = true
    askedAt.current = performance.now()
    setAnswer(shown => ({ ...shown, loading: true }))
    read(request.question, size, request.page * size).then(
      page => {
        if (!latest) return
        answered.current = request
        setAnswer({ ...page, error: null, loading: false })
      },
      error => {
        if (!latest) return
        // What stood there before is better than nothing, as long as it answers the same question.
        const { question, page } = answered.current ?? {}
        const stands = question === request.question && page === request.page
        setAnswer(shown => ({ ...(stands ? shown : NOTHING), error, loading: false }))
      },
    )
    return () => {
      latest = false
    }
  }, [enabled, request, read, size])

  useFresh(
    useCallback(olderThanMs => {
      if (performance.now() - askedAt.current >= olderThanMs) renew()
    }, []),
  )
  return { ...answer, page, setPage: (page: number) => setTurned({ question, page }), retry: renew }
}

/** Every row that answers a question; fails when any page of them does. */
export async function readServerPages<Question, Row extends { id: string | number }>(
  read: ReadPage<Question, Row, unknown>,
  question: Question,
  { size = 1000, limit = Number.POSITIVE_INFINITY } = {},
): Promise<Row[]> {
  // A row that is written meanwhile moves the others on, and one comes twice.
  const all = new Map<string | number, Row>()
  for (let offset = 0; offset < limit; offset += size) {
    const { rows } = await read(question, size, offset)
    for (const row of rows) all.set(row.id, row)
    if (rows.length < size) break
  }
  return [...all.values()]
}
