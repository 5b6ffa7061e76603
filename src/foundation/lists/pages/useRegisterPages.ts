import { useMemo, useState } from 'react'
import { thenShow } from '../../backend/lostAnswers'
import { type Pages, readServerPages, useServerPage, useTypedText } from '../../backend/serverPages'
import type { Found } from '../../forms/FindInput'
import { typingPause } from '../../forms/typingPause'
import type { Sort } from '../table/sorting'

/** What is looked for, and in which order, as the procedures of such lists take it. */
export interface ListQuestion {
  p_q: string | null
  p_sort: string | null
  p_dir: string
}

const PAGE_SIZE = 20
const SUGGESTED = 8

/** The rows of a register that grows without end, as a `CrudListScreen` takes them. */
export function useRegisterPages<Row extends { id: string }, Summary>(pages: Pages<ListQuestion, Row, Summary>) {
  const [sought, onSought] = useState({ query: '', status: 'all' })
  const [sort, onSort] = useState<Sort>()
  const q = useTypedText(sought.query.trim()) ?? ''
  const question = useMemo(() => ({ p_q: q || null, p_sort: sort?.key ?? null, p_dir: sort?.dir ?? 'asc' }), [q, sort])
  const list = useServerPage(pages, question, { size: PAGE_SIZE })
  return {
    summary: list.summary,
    register: {
      rows: list.rows,
      loading: list.count === null && !list.error,
      onRetry: list.error ? list.retry : undefined,
      server: {
        size: PAGE_SIZE,
        total: list.count ?? 0,
        page: list.page,
        setPage: list.setPage,
        sought,
        onSought,
        sort,
        onSort,
        readAll: () => readServerPages(pages, question),
      },
    },
    take: <Done>(step: Promise<Done>): Promise<Done> => thenShow(step, list.retry),
  }
}

/**
 * Finds records of such a register for a form; as long as nothing is typed, those that come first in this order. `known`
 * keeps what was found.
 */
export const findIn =
  <Row extends { id: string }>(
    pages: { readRows: (question: ListQuestion, limit: number, offset: number) => Promise<{ rows: Row[] }> },
    nameOf: (row: Row) => string,
    first: Sort,
    known?: Map<string, Row>,
  ) =>
  async (text: string, signal: AbortSignal): Promise<Found[]> => {
    if (!(await typingPause(text, signal))) return []
    const p_q = text.trim() || null
    const { rows } = await pages.readRows({ p_q, p_sort: p_q ? null : first.key, p_dir: first.dir }, SUGGESTED, 0)
    for (const row of rows) known?.set(row.id, row)
    return rows.map(row => ({ value: row.id, label: nameOf(row) }))
  }
