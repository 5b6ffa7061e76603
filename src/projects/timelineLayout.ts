import type { Project } from '../foundation/backend/schema'
import { addMonths, diffDays, MONTH_NAMES } from '../foundation/text/dates'
import type { Lang } from '../foundation/text/language'

interface Dated {
  project: Pick<Project, 'start_date' | 'end_date'>
}

const MAX_TICKS = 48

/** Where projects with both dates lie on a common scale, in percent of its width. */
export function timelineLayout<Row extends Dated>(rows: readonly Row[], today: string, lang: Lang) {
  const dated = rows.flatMap(row => {
    const { start_date: start, end_date: end } = row.project
    return start && end && end >= start ? [{ row, start, end }] : []
  })
  const days = [today, ...dated.flatMap(({ start, end }) => [start, end])].sort()
  const [from, to] = [days[0], days[days.length - 1]]
  const span = diffDays(from, to) + 1
  const placeOf = (date: string) => (diffDays(from, date) / span) * 100

  const ticks: { at: number; label: string }[] = []
  let month = addMonths(`${from.slice(0, 7)}-01`, 1)
  while (month && month <= to && ticks.length < MAX_TICKS) {
    const number = Number(month.slice(5, 7))
    const name = MONTH_NAMES[lang][number - 1]
    ticks.push({ at: placeOf(month), label: number === 1 ? `${name} ${month.slice(0, 4)}` : name })
    month = addMonths(month, 1)
  }
  return {
    ticks,
    today: placeOf(today),
    bars: dated.map(({ row, start, end }) => ({
      row,
      left: placeOf(start),
      width: Math.max(1.2, ((diffDays(start, end) + 1) / span) * 100),
    })),
  }
}
