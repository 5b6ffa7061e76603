import type { HTMLAttributes, KeyboardEvent, MouseEvent, ReactNode } from 'react'
import { tableCls } from '../kit/theme'
import type { Lang } from '../text/language'
import { textOf } from '../text/numbers'
import {
  type AnyColumn,
  formatCell,
  formatTotal,
  isMissing,
  isNegative,
  isNumericType,
  type RowMarkers,
} from './columns'

/** Attributes for a row; `data-testid` names it for tests. */
type RowAttributes = HTMLAttributes<HTMLTableRowElement> & { 'data-testid'?: string }

/** How the screen wants its rows to look and to answer. */
export interface RowBehaviour<Row> {
  rowKey?: string
  rowClass?: (row: Row) => string | undefined
  onRowClick?: (row: Row) => void
  rowTestId?: string
  rowProps?: (row: Row) => RowAttributes
}

const cellCls = (column: AnyColumn) =>
  `${tableCls.cell} ${isNumericType(column.type) ? tableCls.number : ''} ${column.align === 'center' ? 'text-center' : ''}`

/** A text beside others: names and codes of the other language keep their order, numbers always do. */
function OwnDirection({ column, children }: { column: AnyColumn; children: ReactNode }) {
  return <bdi dir={column.ltr || isNumericType(column.type) ? 'ltr' : 'auto'}>{children}</bdi>
}

interface RecordRowProps<Row extends object> extends RowBehaviour<Row> {
  columns: AnyColumn<Row>[]
  row: Row
  lang: Lang
  /** Counted from 1 through the whole list; none without a number column. */
  number?: number
  testId?: string
  actions?: ReactNode
}

const CONTROLS = 'a, button, input, select, textarea, label'

export function RecordRow<Row extends object>(props: RecordRowProps<Row>) {
  const { columns, row, lang, number, testId, actions, rowClass, onRowClick, rowProps } = props
  const { _muted }: RowMarkers = row
  const open = onRowClick && {
    tabIndex: 0,
    onClick: ({ target }: MouseEvent) => {
      // A control inside the row has its own meaning.
      if (!(target instanceof Element && target.closest(CONTROLS))) onRowClick(row)
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && event.target === event.currentTarget) onRowClick(row)
    },
  }
  const look = [
    onRowClick && 'cursor-pointer hover:bg-brand-tint focus-visible:bg-brand-tint',
    _muted && 'text-slate-500 line-through',
    rowClass?.(row),
  ]
  return (
    <tr data-testid={testId} className={look.filter(Boolean).join(' ')} {...open} {...rowProps?.(row)}>
      {number !== undefined && <td className={`${tableCls.cell} text-center text-slate-500 tabular-nums`}>{number}</td>}
      {columns.map(column => {
        const text = formatCell(column, row)
        const look = [
          cellCls(column),
          // Where the screen is narrow the table scrolls, and names don't shrink to a word a line.
          text.length > 24 ? 'min-w-36' : 'whitespace-nowrap',
          column.strong && 'font-semibold',
          isNegative(column, row) && 'text-rose-700',
        ]
        return (
          <td key={column.key} className={look.filter(Boolean).join(' ')}>
            <OwnDirection column={column}>
              {column.render ? column.render(row, lang) : text || (isNumericType(column.type) ? '' : '—')}
            </OwnDirection>
          </td>
        )
      })}
      {actions && <td className={`${tableCls.cell} ${tableCls.actions}`}>{actions}</td>}
    </tr>
  )
}

interface SummaryRowProps<Row extends object> {
  columns: AnyColumn<Row>[]
  /** By column key; the first column without one shows the label. */
  values: Record<string, unknown>
  label: string
  numbered?: boolean
  withActions?: boolean
  testId?: string
  className?: string
}

/** Balances and totals: what stands below the columns, told by a label. */
export function SummaryRow<Row extends object>(props: SummaryRowProps<Row>) {
  const { columns, values, label, numbered, withActions, testId, className = '' } = props
  return (
    <tr data-testid={testId} className={`font-semibold ${className}`}>
      {numbered && <td />}
      {columns.map((column, at) => {
        const value = values[column.key]
        return isMissing(value) && at === 0 ? (
          <td key={column.key} className={tableCls.cell}>
            {label}
          </td>
        ) : (
          <td key={column.key} className={cellCls(column)}>
            <OwnDirection column={column}>{formatTotal(column, value)}</OwnDirection>
          </td>
        )
      })}
      {withActions && <td className={tableCls.actions} />}
    </tr>
  )
}

export const rowId = (row: object, rowKey: string, position: number): string =>
  textOf(Reflect.get(row, rowKey)) || String(position)
