/*
 * Shows one list of requests under a toolbar with a search box, a state filter and a count. The
 * typed text and the chosen state become parameters of useRequestPage, so narrowing is done by the
 * query and not over the rows already loaded. RequestTable draws the result. The component itself
 * remembers only the inputs and the size of the list before narrowing.
 */
import { type ReactNode, useState } from 'react'
import type { RequestType } from '../../foundation/backend/schema'
import { useTypedText } from '../../foundation/backend/serverPages'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { useRequestPage } from '../requestPages'
import { REQUEST_STATUSES } from '../requestStatuses'
import { requestScreenText } from '../screenTexts'
import { requestsText } from '../texts'
import { RequestTable } from './RequestTable'

interface RequestListProps {
  /**
   * Goes into the query as p_list and into the table's id. Approvals differ from the others: they
   * have their own empty text and no state filter.
   */
  list: 'mine' | 'approvals' | 'all' | 'departments'
  types: RequestType[]
  /** The way to a first request, where there is none. */
  newButton?: ReactNode
  onOpen: (requestId: string) => void
}

/** One of the lists of requests, searched and narrowed to a state. */
export function RequestList({ list, types, newButton, onOpen }: RequestListProps) {
  const { lang } = useLanguage()
  const [query, setQuery] = useState('')
  const [status, setStatus] = useState('all')
  // Input that is blank after trimming becomes null, so spaces alone count as no search.
  const sought = useTypedText(query.trim()) || null
  const narrowed = sought !== null || status !== 'all'
  // The key 'all' belongs to the menu only; the query gets null in its place.
  const requests = useRequestPage({ p_list: list, p_status: status === 'all' ? null : status, p_q: sought })

  // Of how many the shown ones are, as long as the list stays open.
  const [whole, setWhole] = useState<number | null>(null)
  // Setting state while rendering makes React render again at once, and the comparison with whole
  // keeps that from repeating. Narrowed counts are left out: with 40 requests and a search that
  // finds 3, the toolbar reads 3 / 40.
  if (!narrowed && requests.count !== null && requests.count !== whole) setWhole(requests.count)

  const text = (key: Parameters<typeof requestScreenText>[1]) => requestScreenText(lang, key)
  // This text is for a list that is empty by itself. A search or filter without a match gets
  // another one, and the button for a first request is offered only when nothing is narrowed and
  // the loaded count is 0.
  const empty = list === 'approvals' ? text('empty_approvals') : requestsText(lang, 'empty')
  return (
    <RequestTable
      id={`req-${list}`}
      requests={requests}
      types={types}
      empty={narrowed ? text('none_found') : empty}
      first={!narrowed && requests.count === 0 && { action: newButton }}
      onOpen={onOpen}
      toolbar={
        <>
          <SearchBox testId="req-search" value={query} onChange={setQuery} placeholder={text('search_ph')} />
          {/* All that wait for somebody are in approval. */}
          {list !== 'approvals' && (
            <ChoiceMenu
              label={text('status')}
              options={[
                { key: 'all', label: text('all') },
                ...Object.entries(REQUEST_STATUSES).map(([key, names]) => ({ key, label: names[lang] })),
              ]}
              selected={status}
              onSelect={setStatus}
              testId="req-status-filter"
            />
          )}
          {whole !== null && requests.count !== null && (
            <bdi dir="ltr" data-testid="req-count" className="self-center text-slate-600 text-sm">
              {formatInt(requests.count)} / {formatInt(whole)}
            </bdi>
          )}
        </>
      }
    />
  )
}
