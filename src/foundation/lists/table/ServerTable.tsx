import type { ReactNode } from 'react'
import { type Pages, useServerPage } from '../../backend/serverPages'
import { NotLoaded } from '../../kit/screens/NotLoaded'
import { useLanguage } from '../../text/language'
import type { ReportColumn } from './columns'
import { ReportTable } from './ReportTable'

const PAGE_SIZE = 10

/** The records that answer a question, for a `ServerTable`. Another version asks again. */
export const useShortPages = <Question, Row>(
  pages: Pages<Question, Row, unknown>,
  question: Question,
  version?: unknown,
) => useServerPage(pages, question, { size: PAGE_SIZE, version })

interface ServerTableProps<Row extends { id: string }> {
  /** Root of its test ids. */
  id: string
  list: Pick<ReturnType<typeof useShortPages<unknown, Row>>, 'rows' | 'count' | 'page' | 'setPage' | 'error' | 'retry'>
  columns: ReportColumn<Row>[]
  rowActions?: (row: Row) => ReactNode
  empty?: string
}

/** A small table within a page or a dialog, whose rows only the server holds all of. */
export function ServerTable<Row extends { id: string }>({ id, list, columns, empty, ...rest }: ServerTableProps<Row>) {
  const { t } = useLanguage()
  const { rows, count, page, setPage, error, retry } = list
  if (error && count === null) return <NotLoaded id={id} onRetry={retry} />
  return (
    <ReportTable
      {...rest}
      id={id}
      noExport
      noOptions
      pageSize={PAGE_SIZE}
      columns={columns.map(column => ({ ...column, noSort: true }))}
      rows={rows}
      serverPage={{ total: count ?? 0, page, setPage }}
      empty={count === null ? t('ss_loading') : empty}
    />
  )
}
