/*
 * Reads the credit figures of the customers in one go, works out how full each limit is, and lists
 * them ten at a time with a coloured bar. Sorting and paging happen here in the browser, so
 * turning a page asks the server for nothing. The rounded percentage decides the order, the colour
 * and the width of the bar alike.
 */
import { useMemo, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { OneLine } from '../../foundation/kit/OneLine'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { Pager } from '../../foundation/lists/pages/Pager'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'

const PAGE_SIZE = 10

/** How much of a credit limit is used up, in whole percent. */
const usedPercent = ({ limit, outstanding }: { limit: number; outstanding: number }): number => {
  // Comes before the look at the limit, so a customer in credit gets an empty bar even with a
  // limit of 0, and the width never turns negative.
  if (outstanding < 0) return 0 // paid ahead
  // 2,500 owed of 3,000 gives 83. 4,500 of 3,000 would give 150 and is held at 100, so the bar
  // can't outgrow its track. A limit of 0 counts as full, which also avoids dividing by zero.
  return limit > 0 ? Math.min(100, Math.round((outstanding / limit) * 100)) : 100
}

/**
 * It judges the rounded figure: 799 of 1,000 is 79.9, becomes 80 and is amber already; 996 of
 * 1,000 becomes 100 and is red.
 */
const colourOf = (percent: number): string =>
  percent >= 100 ? 'bg-rose-600' : percent >= 80 ? 'bg-amber-500' : 'bg-brand'

/** Who has a credit limit and how much of it is used, the fullest first. */
export function CreditWatch() {
  const { t } = useLanguage()
  const { figures, failed, retry } = useFigures('credit_watch', {})
  const [page, setPage] = useState(0)
  // The map makes a new array, so sorting leaves the figures that were read untouched. Customers
  // with equal percentages stay in the order they came.
  const watched = useMemo(
    () =>
      (figures ?? [])
        .map(customer => ({ ...customer, percent: usedPercent(customer) }))
        .sort((a, b) => b.percent - a.percent),
    [figures],
  )
  // With 23 customers the third page has page 2, so first is 20, three rows are shown and the
  // range reads 21–23 / 23.
  const first = page * PAGE_SIZE
  const shown = watched.slice(first, first + PAGE_SIZE)

  // A failed reading takes the card's place only while there are no figures; earlier ones stay on
  // show.
  if (failed && !figures) return <NotLoaded id="credit" onRetry={retry} />
  return (
    <DashCard title={t('cr_card')} testId="card-credit">
      {watched.length === 0 && <EmptyNote text={figures ? t('cr_none') : t('ss_loading')} />}
      <ul className="grid gap-3 text-sm">
        {shown.map(({ id, name, limit, outstanding, percent }) => (
          <li key={id} data-testid={`credit-${id}`} className="grid gap-1">
            <OneLine text={name} className="text-slate-900" />
            <bdi dir="ltr" className="text-end text-slate-600 text-xs">
              {SAR(outstanding)} / {SAR(limit)}
            </bdi>
            <div className="h-1.5 overflow-hidden rounded-full bg-slate-100">
              <div className={`h-full rounded-full ${colourOf(percent)}`} style={{ width: `${percent}%` }} />
            </div>
          </li>
        ))}
      </ul>
      {watched.length > PAGE_SIZE && (
        <div className="mt-3">
          <Pager
            id="credit"
            range={`${first + 1}–${first + shown.length} / ${watched.length}`}
            page={page}
            pages={Math.ceil(watched.length / PAGE_SIZE)}
            onPage={setPage}
          />
        </div>
      )}
    </DashCard>
  )
}
