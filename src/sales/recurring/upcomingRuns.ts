import type { RecurringTemplate } from '../../foundation/backend/schema'
import { num } from '../../foundation/text/numbers'
import { oldestFirst, textOrder } from '../../foundation/text/order'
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

/** Whether a cycle passed during the last pause, and somebody left it out. What was due before is billed first. */
const isLeftOut = ({ paused_on, skip_before }: RecurringTemplate, date: string): boolean =>
  date > (paused_on ?? date) && date < (skip_before ?? '')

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
      cyclesThrough(template, horizon, max)
        .filter(({ date }) => !isLeftOut(template, date))
        .map(({ date }) => ({
          id: `${template.id} ${date}`,
          date,
          title: template.title,
          customer: template.customer_name,
          amount: num(template.total),
          mode: template.mode ?? 'remind',
          overdue: date < today,
        })),
    )
    .sort((a, b) => oldestFirst(a.date, b.date) || textOrder.compare(a.title, b.title))
}
