import { useDeferredValue, useMemo, useState } from 'react'
import type { ReportSpec } from '../../paper/reportSpec'
import { applyConditions, groupRows, type ReportOptions } from '../report/reportOptions'
import { columnTotals, hasTotal, type ReportColumn } from './columns'
import { type RowBehaviour, rowId } from './ReportTableRows'
import { type Sort, useSortState } from './sorting'

/** Rows that come one page at a time from the server. */
export interface ServerPage {
  total: number
  /** The page shown, from 0. */
  page: number
  setPage: (page: number) => void
  /** What all pages come to, by column key. */
  totals?: Record<string, unknown>
  /** The order of all pages, and the way to another. Without these a header sorts the page that is shown. */
  sort?: Sort
  onSort?: (sort: Sort) => void
}

export interface ReportRowsInput<Row extends object>
  extends Pick<ReportSpec, 'filters' | 'period'>,
    Pick<RowBehaviour<Row>, 'rowKey'> {
  /** Kept outside the screen or memoised: a new list sorts the rows again. */
  columns: ReportColumn<Row>[]
  rows: Row[]
  /**
   * These are only the first of the rows, and the others are on their way: until then nothing is sorted, added up or
   * written from them.
   */
  partial?: boolean
  pageSize?: number
  initialSort?: Sort
  serverPage?: ServerPage
  hideTotals?: boolean
  /** The rows that count in totals, by their place among those that are added up where it matters. */
  totalWhere?: (row: Row, at: number, rows: Row[]) => boolean
  /** The record that the list is opened for, by its `rowKey`. It is found among the first rows that are given. */
  focus?: string
}

export const NO_OPTIONS: ReportOptions = { hidden: [], group: '', conds: [] }

const NO_ROWS: never[] = []

// Groups are read in one go: they share a page as long as a browser draws it without a pause.
const GROUPED_PAGE = 5

/** The rows of a report table as its user sorted, narrowed, grouped and paged them. */
export function useReportRows<Row extends object>(input: ReportRowsInput<Row>) {
  const { columns, rows, partial, pageSize = 100, initialSort, serverPage, hideTotals, totalWhere } = input
  const { focus, rowKey = 'id' } = input
  const [options, setOptions] = useState(NO_OPTIONS)

  // Sorting first lets a condition narrow the sorted rows at every keystroke, as soon as there is time.
  const own = useSortState(partial ? NO_ROWS : rows, columns, serverPage?.sort ? undefined : initialSort)
  const { setSort } = own
  const sorted: Row[] = partial ? rows : own.rows
  const sort = partial ? undefined : (serverPage?.sort ?? own.sort)
  const turn = serverPage?.onSort
  const toggle = turn
    ? (key: string) => turn({ key, dir: sort?.key === key && sort.dir === 'asc' ? 'desc' : 'asc' })
    : own.toggle
  const conditions = useDeferredValue(options.conds)
  const matching = useMemo(() => applyConditions(sorted, columns, conditions), [sorted, columns, conditions])

  const [ownPage, setOwnPage] = useState(() => {
    const place = focus ? matching.findIndex((row, at) => rowId(row, rowKey, at) === focus) : 0
    return Math.floor(Math.max(0, place) / pageSize)
  })

  const visible = useMemo(() => columns.filter(({ key }) => !options.hidden.includes(key)), [columns, options.hidden])
  const withTotals = !hideTotals && !partial && visible.some(hasTotal)
  // Most totals are the same in any order, and aren't worked out again when somebody sorts.
  const ordered = matching.length < rows.length || visible.some(({ total }) => total === 'first' || total === 'last')
  const totalled = ordered ? matching : rows
  const ownTotals = useMemo(
    () => (withTotals ? columnTotals(visible, totalled, totalWhere) : undefined),
    [withTotals, visible, totalled, totalWhere],
  )

  const groupColumn = columns.find(({ key }) => key === options.group)
  const groups = useMemo(() => groupRows(matching, groupColumn), [matching, groupColumn])

  // Another order, another filter or another number of rows begins again at the first page.
  const listed = JSON.stringify([matching.length, sort, input.filters, input.period])
  const [lastListed, setLastListed] = useState(listed)
  if (listed !== lastListed) {
    setLastListed(listed)
    setOwnPage(0)
  }
  const size = groups ? GROUPED_PAGE * pageSize : pageSize
  const count = serverPage?.total ?? matching.length
  const pages = partial ? 1 : Math.max(1, Math.ceil(count / size))
  const page = Math.min(serverPage?.page ?? ownPage, pages - 1)

  return {
    options,
    setOptions,
    /** The conditions that the rows follow already. */
    conditions,
    sort,
    toggle,
    setSort,
    visible,
    matching,
    withTotals,
    totals: serverPage?.totals ?? ownTotals,
    groupColumn,
    groups,
    size,
    count,
    pages,
    page,
    setPage: serverPage?.setPage ?? setOwnPage,
    /** How many rows stand before the page shown. */
    before: page * size,
  }
}
