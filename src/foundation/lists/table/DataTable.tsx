import { useMemo } from 'react'
import { EmptyNote } from '../../kit/notices/EmptyNote'
import { stackedTableCls, tableCls } from '../../kit/theme'
import { useLanguage } from '../../text/language'
import { ltr } from '../../text/ltr'
import { pickLang } from '../../text/pickLang'
import {
  type AnyColumn,
  cellValue,
  columnTotals,
  formatTotal,
  isMissing,
  isNumericType,
  type ReportColumn,
} from './columns'
import { GrowingRows } from './GrowingRows'
import { RecordRow, SummaryRow } from './ReportTableRows'
import { SortHeader, useSortState } from './sorting'
import { TableBox } from './TableBox'
import { useFittingColumns } from './useFittingColumns'

interface DataTableProps<Row extends object> {
  cols: ReportColumn<Row>[]
  rows: Row[]
  /** What stands here when there are no rows. */
  empty?: string
  noSort?: boolean
}

/** How a column sorts: numbers as numbers, any mixture as text, and not at all when it holds nothing. */
function sortableColumn<Row extends object>(column: ReportColumn<Row>, rows: Row[]): ReportColumn<Row> {
  const values = rows.map(row => cellValue(column, row)).filter(value => !isMissing(value))
  const type = values.every(value => typeof value === 'number') ? 'num' : 'text'
  return { ...column, type, noSort: column.sort === false || values.length === 0 }
}

/** The sum of a column, written as its cells are; one without a type holds money. */
function columnSum<Row extends object>(column: ReportColumn<Row>, rows: Row[]): string {
  const typed: AnyColumn<Row> = { ...column, type: column.type ?? 'money' }
  return formatTotal(typed, columnTotals([typed], rows)[column.key])
}

/** A complete table for the lists inside dashboards and detail dialogs. */
export function DataTable<Row extends object>({ cols, rows: given, empty, noSort = false }: DataTableProps<Row>) {
  const { lang } = useLanguage()
  const sortable = useMemo(() => cols.map(column => sortableColumn(column, given)), [cols, given])
  const { rows, sort, toggle } = useSortState(given, sortable)
  const { fitting, open, details } = useFittingColumns(cols)

  if (given.length === 0) return <EmptyNote text={empty} />

  const summed = cols.filter(({ total }) => total === 'sum')

  return (
    <>
      <TableBox className="rounded-[inherit]" {...fitting}>
        <table className={stackedTableCls.table}>
          <thead className={tableCls.head}>
            <tr>
              {cols.map((column, at) => {
                const label = pickLang(column.label, lang)
                const end = isNumericType(column.type)
                if (!noSort && !sortable[at].noSort) {
                  const align = end ? 'end' : 'start'
                  return (
                    <SortHeader
                      key={column.key}
                      col={column.key}
                      label={label}
                      sort={sort}
                      align={align}
                      onToggle={toggle}
                    />
                  )
                }
                if (!label) return <td key={column.key} />
                return (
                  <th
                    key={column.key}
                    scope="col"
                    className={`${tableCls.heading} ${end ? tableCls.number : 'text-start'}`}
                  >
                    {label}
                  </th>
                )
              })}
            </tr>
          </thead>
          <tbody className={tableCls.body}>
            <GrowingRows rows={rows} width={cols.length}>
              {(row, at) => (
                <RecordRow
                  key={at}
                  columns={cols}
                  row={row}
                  lang={lang}
                  rowClass={() => 'even:bg-slate-50'}
                  onRowClick={open}
                />
              )}
            </GrowingRows>
          </tbody>
          {summed.length > 0 && (
            <tfoot className={tableCls.foot}>
              <SummaryRow
                columns={cols}
                lang={lang}
                values={Object.fromEntries(summed.map(column => [column.key, columnSum(column, given)]))}
                label={ltr(`Σ (${given.length})`)}
              />
            </tfoot>
          )}
        </table>
      </TableBox>
      {details}
    </>
  )
}
