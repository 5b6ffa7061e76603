/*
 * Draws a page of requests as a table, both for the lists and for the window behind a figure.
 * Rows, paging and sorting come from the useRequestPage result that the parent passes in, so the
 * table keeps no state of its own. The columns turn codes and dates into words in the user's
 * language, and a press on a row hands its id to onOpen.
 */
import { type ReactNode, useMemo } from 'react'
import type { RequestType } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import type { FirstRecord } from '../../foundation/kit/notices/EmptyState'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { StatusBadge } from '../../foundation/records/statuses'
import { riyadhDate } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { ListedRequest } from '../answers'
import { requestName } from '../requestName'
import { PAGE_SIZE, type useRequestPage } from '../requestPages'
import { REQUEST_STATUSES } from '../requestStatuses'
import { requestScreenText } from '../screenTexts'
import { departmentLabel } from '../texts'
import { currentStage } from '../workflow'

interface RequestTableProps {
  id: string
  /**
   * The parent calls the hook and passes the whole result, because it also reads the count for its
   * own toolbar or title.
   */
  requests: ReturnType<typeof useRequestPage>
  types: RequestType[]
  empty: string
  /**
   * False is accepted so that a caller can put a condition directly in front of the object.
   */
  first?: FirstRecord | false
  toolbar?: ReactNode
  onOpen: (requestId: string) => void
}

/** Requests with whose desk each is on, and since when. */
export function RequestTable(props: RequestTableProps) {
  // What remains in table is first and toolbar, which go on to ReportTable unchanged.
  const { id, requests, types, empty, onOpen, ...table } = props
  const { rows, count, page, setPage, sort, onSort } = requests
  const { t, lang } = useLanguage()
  // Built again only for another language or another types array. A parent that makes a new array
  // at each render would lose the benefit.
  const columns = useMemo(() => requestColumns(lang, types), [lang, types])
  // A null count means that nothing has arrived yet. With an error the retry view takes the
  // table's place; without one the table appears with a total of 0 and the loading text instead of
  // the empty one.
  if (requests.error && count === null) return <NotLoaded id={id} onRetry={requests.retry} />
  return (
    <ReportTable
      id={id}
      noExport
      pageSize={PAGE_SIZE}
      columns={columns}
      rows={rows}
      serverPage={{ total: count ?? 0, page, setPage, sort, onSort }}
      empty={count === null ? t('ss_loading') : empty}
      rowTestId="req-row"
      onRowClick={request => onOpen(request.id)}
      {...table}
    />
  )
}

/** The text of a state, with how late its request is. */
function StatusCell({ request: { status, hours_late } }: { request: ListedRequest }) {
  // Null in hours_late means no badge. Any number shows one, even 0, and the hours themselves
  // stand in its tooltip.
  const { lang } = useLanguage()
  return (
    <span className="inline-flex flex-wrap gap-1 max-md:justify-end">
      <StatusBadge of={REQUEST_STATUSES} status={status} />
      {hours_late !== null && (
        <span
          data-testid="overdue-badge"
          title={fillCounts(requestScreenText(lang, 'overdue_by'), { h: formatInt(hours_late) })}
        >
          <Badge tone="risk" text={requestScreenText(lang, 'overdue')} />
        </span>
      )}
    </span>
  )
}

/**
 * Depends on nothing but its two arguments, which is what allows the table to keep the result
 * between renders.
 */
export function requestColumns(lang: Lang, types: RequestType[]): ReportColumn<ListedRequest>[] {
  const text = (key: Parameters<typeof requestScreenText>[1]) => requestScreenText(lang, key)
  return [
    { key: 'number', label: text('number'), ltr: true, card: 'plain' },
    {
      key: 'type_code',
      label: text('type'),
      card: 'plain',
      text: request => requestName(lang, types, request),
    },
    {
      key: 'title',
      label: text('req_title'),
      strong: true,
      card: 'name',
      // A missing or empty title is replaced by the name of the type, so the column that names the
      // record is not left blank.
      text: request => request.title || requestName(lang, types, request),
    },
    { key: 'requester_name', label: text('requester') },
    {
      key: 'status',
      label: text('status'),
      card: 'figure',
      // The lookup is unguarded, so each state a row can carry needs an entry in REQUEST_STATUSES,
      // with a name for each language.
      text: ({ status }) => REQUEST_STATUSES[status][lang],
      render: request => <StatusCell request={request} />,
    },
    {
      key: 'stage',
      label: text('at_desk'),
      noSort: true,
      // The desk is worked out here from the request's current stage and is no field the server
      // could order by, hence noSort. Without a current stage the cell has no department to show.
      text: request => {
        const stage = currentStage(request)
        return stage && departmentLabel(lang, stage.department)
      },
    },
    {
      key: 'waiting_since',
      label: text('since'),
      ltr: true,
      // A request may have no waiting_since, and an absent value is passed through rather than
      // formatted. The creation date below needs no such check.
      text: ({ waiting_since }) => waiting_since && riyadhDate(waiting_since),
    },
    {
      key: 'created_at',
      label: text('date'),
      ltr: true,
      text: ({ created_at }) => riyadhDate(created_at),
    },
  ]
}
