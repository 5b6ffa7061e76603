import { useLanguage } from '../text/language'
import { ColumnChart } from './ColumnChart'
import { dashboardText } from './texts'

const DAYS = ['day_0', 'day_1', 'day_2', 'day_3', 'day_4', 'day_5', 'day_6'] as const

/** How much happened on each day of the week, Sunday first. */
export function WeekdayChart({ counts }: { counts: readonly number[] }) {
  const { lang } = useLanguage()
  return <ColumnChart values={counts} names={DAYS.map(day => dashboardText(lang, day))} />
}
