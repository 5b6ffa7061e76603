import { MonthLabels } from '../../foundation/kit/dashboard/chartParts'
import { EmptyNote } from '../../foundation/kit/EmptyNote'
import type { SeriesPoint } from '../../foundation/reports/series'
import { formatInt, SAR } from '../../foundation/text/numbers'

interface MonthGroupsProps {
  /** Each of the same months; the first one is drawn strongest. */
  series: { name: string; points: readonly SeriesPoint[] }[]
}

const COLOURS = ['#4A2FE0', '#9C85FF', '#F59E9E']
const LINES = [1, 0.75, 0.5, 0.25, 0]

/** The next round figure: 1, 2, 4 or 8 and noughts, so that its quarters are round too. */
function roundUp(value: number): number {
  const unit = 10 ** Math.floor(Math.log10(value))
  return unit * ([1, 2, 4, 8].find(step => step * unit >= value) ?? 10)
}

/** Amounts of several kinds side by side, month by month. Time runs left to right in both languages. */
export function MonthGroups({ series }: MonthGroupsProps) {
  const highest = Math.max(0, ...series.flatMap(({ points }) => points.map(({ value }) => value)))
  if (highest === 0) return <EmptyNote />
  const top = roundUp(highest)
  const months = series[0].points

  return (
    <>
      <ul className="mb-3 flex flex-wrap gap-x-4 gap-y-1 text-sm text-slate-600">
        {series.map(({ name }, at) => (
          <li key={name} className="flex items-center gap-1.5">
            <span aria-hidden className="size-2.5 rounded-sm" style={{ background: COLOURS[at] }} />
            {name}
          </li>
        ))}
      </ul>
      <div dir="ltr" className="@container grid grid-cols-[auto_minmax(0,1fr)] gap-x-2">
        <div aria-hidden className="relative grid h-44 text-right text-[11px] leading-4 text-slate-600">
          {LINES.map(part => (
            <span key={part} className="col-start-1 row-start-1" style={{ paddingTop: `${(1 - part) * 10}rem` }}>
              {formatInt(top * part)}
            </span>
          ))}
        </div>
        <div className="relative my-2 h-40">
          {LINES.map(part => (
            <span
              key={part}
              aria-hidden
              className={`absolute inset-x-0 border-t ${part === 0 ? 'border-slate-300' : 'border-dashed border-slate-200'}`}
              style={{ top: `${(1 - part) * 100}%` }}
            />
          ))}
          <ul className="absolute inset-0 flex">
            {months.map(({ key }, month) => (
              <li key={key} className="flex flex-1 items-end justify-center gap-0.5 px-1">
                {series.map(({ name, points }, at) => (
                  <span
                    key={name}
                    role="img"
                    aria-label={`${key} ${name}: ${SAR(points[month].value)}`}
                    title={`${key} ${name}: ${SAR(points[month].value)}`}
                    className="max-w-5 flex-1 rounded-t-sm"
                    style={{ height: `${(Math.max(0, points[month].value) / top) * 100}%`, background: COLOURS[at] }}
                  />
                ))}
              </li>
            ))}
          </ul>
        </div>
        <div className="col-start-2">
          <MonthLabels
            everySecond="narrow"
            months={months.map(({ key }, at) => ({ key, left: ((at + 0.5) / months.length) * 100 }))}
          />
        </div>
      </div>
    </>
  )
}
