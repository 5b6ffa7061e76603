/*
 * The operator's page of service requests: a heading with the count of new ones, a filter, and the
 * list. `useRequests` supplies the rows; they are reordered here, filtered by `RequestQueue` and
 * drawn as cards. The page itself remembers just the chosen filter and the one opened card. An
 * answer given in a card calls `reload`, and the fresh rows come down the same way.
 */
import { useState } from 'react'
import type { ServiceRequest } from '../../foundation/backend/schema'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Segments } from '../../foundation/kit/Segments'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { useLanguage } from '../../foundation/text/language'
import { RequestQueue } from './RequestQueue'
import { ServiceRequestCard } from './ServiceRequestCard'
import { queueText } from './texts'
import { useRequests } from './useRequests'

/**
 * Kept outside the component because `reload` in `useRequests` depends on this array: a new one on
 * each render would make a new `reload` each time.
 */
const OPEN = ['new', 'reviewing', 'quoted', 'accepted'] as const satisfies ServiceRequest['status'][]

/**
 * The keys are also the filter buttons, in this order, and each needs a `filter_` text in
 * `queueText`. Declined requests appear under `all` only.
 */
const FILTERS = {
  // `some` and not `includes`, which on this narrow tuple would not accept the wider status type.
  open: ({ status }: ServiceRequest) => OPEN.some(open => open === status),
  new: ({ status }: ServiceRequest) => status === 'new',
  done: ({ status }: ServiceRequest) => status === 'done',
  all: () => true,
}
type Filter = keyof typeof FILTERS

/** What companies ask the operator for: services, changes, departments. */
export function ServiceRequestsQueue() {
  const { lang } = useLanguage()
  const source = useRequests('service_requests', OPEN)
  const [filter, setFilter] = useState<Filter>('open')
  // The id of the open card, or '' for none. Changing the filter leaves it, so an open card stays
  // in view under the next filter.
  const [opened, setOpened] = useState('')

  const rows = source.answer?.rows ?? []
  const newOnes = rows.filter(FILTERS.new)
  // Null stays null, which `RequestQueue` takes as loading. Otherwise new requests move to the
  // front and both groups keep their order: reviewing, new, quoted becomes new, reviewing, quoted.
  const newFirst = source.answer && {
    ...source.answer,
    rows: [...newOnes, ...rows.filter(row => !FILTERS.new(row))],
    // Older ones are all settled.
    hasMore: source.answer.hasMore && (filter === 'done' || filter === 'all'),
  }
  return (
    <section className="grid grid-cols-1 gap-3">
      <PageHeading
        title={
          <>
            {queueText(lang, 'title')}{' '}
            <span className="font-normal text-slate-600 text-sm">
              · {queueText(lang, 'new_count')} <bdi data-testid="requests-new-count">{newOnes.length}</bdi>
            </span>
          </>
        }
        actions={
          <Segments
            label={queueText(lang, 'filter')}
            testId="rq-filter"
            options={(Object.keys(FILTERS) as Filter[]).map(key => ({ key, label: queueText(lang, `filter_${key}`) }))}
            selected={filter}
            onSelect={next => confirmDiscard() && setFilter(next)}
          />
        }
      />
      <RequestQueue
        testId="requests-queue"
        source={{ ...source, answer: newFirst }}
        // What was just answered stays open.
        filter={request => FILTERS[filter](request) || request.id === opened}
        missing={queueText(lang, 'missing')}
        missingTestId="requests-sql-needed"
        empty={queueText(lang, 'none')}
      >
        {request => (
          <ServiceRequestCard
            request={request}
            open={opened === request.id}
            onToggle={() => setOpened(opened === request.id ? '' : request.id)}
            onAnswered={source.reload}
          />
        )}
      </RequestQueue>
    </section>
  )
}
