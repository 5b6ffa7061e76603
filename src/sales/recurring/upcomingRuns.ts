import type { RecurringTemplate } from '../../foundation/backend/schema'
import { num } from '../../foundation/text/numbers'
import { cyclesThrough, isTemplateActive, shiftIsoDate } from './schedule'

/** An invoice that will come, or should have come. */
export interface UpcomingRun {
  id: string
  date: string
  title: string
  customer: string
  amount: number
  mode: 'remind' | 'auto'
  overdue: boolean
}

const byName = new Intl.Collator()

/** The invoices of the coming days, those that are due first; of each template at most `max`. */
export function upcomingRuns(
  templates: readonly RecurringTemplate[],
  today: string,
  days = 90,
  max = 60,
): UpcomingRun[] {
  const horizon = shiftIsoDate(today, days) ?? today
  return templates
    .filter(isTemplateActive)
    .flatMap(template =>
      cyclesThrough(template, horizon, max).map(({ date }) => ({
        id: `${template.id} ${date}`,
        date,
        title: template.title,
        customer: template.customer_name,
        amount: num(template.total),
        mode: template.mode ?? 'remind',
        overdue: date < today,
      })),
    )
    .sort((a, b) => byName.compare(a.date, b.date) || byName.compare(a.title, b.title))
}
