import type { ReactNode } from 'react'
import { stackedTableCls, tableCls } from '../../kit/theme'
import { useLanguage } from '../../text/language'
import { pickLang } from '../../text/pickLang'
import { isNumericType, type ReportColumn } from './columns'
import { GrowingRows } from './GrowingRows'
import { SortHeader, useSortState } from './sorting'
import { TableBox } from './TableBox'

interface SortableTableProps<Row extends object> {
  columns: ReportColumn<Row>[]
  rows: Row[]
  /** Below this width the table scrolls sideways inside its box. */
  minW?: string
  headClass?: string
  thClass?: string
  /** The table row of a record. */
  children: (row: Row) => ReactNode
  testId?: string
}

/** A table that sorts its records and leaves their rows to the caller. */
export function SortableTable<Row extends object>({
  columns,
  rows: given,
  minW = '500px',
  headClass = '',
  thClass = '',
  children,
  testId,
}: SortableTableProps<Row>) {
  const { lang } = useLanguage()
  const { rows, sort, toggle } = useSortState(given, columns)
  return (
    <TableBox className="rounded-[inherit]">
      <table data-testid={testId} style={{ minWidth: minW }} className={stackedTableCls.table}>
        <thead className={`${tableCls.head} ${headClass}`}>
          <tr>
            {columns.map(column =>
              column.noSort ? (
                <td key={column.key} className={thClass} />
              ) : (
                <SortHeader
                  key={column.key}
                  col={column.key}
                  label={pickLang(column.label, lang)}
                  sort={sort}
                  onToggle={toggle}
                  align={isNumericType(column.type) ? 'end' : 'start'}
                  className={thClass}
                  testId={testId && `${testId}-sort-${column.key}`}
                />
              ),
            )}
          </tr>
        </thead>
        <tbody className={tableCls.body}>
          {/* Rows of a caller's own can hold fields, which take longer to draw. */}
          <GrowingRows rows={rows} width={columns.length} atOnce={25}>
            {children}
          </GrowingRows>
        </tbody>
      </table>
    </TableBox>
  )
}
