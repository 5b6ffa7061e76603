import { Plus } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { type Pages, useServerPage, useTypedText } from '../../backend/serverPages'
import { useNewForm } from '../../forms/useNewForm'
import { primaryBtnCls, secondaryBtnCls } from '../../kit/theme'
import { useLanguage } from '../../text/language'
import { type CrudRowAction, CrudRowActions } from '../crud/CrudRowActions'
import { SearchBox } from '../filters/SearchBox'
import { ListPage } from '../ListPage'
import type { ReportColumn } from '../table/columns'
import { ReportTable } from '../table/ReportTable'
import type { RowBehaviour } from '../table/ReportTableRows'
import type { Sort } from '../table/sorting'
import { reportText } from '../texts'
import type { ListQuestion } from './useRegisterPages'

const PAGE_SIZE = 20

interface PagedListProps<Row extends { id: string }> {
  /** Root of all test ids. */
  id: string
  title: string
  pages: Pages<ListQuestion, Row, unknown>
  /** Another one reads the list again. */
  version?: unknown
  columns: ReportColumn<Row>[]
  actions?: CrudRowAction<Row>[]
  /** Absent for whoever deletes nothing. */
  onDelete?: (row: Row) => Promise<unknown>
  canDelete?: (row: Row) => boolean
  onOpen?: (row: Row) => void
  rowProps?: RowBehaviour<Row>['rowProps']
  searchHint?: string
  /** Stand beside the search. What they choose, `pages` asks for. */
  filters?: ReactNode
  /** Whether they leave records out. Then an empty list doesn't mean that there are none. */
  isFiltered?: boolean
  empty: string
  /** Absent for whoever makes none, or as long as none can be made. */
  onNew?: () => void
  newLabel?: string
  /** What must be known before the list is read, and what is said below it. */
  notices?: ReactNode
  foot?: ReactNode
}

/** A list that grows without end: its pages and its search are the server's. */
export function PagedList<Row extends { id: string }>(props: PagedListProps<Row>) {
  const { id, title, pages, version, columns, actions = [], onDelete, canDelete, onNew } = props
  const { t, lang } = useLanguage()
  const [query, setQuery] = useState('')
  const [sort, setSort] = useState<Sort>()
  const sought = useTypedText(query.trim()) ?? ''
  // biome-ignore lint/correctness/useExhaustiveDependencies: what another filter finds begins at its first page
  const question = useMemo(
    () => ({ p_q: sought || null, p_sort: sort?.key ?? null, p_dir: sort?.dir ?? 'asc' }),
    [sought, sort, pages],
  )
  const list = useServerPage(pages, question, { size: PAGE_SIZE, version })
  useNewForm(onNew ?? false)

  const isEmpty = list.count === 0 && !sought && !props.isFiltered
  const newButton = (testId: string, look: string) =>
    onNew && (
      <button type="button" data-testid={testId} onClick={onNew} className={look}>
        <Plus aria-hidden className="size-4" />
        {props.newLabel}
      </button>
    )
  return (
    <ListPage
      id={id}
      title={title}
      actions={newButton(`${id}-new`, primaryBtnCls)}
      notices={props.notices}
      onRetry={list.error && list.count === null ? list.retry : undefined}
    >
      <ReportTable
        id={id}
        noExport
        pageSize={PAGE_SIZE}
        columns={columns}
        rows={list.rows}
        serverPage={{ total: list.count ?? 0, page: list.page, setPage: list.setPage, sort, onSort: setSort }}
        empty={list.count === null ? t('ss_loading') : reportText(lang, 'no_match')}
        first={isEmpty && { text: props.empty, action: newButton(`${id}-first`, secondaryBtnCls) }}
        toolbar={
          (props.filters || !isEmpty) && (
            <>
              <SearchBox testId={`${id}-search`} value={query} onChange={setQuery} placeholder={props.searchHint} />
              {props.filters}
            </>
          )
        }
        onRowClick={props.onOpen}
        rowProps={props.rowProps}
        rowActions={
          actions.length > 0 || onDelete
            ? row => (
                <CrudRowActions
                  id={id}
                  row={row}
                  actions={actions}
                  onDelete={canDelete?.(row) === false ? undefined : onDelete}
                />
              )
            : undefined
        }
      />
      {props.foot && <p className="text-slate-600 text-xs leading-5">{props.foot}</p>}
    </ListPage>
  )
}
