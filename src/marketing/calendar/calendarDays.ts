import { addDays, shiftMonth } from '../../foundation/text/dates'
import { codeOrder, oldestFirst } from '../../foundation/text/order'
import type { CalendarRows } from '../jsonColumns'

export type CalendarMode = 'month' | 'week'
export type CalendarKind = 'campaign' | 'content' | 'task'

export interface CalendarItem {
  kind: CalendarKind
  id: string
  title: string
  from: string
  to: string
}

const later = (day: string, days: number) => addDays(days, new Date(day))

/** The days that a page of the calendar shows: a week, or the six weeks around a month. They begin on Sundays. */
export function calendarDays(anchor: string, mode: CalendarMode): string[] {
  const first = mode === 'week' ? anchor : `${anchor.slice(0, 7)}-01`
  const sunday = later(first, -new Date(first).getUTCDay())
  return Array.from({ length: mode === 'week' ? 7 : 42 }, (_, at) => later(sunday, at))
}

/** The day by which another page is found: some weeks on, or the first of a month. */
export function calendarStep(anchor: string, mode: CalendarMode, steps: number): string {
  return mode === 'week' ? later(anchor, 7 * steps) : `${shiftMonth(anchor.slice(0, 7), steps)}-01`
}

export const itemsOnDay = (items: readonly CalendarItem[], day: string): CalendarItem[] =>
  items.filter(({ from, to }) => from <= day && day <= to)

/** What marketing has on its days, in their order. A campaign with one date alone stands on that day. */
export function calendarItems({ campaigns, content, tasks }: CalendarRows): CalendarItem[] {
  const item = (kind: CalendarKind, id: string, title: string, from: string | null, to = from): CalendarItem[] =>
    from && to ? [{ kind, id, title, from, to }] : []
  return [
    ...campaigns.flatMap(({ id, name, start_date, end_date }) =>
      item('campaign', id, name, start_date ?? end_date, end_date ?? start_date),
    ),
    ...content.flatMap(({ id, title, publish_date }) => item('content', id, title, publish_date)),
    ...tasks.flatMap(({ id, title, due_date }) => item('task', id, title, due_date)),
  ].sort((a, b) => oldestFirst(a.from, b.from) || codeOrder(a.title, b.title))
}
