import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { readServerPages, type ServerPage, useServerPage } from '../../foundation/backend/serverPages'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { A_WHILE_MS, useFresh } from '../../foundation/backend/useFresh'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Sort, sortRows } from '../../foundation/lists/table/sorting'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { MatchPanel, matchColumns } from './MatchPanel'
import { type MatchResult, matchPurchaseOrder } from './purchaseMatch'

const PAGE_SIZE = 50

/** The latest orders first. */
async function readLatest(_: object, p_limit: number, p_offset: number): Promise<ServerPage<MatchResult, null>> {
  const { data, error } = await supabase.rpc('billed_orders', { p_limit, p_offset })
  if (error) throw error
  return { count: data.count, rows: data.rows.map(order => matchPurchaseOrder(order)), summary: null }
}

interface Question {
  column?: ReportColumn<MatchResult>
  sort?: Sort
}

/**
 * What doesn't agree is known once an order was matched, so that another order of the list takes all of them. They are held
 * while somebody sorts them and turns their pages. Whoever begins again at the first page after a while gets them anew:
 * others go on billing.
 */
function allMatches() {
  let held: Promise<MatchResult[]> | undefined
  let answeredAt = 0

  function forget(olderThanMs: number) {
    if (performance.now() - answeredAt >= olderThanMs) held = undefined
  }

  async function sorted({ column, sort }: Question) {
    if (!held) {
      held = readServerPages(readLatest, {})
      answeredAt = Number.POSITIVE_INFINITY
      held.then(
        () => (answeredAt = performance.now()),
        () => (held = undefined),
      )
    }
    return sortRows(await held, column, sort?.dir)
  }

  async function readPage(question: Question, limit: number, offset: number): Promise<ServerPage<MatchResult, null>> {
    if (!question.sort) return readLatest(question, limit, offset)
    if (offset === 0) forget(A_WHILE_MS)
    const rows = await sorted(question)
    return { count: rows.length, rows: rows.slice(offset, offset + limit), summary: null }
  }

  return { forget, sorted, readPage }
}

export function MatchMount() {
  const { lang } = useLanguage()
  const linkReady = useStore(tenantContext, ({ pol }) => pol !== false)
  const [sort, onSort] = useState<Sort>()
  const [all] = useState(allMatches)
  const question = useMemo(
    () => ({ sort, column: matchColumns(lang).find(({ key }) => key === sort?.key) }),
    [sort, lang],
  )
  // Before the page is asked for again.
  useFresh(all.forget)
  const matches = useServerPage(all.readPage, question, { size: PAGE_SIZE })
  return (
    <MatchPanel
      matches={matches}
      sort={sort}
      onSort={onSort}
      linkReady={linkReady}
      pageSize={PAGE_SIZE}
      readAll={() => all.sorted(question)}
    />
  )
}
