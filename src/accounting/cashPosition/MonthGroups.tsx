import type { SeriesPoint } from '../../foundation/charts/series'
import { monthName } from '../../foundation/dashboard/chartParts'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'

// The figures don't wait for the code that draws them.
const MoneyBars = lazyScreen(() => import('../../foundation/charts/MoneyBars'), 'MoneyBars', null)

const COLOURS = ['#4A2FE0', '#9C85FF', '#F59E9E']

interface MonthGroupsProps {
  /** Each of the same months; the first one is drawn strongest. */
  series: { name: string; points: readonly SeriesPoint[] }[]
}

/** Amounts of several kinds side by side, month by month. */
export function MonthGroups({ series }: MonthGroupsProps) {
  const { lang } = useLanguage()
  if (series.every(({ points }) => points.every(({ value }) => value === 0))) return <EmptyNote />
  return (
    <div className="h-60">
      <MoneyBars
        periods={series[0].points.map(({ key }, month) => ({
          label: monthName(key, lang),
          amounts: series.map(({ points }) => points[month].value),
        }))}
        kinds={series.map(({ name }, at) => ({ name, colour: COLOURS[at] }))}
      />
    </div>
  )
}
