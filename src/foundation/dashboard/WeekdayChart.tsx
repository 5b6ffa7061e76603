import { WEEKDAY_NAMES } from '../text/dates'
import { useLanguage } from '../text/language'
import { ColumnChart } from './ColumnChart'

/** How much happened on each day of the week, Sunday first. */
export function WeekdayChart({ counts }: { counts: readonly number[] }) {
  const { lang } = useLanguage()
  return <ColumnChart values={counts} names={WEEKDAY_NAMES[lang]} />
}
