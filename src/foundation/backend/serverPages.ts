import { useCallback, useEffect, useMemo, useReducer, useRef, useState } from 'react'
import { supabase } from './client'
import type { Procedures } from './schema'
import { useFresh } from './useFresh'

/** How many rows answer a question, and what all of them come to. */
interface Sums<Summary> {
  count: number
  summary: Summary
}

/** One page of them, with that. */
export interface ServerPage<Row, Summary> extends Sums<Summary> {
  rows: Row[]
}

type ReadPage<Question, Row, Summary> = (
  question: Question,
  limit: number,
  offset: number,
) => Promise<ServerPage<Row, Summary>>

/** The pages of a list that grows with the years: what all of them come to takes longer than a page, and is asked once. */
interface PagesOfYears<Question, Row, Summary> {
  readRows(question: Question, limit: number, offset: number): Promise<{ rows: Row[] }>
  readSums(question: Question, charts?: boolean): Promise<Sums<Summary>>
}

export type Pages<Question, Row, Summary> = ReadPage<Question, Row, Summary> | PagesOfYears<Question, Row, Summary>

type PageProcedure = Extract<keyof Procedures, `${string}_page`>
type Listed<Name extends PageProcedure> = Procedures[Name]['Returns']['rows'][number]
type SummaryOf<Name extends PageProcedure> = Procedures[Name]['Returns'] extends { summary: infer Summary }
  ? Summary
  : null

/** The pages of a procedure: what it is asked with for a question, and its rows as the list shows them. */
export function pagesOf<Name extends PageProcedure, Question = Procedures[Name]['Args'], Row = Listed<Name>>(
  procedure: Name,
  argsOf = (question: Question): Procedures[Name]['Args'] => question as never,
  shown = (row: Listed<Name>): Row => row as never,
): PagesOfYears<Question, Row, SummaryOf<Name>> {
  async function ask(args: object): Promise<{ rows: Listed<Name>[] } & Sums<SummaryOf<Name>>> {
    const { data, error } = await supabase.rpc(procedure, args as Procedures[Name]['Args'])
    if (error) throw error
    if (!data) throw new Error('empty')
    return data as never
  }
  return {
    async readRows(question, p_limit, p_offset) {
      const { rows } = await ask({ ...argsOf(question), p_limit, p_offset, p_sums: false })
      return { rows: rows.map(shown) }
    },
    readSums: (question, p_charts) => ask({ ...argsOf(question), p_sums: true, p_charts }),
  }
}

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

interface PageOptions {
  size: number
  enabled?: boolean
  /** Another one asks again. */
  version?: unknown
  /** Whether charts of all rows are open, where the server sums them up for that alone. */
  charts?: boolean
  /** Nothing may move while somebody reads it: the caller keeps its rows up to date where they stand. */
  still?: boolean
}

/** What came of a question, or of the one before it. */
interface Answer<Part> {
  part: Part | null
  question: unknown
  error: unknown
}

const NOTHING: Answer<never> = { part: null, question: null, error: null }
const NO_ROWS: never[] = []

/**
 * A list that only the server holds whole, one page at a time. Another question, which the caller memoises, begins at
 * its first page. What others change is shown when the screen opens, or the page comes back to the front after a while.
 * The count and the summary are null until the first answer; of a list of years they follow its rows.
 */
export function useServerPage<Question, Row, Summary>(
  pages: Pages<Question, Row, Summary>,
  question: Question,
  { size, enabled = true, version, charts, still = false }: PageOptions,
) {
  const [listed, setListed] = useState<Answer<{ rows: Row[] }>>(NOTHING)
  const [summed, setSummed] = useState<Answer<Sums<Summary>>>(NOTHING)
  const [loading, setLoading] = useState(false)
  const [turned, setTurned] = useState({ question, page: 0 })
  const [renewals, renew] = useReducer((count: number) => count + 1, 0)
  const askedAt = useRef(Number.NEGATIVE_INFINITY)

  // What all rows come to never stands beside those of another question.
  const sums = summed.question === listed.question ? summed.part : null
  // The last page disappears with its last row.
  const last = Math.ceil((summed.part?.count ?? Number.POSITIVE_INFINITY) / size) - 1
  const page = turned.question === question ? Math.max(0, Math.min(turned.page, last)) : 0

  const asked = useMemo(() => ({ question, version, renewals }), [question, version, renewals])
  const request = useMemo(() => ({ ...asked, page }), [asked, page])
  const answered = useRef<typeof request>(undefined)
  useEffect(() => {
    if (!enabled) return
    let latest = true
    askedAt.current = performance.now()
    setLoading(true)
    const { question, page } = request
    const reading =
      typeof pages === 'function'
        ? pages(question, size, page * size).then(part => {
            if (latest) setSummed({ part, question, error: null })
            return part
          })
        : pages.readRows(question, size, page * size)
    reading.then(
      part => {
        if (!latest) return
        answered.current = request
        setListed({ part, question, error: null })
        setLoading(false)
      },
      error => {
        if (!latest) return
        // What stood there before is better than nothing, as long as it answers the same question.
        const stands = answered.current?.question === question && answered.current.page === page
        setListed(shown => (stands ? { ...shown, error } : { part: null, question, error }))
        setLoading(false)
      },
    )
    return () => {
      latest = false
    }
  }, [enabled, request, pages, size])

  useEffect(() => {
    if (!enabled || typeof pages === 'function') return
    let latest = true
    const { question } = asked
    pages.readSums(question, charts).then(
      part => latest && setSummed({ part, question, error: null }),
      error => latest && setSummed(known => ({ ...(known.question === question ? known : NOTHING), question, error })),
    )
    return () => {
      latest = false
    }
  }, [enabled, asked, charts, pages])

  useFresh(
    useCallback(
      olderThanMs => {
        if (!still && performance.now() - askedAt.current >= olderThanMs) renew()
      },
      [still],
    ),
  )
  return {
    rows: listed.part?.rows ?? (NO_ROWS as Row[]),
    count: sums?.count ?? null,
    summary: sums?.summary ?? null,
    error: listed.error ?? (summed.question === listed.question ? summed.error : null),
    loading,
    page,
    setPage: (page: number) => setTurned({ question, page }),
    retry: renew,
  }
}

/** Every row that answers a question; fails when any page of them does. */
export async function readServerPages<Question, Row extends { id: string | number }>(
  pages: Pages<Question, Row, unknown>,
  question: Question,
  { size = 1000, limit = Number.POSITIVE_INFINITY } = {},
): Promise<Row[]> {
  const read = typeof pages === 'function' ? pages : pages.readRows
  // A row that is written meanwhile moves the others on, and one comes twice.
  const all = new Map<string | number, Row>()
  for (let offset = 0; offset < limit; offset += size) {
    const { rows } = await read(question, size, offset)
    for (const row of rows) all.set(row.id, row)
    if (rows.length < size) break
  }
  return [...all.values()]
}
