import { riyadhDate, todayISO } from '../foundation/text/dates'

/** "اليوم", or the day and month: "05/03". */
export function dayLabel(instant: string | number): string {
  const [day, today] = [riyadhDate(instant), todayISO()]
  return day === today ? 'اليوم' : `${day.slice(8)}/${day.slice(5, 7)}`
}
