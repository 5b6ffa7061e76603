import { useMemo } from 'react'
import { DashCard } from '../foundation/dashboard/DashCard'
import { ScrollArea } from '../foundation/kit/screens/ScrollArea'
import { useGrowing } from '../foundation/lists/pages/useGrowing'
import { useLanguage } from '../foundation/text/language'
import type { PortfolioRow } from './portfolioRows'
import { projectFormText } from './texts'
import { timelineLayout } from './timelineLayout'

interface ProjectsTimelineProps {
  rows: PortfolioRow[]
  today: string
  onOpen: (id: string) => void
}

const COLOURS = {
  green: ['bg-emerald-200', 'bg-emerald-600'],
  amber: ['bg-amber-200', 'bg-amber-500'],
  red: ['bg-rose-200', 'bg-rose-600'],
}

/** When each project runs, beside the others. Time goes to the right in both languages. */
export function ProjectsTimeline({ rows, today, onOpen }: ProjectsTimelineProps) {
  const { lang } = useLanguage()
  const { bars, ticks, today: now } = useMemo(() => timelineLayout(rows, today, lang), [rows, today, lang])
  const [shown, end] = useGrowing(30)

  return (
    <DashCard testId="projects-timeline" title={projectFormText(lang, 'timeline')}>
      <p className="mb-3 text-slate-600 text-sm">
        {projectFormText(lang, bars.length > 0 ? 'timeline_hint' : 'timeline_none')}
      </p>
      {bars.length > 0 && (
        <ScrollArea dir="ltr" className="max-h-96">
          <div className="relative min-w-160">
            <div className="relative ms-48 h-6 text-slate-600 text-xs">
              {ticks.map(({ at, label }) => (
                <span key={at} className="absolute whitespace-nowrap" style={{ left: `${at}%` }}>
                  {label}
                </span>
              ))}
            </div>
            <div aria-hidden className="pointer-events-none absolute inset-y-0 right-0 left-48">
              {ticks.map(({ at }) => (
                <span key={at} className="absolute inset-y-0 w-px bg-slate-100" style={{ left: `${at}%` }} />
              ))}
              <span
                data-testid="timeline-today"
                className="absolute inset-y-0 z-1 w-px bg-rose-600"
                style={{ left: `${now}%` }}
              />
            </div>
            {bars.slice(0, shown).map(({ row, left, width }) => {
              const name = `${row.code} · ${row.name}`
              const [light, dark] = COLOURS[row.health]
              return (
                <button
                  key={row.id}
                  type="button"
                  data-testid={`timeline-row-${row.id}`}
                  onClick={() => onOpen(row.id)}
                  className="relative flex h-9 w-full cursor-pointer items-center rounded-md text-start hover:bg-slate-50/60 focus-visible:-outline-offset-2"
                >
                  <span title={name} className="flex w-48 shrink-0 items-baseline gap-1 pe-3 text-sm">
                    <b className="shrink-0 font-mono font-semibold text-xs">{row.code}</b> ·{' '}
                    <bdi className="truncate">{row.name}</bdi>
                  </span>
                  <span className="relative h-4 grow">
                    <span
                      data-testid={`timeline-bar-${row.id}`}
                      className={`absolute inset-y-0 overflow-hidden rounded-full ${light}`}
                      style={{ left: `${left}%`, width: `${width}%` }}
                    >
                      <span className={`block h-full ${dark}`} style={{ width: `${row.schedule.progress}%` }} />
                    </span>
                  </span>
                </button>
              )
            })}
            {bars.length > shown && <div ref={end} className="h-24" />}
          </div>
        </ScrollArea>
      )}
    </DashCard>
  )
}
