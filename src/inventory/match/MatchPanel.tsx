import { useMemo } from 'react'
import type { useServerPage } from '../../foundation/backend/serverPages'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import type { Sort } from '../../foundation/lists/table/sorting'
import { StatusBadge } from '../../foundation/records/statuses'
import { joinNames } from '../../foundation/text/joinNames'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import type { MatchResult } from './purchaseMatch'
import { MATCH_STATUSES, matchText } from './texts'

interface MatchPanelProps {
  matches: ReturnType<typeof useServerPage<object, MatchResult, null>>
  /** The order of all pages; the latest orders come first. */
  sort?: Sort
  onSort: (sort: Sort) => void
  pageSize: number
  readAll: () => Promise<MatchResult[]>
  /** The database knows which order a bill belongs to. */
  linkReady: boolean
}

/** Every order beside its receipt and its bills, and what doesn't agree. */
export function MatchPanel({ matches, sort, onSort, pageSize, readAll, linkReady }: MatchPanelProps) {
  const { t, lang } = useLanguage()
  const { rows, count, page, setPage, error } = matches
  const columns = useMemo(() => matchColumns(lang), [lang])
  return (
    <div data-testid="match-panel" className="grid grid-cols-1 gap-3">
      <PageHeading title={matchText(lang, 'title')} subtitle={matchText(lang, 'hint')} />
      {!linkReady && (
        <Notice tone="warn" testId="match-link-not-ready">
          {matchText(lang, 'link_not_ready')}
        </Notice>
      )}
      {error && count === null ? (
        <NotLoaded id="match" onRetry={matches.retry} />
      ) : (
        // All orders are matched for another order of the list, which takes a moment.
        <div aria-busy={matches.loading} className="transition-opacity aria-busy:opacity-50">
          <ReportTable
            id="match"
            title={matchText(lang, 'title')}
            exportName="three-way-match"
            columns={columns}
            rows={rows}
            pageSize={pageSize}
            empty={count === null ? t('ss_loading') : matchText(lang, 'none')}
            serverPage={{ total: count ?? 0, page, setPage, sort, onSort }}
            exportAll={readAll}
            rowTestId="match-row"
            rowProps={({ status }) => ({ 'data-status': status })}
          />
        </div>
      )}
    </div>
  )
}

/** What doesn't agree, in one text; `write` sets figures and codes apart where the text is shown. */
const findingsText = (lang: Lang, { issues }: MatchResult, write = (part: string) => part) =>
  joinNames(
    issues.map(({ code, item, pct }) =>
      [matchText(lang, code), pct !== undefined && write(`${pct}%`), `(${write(item)})`].filter(Boolean).join(' '),
    ),
    lang,
  )

export const matchColumns = (lang: Lang): ReportColumn<MatchResult>[] => {
  const amount = (key: 'ordered_total' | 'billed_total', label: 'ordered' | 'billed') => ({
    key,
    label: matchText(lang, label),
    type: 'money' as const,
    currency: (match: MatchResult) => match.currency,
  })
  return [
    { key: 'po', label: matchText(lang, 'order'), strong: true, ltr: true },
    amount('ordered_total', 'ordered'),
    amount('billed_total', 'billed'),
    {
      key: 'status',
      label: matchText(lang, 'status'),
      text: ({ status }) => MATCH_STATUSES[status][lang],
      render: ({ status }) => (
        <span className="flex flex-wrap gap-1.5">
          <StatusBadge of={MATCH_STATUSES} status={status} />
          {status === 'matched' && <Badge tone="info" text={matchText(lang, 'ready')} />}
        </span>
      ),
    },
    {
      key: 'issues',
      label: matchText(lang, 'findings'),
      text: match => findingsText(lang, match),
      render: match => findingsText(lang, match, apart) || '—',
      card: 'plain',
    },
  ]
}
