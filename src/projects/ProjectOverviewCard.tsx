import { diffDays } from '../foundation/text/dates'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import type { PortfolioRow } from './portfolioRows'
import { projectFormText } from './texts'

type TextKey = Parameters<typeof projectFormText>[1]

/** When a project runs, how much of that is over, for whom it is and what is to be delivered. */
export function ProjectOverviewCard({ row, today }: { row: PortfolioRow; today: string }) {
  const { lang } = useLanguage()
  const text = (key: TextKey, n?: number) => fillTemplate(projectFormText(lang, key), { n })
  const { start_date: start, end_date: end, customer_name, manager_name, notes } = row.project
  const { elapsedPct, progress } = row.schedule
  const left = end ? diffDays(today, end) : -1

  const bar = (key: TextKey, percent: number, colour: string) => (
    <span className="flex items-center gap-2 text-slate-600 text-xs max-sm:hidden">
      {text(key)}
      <span className="h-1.5 w-16 overflow-hidden rounded-full bg-slate-200">
        <span className={`block h-full rounded-full ${colour}`} style={{ width: `${percent}%` }} />
      </span>
      <bdi dir="ltr" className="text-slate-900">
        {percent}%
      </bdi>
    </span>
  )
  const people = (
    [
      ['customer', customer_name],
      ['manager', manager_name],
    ] as const
  ).filter(([, name]) => name)

  return (
    <section
      data-testid="prj-overview"
      className="grid grid-cols-1 gap-0.5 px-1 text-sm lg:flex lg:items-start lg:gap-5"
    >
      <div className="flex flex-wrap items-center gap-x-5 gap-y-0.5 lg:shrink-0">
        <h3 className="sr-only">{text('schedule')}</h3>
        {start && end ? (
          <>
            <span className="text-slate-900">
              <bdi dir="ltr" className="whitespace-nowrap">
                {start} → {end}
              </bdi>
              {` · ${text('days', diffDays(start, end) + 1)}`}
              {left >= 0 && ` · ${text('days_left', left)}`}
            </span>
            {bar('elapsed', elapsedPct ?? 0, 'bg-slate-500')}
            {bar('progress', progress, 'bg-brand')}
          </>
        ) : (
          <span className="text-slate-600">{text('no_dates')}</span>
        )}
      </div>
      {(people.length > 0 || notes) && (
        <details className="group min-w-0 text-slate-700">
          <summary className="cursor-pointer truncate marker:text-slate-400">
            {people.map(([key, name]) => (
              <span key={key} className="me-4">
                <span className="text-slate-600">{text(key)}:</span> <bdi>{name}</bdi>
              </span>
            ))}
            {notes && (
              <span className="group-open:hidden">
                <span className="text-slate-600">{text('notes')}:</span> <bdi>{notes}</bdi>
              </span>
            )}
          </summary>
          {notes && (
            <p dir="auto" className="mt-1 whitespace-pre-wrap [overflow-wrap:anywhere]">
              {notes}
            </p>
          )}
        </details>
      )}
    </section>
  )
}
