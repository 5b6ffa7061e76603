/*
 * Shows one list of requests in whatever state its source is in: still loading, table not enabled,
 * failed with nothing to show, or a column of cards. The checks run in that order and the first
 * that fits returns. It holds no data of its own: the caller supplies the rows, the filter and the
 * drawing of a card, and the two buttons call back into `source`.
 */
import { Fragment, type ReactNode } from 'react'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import { EmptyState } from '../../foundation/kit/notices/EmptyState'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { queueText } from './texts'

interface RequestQueueProps<Row> {
  testId: string
  /** What `useRequests` knows. */
  source: {
    /**
     * Null until something was read. An error can stand beside rows, so the two are looked at
     * separately below.
     */
    answer: { rows: Row[]; hasMore: boolean; error: { code?: string } | null } | null
    reload: () => void
    showMore: () => void
  }
  /** Which of them are shown. */
  filter?: (row: Row) => boolean
  /** Said where the database lacks the table, with the test id of that notice. */
  missing: string
  missingTestId: string
  empty: string
  /** Draws a request. */
  children: (row: Row) => ReactNode
}

/** Requests of companies, each with what the operator can do about it. */
export function RequestQueue<Row extends { id: string }>(props: RequestQueueProps<Row>) {
  const { testId, source, filter = () => true, missing, missingTestId, empty, children } = props
  // Stays above the early returns, since React needs the same hooks on each render.
  const { lang } = useLanguage()
  const { answer, reload, showMore } = source
  if (!answer) return <ScreenLoading />
  if (isNotEnabled(answer.error)) {
    return (
      <Notice tone="warn" testId={missingTestId}>
        {missing}
      </Notice>
    )
  }
  const rows = answer.rows.filter(filter)
  // Tests the unfiltered rows. Five rows kept from an earlier read stay on screen despite an
  // error, and if the filter hides all five, the empty text appears and not the retry screen.
  if (answer.error && answer.rows.length === 0) return <NotLoaded id={testId} onRetry={reload} />
  return (
    <div data-testid={testId} className="grid grid-cols-1 gap-3">
      {rows.map(row => (
        <Fragment key={row.id}>{children(row)}</Fragment>
      ))}
      {rows.length === 0 && (
        <div className={cardCls}>
          <EmptyState text={empty} />
        </div>
      )}
      {answer.hasMore && (
        <button
          type="button"
          data-testid={`${testId}-more`}
          onClick={showMore}
          className={`${secondaryBtnCls} justify-self-center`}
        >
          {queueText(lang, 'older')}
        </button>
      )}
    </div>
  )
}
