import type { ProjectTask } from '../../foundation/backend/schema'
import { groupBy } from '../../foundation/perList'
import { addDays, diffDays, shiftMonth } from '../../foundation/text/dates'

export interface CalendarDay {
  date: string
  day: number
  inMonth: boolean
  isToday: boolean
  tasks: ProjectTask[]
}

/** The weeks of a month, "YYYY-MM", from Saturday on. A task stands on the day when it is due, else on that when it begins. */
export function calendarWeeks(month: string, tasks: readonly ProjectTask[], today: string) {
  const first = new Date(month)
  const lead = (first.getUTCDay() + 1) % 7
  const length = diffDays(month, shiftMonth(month, 1))

  const placed = groupBy(
    tasks.filter(({ status }) => status !== 'cancelled'),
    task => (task.due_date ?? task.start_date ?? '').slice(0, 10),
  )
  const dayAt = (place: number): CalendarDay => {
    const date = addDays(place - lead, first)
    return {
      date,
      day: Number(date.slice(8)),
      isToday: date === today,
      tasks: placed.get(date) ?? [],
      inMonth: place >= lead && place < lead + length,
    }
  }
  return Array.from({ length: Math.ceil((lead + length) / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_, day) => dayAt(week * 7 + day)),
  )
}
