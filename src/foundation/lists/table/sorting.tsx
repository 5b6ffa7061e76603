import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react'
import { useMemo, useState } from 'react'
import { tableCls } from '../../kit/theme'
import { num, textOf } from '../../text/numbers'
import { textOrder } from '../../text/order'
import { sortKeys } from '../../text/sortKeys'
import { type AnyColumn, cellValue, isMissing, isNumericType } from './columns'

export type SortDirection = 'asc' | 'desc'

export interface Sort {
  key: string
  dir: SortDirection
}

/** The rows in the order of a column; those without a value stay last in both directions. */
export function sortRows<Row extends object>(
  rows: Row[],
  column: AnyColumn<Row> | undefined,
  direction: SortDirection = 'asc',
): Row[] {
  if (!column) return rows
  const sign = direction === 'desc' ? -1 : 1
  const filled: Row[] = []
  const values: unknown[] = []
  const empty: Row[] = []
  for (const row of rows) {
    const value = cellValue(column, row)
    if (isMissing(value)) {
      empty.push(row)
      continue
    }
    filled.push(row)
    values.push(value)
  }

  const isNumber = isNumericType(column.type)
  const texts = isNumber ? [] : values.map(textOf)
  const keys = isNumber ? values.map(num) : sortKeys(texts)
  const compare = keys
    ? (a: number, b: number) => (keys[a] < keys[b] ? -sign : keys[a] > keys[b] ? sign : 0)
    : (a: number, b: number) => sign * textOrder.compare(texts[a], texts[b])
  const order = filled.map((_, at) => at).sort(compare)
  return [...order.map(at => filled[at]), ...empty]
}

/**
 * Sorts like `sortRows` and remembers the last order. A list that was only narrowed since, as at every
 * keystroke of a search, keeps it.
 */
export function createSorter<Row extends object>(): typeof sortRows<Row> {
  let last: { rows: Row[]; column: AnyColumn<Row>; direction: SortDirection; sorted: Row[] } | undefined

  const isPartOf = (rows: Row[], whole: Row[]) => {
    let found = 0
    for (const row of whole) if (row === rows[found]) found++
    return found === rows.length
  }

  return (rows, column, direction = 'asc') => {
    if (!column) return rows
    if (last?.column === column && last.direction === direction && isPartOf(rows, last.rows)) {
      const kept = new Set(rows)
      return last.sorted.filter(row => kept.has(row))
    }
    last = { rows, column, direction, sorted: sortRows(rows, column, direction) }
    return last.sorted
  }
}

/** Rows that the user sorts by their headers: ascending, then descending, then as they were given. */
export function useSortState<Row extends object>(rows: Row[], columns: AnyColumn<Row>[], initial?: Sort) {
  const [sort, setSort] = useState(initial)
  const [sorter] = useState(() => createSorter<Row>())

  const sorted = useMemo(
    () =>
      sorter(
        rows,
        columns.find(({ key }) => key === sort?.key),
        sort?.dir,
      ),
    [sorter, rows, columns, sort],
  )

  const toggle = (key: string) =>
    setSort(current => {
      if (current?.key !== key) return { key, dir: 'asc' }
      return current.dir === 'asc' ? { key, dir: 'desc' } : undefined
    })

  return { rows: sorted, sort, toggle, setSort }
}

interface SortHeaderProps {
  /** The key of the column. */
  col: string
  label: string
  sort: Sort | undefined
  /** Not given where rows can't be sorted by the column. */
  onToggle?: (key: string) => void
  className?: string
  /** "end" for figures. */
  align?: 'start' | 'end'
  testId?: string
}

export function SortHeader({ col, label, sort, onToggle, className = '', align = 'start', testId }: SortHeaderProps) {
  const direction = sort?.key === col ? sort.dir : undefined
  const Mark = direction === 'asc' ? ArrowUp : direction === 'desc' ? ArrowDown : ChevronsUpDown
  const look = `${tableCls.heading} ${align === 'end' ? tableCls.number : 'text-start'} ${className}`
  const name =
    label.length < 10 ? (
      label
    ) : (
      // Over short figures it takes two lines where the table would be wider than the screen.
      <span className="inline-block whitespace-normal leading-4" style={{ minWidth: `${label.length / 2 + 1}ch` }}>
        {label.split('/').flatMap((part, at) => (at ? ['/', <wbr key={part} />, part] : part))}
      </span>
    )
  if (!onToggle) {
    return (
      <th scope="col" className={look}>
        {name}
      </th>
    )
  }
  return (
    <th
      scope="col"
      aria-sort={direction === 'asc' ? 'ascending' : direction === 'desc' ? 'descending' : 'none'}
      className={look}
    >
      <button
        type="button"
        data-testid={testId ?? `sort-${col}`}
        onClick={() => onToggle(col)}
        className={`relative inline-flex cursor-pointer align-middle items-center gap-1 rounded-sm before:absolute before:-inset-x-1 before:-inset-y-2.5 [text-align:inherit] hover:text-brand ${align === 'end' ? 'ltr:flex-row-reverse' : ''} ${direction ? 'text-brand' : ''}`}
      >
        {name}
        <Mark aria-hidden className={`size-3.5 shrink-0 ${direction ? '' : 'text-slate-400'}`} />
      </button>
    </th>
  )
}
