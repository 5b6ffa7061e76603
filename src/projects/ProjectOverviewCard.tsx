/*
 * Shows a project's dates, its elapsed time and progress as two bars, its customer and manager,
 * and its notes once unfolded. Everything is read from the row, apart from the day counts, which
 * are reckoned here from the dates.
 */
import { daysLeftText } from '../foundation/records/validity'
import { diffDays } from '../foundation/text/dates'
import { fillCounts } from '../foundation/text/fillCounts'
import { useLanguage } from '../foundation/text/language'
import type { PortfolioRow } from './portfolioRows'
import { projectFormText } from './texts'

type TextKey = Parameters<typeof projectFormText>[1]

interface ProjectOverviewCardProps {
  row: PortfolioRow
  today: string
  /** Otherwise it has one line, and none on a phone. */
  open: boolean
}

/** When a project runs, how much of that is over, for whom it is and what is to be delivered. */
export function ProjectOverviewCard({ row, today, open }: ProjectOverviewCardProps) {
  const { lang } = useLanguage()
  // The count is optional, so the same helper serves plain labels and texts such as the number of
  // days.
  const text = (key: TextKey, n?: number) => fillCounts(projectFormText(lang, key), { n })
  const { start_date: start, end_date: end, customer_name, manager_name, notes } = row.project
  const { elapsedPct, progress } = row.schedule
  // Without an end it is -1, the same side of zero as an end that has passed, and both hide the
  // days left. On the last day it is 0, which still shows.
  const left = end ? diffDays(today, end) : -1

  // The percentage is both the width and the printed number. Anything above 100 is cut off by the
  // track, while the number still shows it in full.
  const bar = (key: TextKey, percent: number, colour: string) => (
    <span className="flex items-center gap-2 text-slate-600 text-xs">
      {text(key)}
      <span className="h-1.5 w-16 overflow-hidden rounded-full bg-slate-200">
        <span className={`block h-full rounded-full ${colour}`} style={{ width: `${percent}%` }} />
      </span>
      <bdi dir="ltr" className="text-slate-900">
        {percent}%
      </bdi>
    </span>
  )
  // An empty or missing name is returned as it is, and React then draws nothing, not even the
  // label.
  const named = (key: TextKey, name: string | null) =>
    name && (
      <span className="max-w-full truncate text-slate-900">
        <span className="text-slate-600">{text(key)}:</span> <bdi>{name}</bdi>
      </span>
    )

  // Both dates are needed for the period and the bars; with just one of them the card says there
  // are no dates. The length counts both ends, so 1 to 10 March is 10 days. An elapsed share of
  // null is drawn as 0. Notes keep their line breaks and are left out while folded.
  return (
    <section data-testid="prj-overview" className={`px-1 text-sm ${open ? '' : 'max-sm:hidden'}`}>
      <h3 className="sr-only">{text('schedule')}</h3>
      <div className={`flex flex-wrap items-center gap-x-5 gap-y-1 ${open ? '' : 'h-5 overflow-clip'}`}>
        {start && end ? (
          <>
            <span className="text-slate-900">
              <bdi dir="ltr" className="whitespace-nowrap">
                {start} → {end}
              </bdi>
              {` · ${text('days', diffDays(start, end) + 1)}`}
              {left >= 0 && ` · ${daysLeftText(left, lang)}`}
            </span>
            {bar('elapsed', elapsedPct ?? 0, 'bg-slate-500')}
            {bar('progress', progress, 'bg-brand')}
          </>
        ) : (
          <span className="text-slate-600">{text('no_dates')}</span>
        )}
        {named('customer', customer_name)}
        {named('manager', manager_name)}
      </div>
      {open && notes && (
        <p className="mt-1 whitespace-pre-wrap text-slate-900 [overflow-wrap:anywhere]">
          <span className="text-slate-600">{text('notes')}:</span> <bdi>{notes}</bdi>
        </p>
      )}
    </section>
  )
}
