import { num } from '../text/numbers'
import { FittingFigure } from './FittingFigure'
import { deltaText, isGoodDelta } from './trend'

interface HeroKpiProps {
  title: string
  value: string | number
  /** The change in percent. */
  delta?: number | null
  goodUp?: boolean
  caption?: string
  /** The trend behind the figure: numbers, or points that hold one. */
  series?: readonly (number | { value: unknown })[]
  chips?: readonly (readonly [label: string, value: string | number])[]
  testId?: string
}

/** The headline of a dashboard: its one most important figure. */
export function HeroKpi({
  title,
  value,
  delta,
  goodUp = true,
  caption,
  series = [],
  chips = [],
  testId,
}: HeroKpiProps) {
  const change = deltaText(delta)
  return (
    <section
      data-testid={testId}
      className="@container grid gap-4 overflow-hidden rounded-2xl p-5 text-white"
      style={{ background: 'linear-gradient(135deg, #2A1B9A, #4A2FE0 55%, #2F6FD0)' }}
    >
      <div className="flex flex-wrap items-end gap-x-8 gap-y-3">
        <div className="grid min-w-0 gap-1">
          <h2 className="text-sm leading-5">{title}</h2>
          <p className="text-3xl font-semibold leading-10">
            <FittingFigure value={value} />
          </p>
          {(change || caption) && (
            <p className="flex flex-wrap items-center gap-2 text-sm leading-6">
              {change && (
                <span
                  dir="ltr"
                  className={`rounded-full px-2 text-xs font-medium leading-5 ${isGoodDelta(delta, goodUp) ? 'bg-white text-brand-dark' : 'bg-rose-100 text-rose-800'}`}
                >
                  {change}
                </span>
              )}
              {caption}
            </p>
          )}
        </div>
        <HeroTrend values={series.map(point => num(typeof point === 'number' ? point : point.value))} />
      </div>
      {chips.length > 0 && (
        <ul className="flex flex-wrap gap-2">
          {chips.map(([label, figure]) => (
            <li key={label} className="rounded-full bg-black/15 px-3 text-xs leading-6">
              {label}{' '}
              <bdi dir="ltr" className="font-semibold">
                {figure}
              </bdi>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}

function HeroTrend({ values }: { values: number[] }) {
  const top = Math.max(0, ...values)
  if (values.length < 2 || top === 0) return null
  const line = values.map((value, at) => `${(at / (values.length - 1)) * 300},${58 - (value / top) * 52}`).join(' ')
  return (
    <svg aria-hidden viewBox="0 0 300 60" preserveAspectRatio="none" className="h-16 min-w-40 flex-1 basis-52">
      <polygon points={`0,60 ${line} 300,60`} fill="#fff" fillOpacity={0.14} />
      <polyline points={line} fill="none" stroke="#fff" strokeWidth={2} vectorEffect="non-scaling-stroke" />
    </svg>
  )
}
