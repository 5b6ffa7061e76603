import type { ProjectTask } from '../../foundation/backend/schema'
import { addDays } from '../../foundation/text/dates'

/** The columns of the calendar. */
export const WEEKDAY_LABELS = [
  { ar: 'سبت', en: 'Sat' },
  { ar: 'أحد', en: 'Sun' },
  { ar: 'اثنين', en: 'Mon' },
  { ar: 'ثلاثاء', en: 'Tue' },
  { ar: 'أربعاء', en: 'Wed' },
  { ar: 'خميس', en: 'Thu' },
  { ar: 'جمعة', en: 'Fri' },
]

export interface CalendarDay {
  date: string
  day: number
  inMonth: boolean
  isToday: boolean
  tasks: ProjectTask[]
}

export interface CalendarMonth {
  year: number
  /** 0 is January. */
  month0: number
}

export const monthOf = (date: string): CalendarMonth => ({
  year: Number(date.slice(0, 4)),
  month0: Number(date.slice(5, 7)) - 1,
})

export function shiftMonth({ year, month0 }: CalendarMonth, delta: number): CalendarMonth {
  const months = year * 12 + month0 + delta
  return { year: Math.floor(months / 12), month0: ((months % 12) + 12) % 12 }
}

/** The weeks of a month, from Saturday on. A task stands on the day when it is due, else on that when it begins. */
export function calendarWeeks({ year, month0 }: CalendarMonth, tasks: readonly ProjectTask[], today: string) {
  const first = new Date(Date.UTC(year, month0, 1))
  const lead = (first.getUTCDay() + 1) % 7
  const length = new Date(Date.UTC(year, month0 + 1, 0)).getUTCDate()

  const placed = new Map<string, ProjectTask[]>()
  for (const task of tasks) {
    const date = (task.due_date ?? task.start_date)?.slice(0, 10)
    if (!date || task.status === 'cancelled') continue
    const others = placed.get(date)
    if (others) others.push(task)
    else placed.set(date, [task])
  }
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
