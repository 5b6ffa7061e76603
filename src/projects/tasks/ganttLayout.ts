/*
 * Turns dated tasks into positions on a chart of days and turns drags on that chart back into
 * dates. `ganttLayout` picks the tasks with a date, finds the range that holds them together with
 * the project's own dates, and gives their bars in percent of it; `criticalPath` tells it which
 * bars to mark. Its `from` and `to` then go into `ganttScale`, which measures by the same
 * inclusive day count, so that months and ticks line up with the bars. A drag goes the other way,
 * from `pixelsToDays` to `shiftBar`. Dates are ISO text, so comparing them as text compares them
 * in time.
 */
import type { Project, ProjectTask } from '../../foundation/backend/schema'
import { addDays, addMonths, diffDays, MONTH_NAMES } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'
import { oneDecimal } from '../../foundation/text/numbers'
import { oldestFirst } from '../../foundation/text/order'

export interface GanttBar {
  id: string
  title: string
  start: string
  end: string
  progress: number
  /** In percent of the whole range. */
  left: number
  width: number
  late: boolean
  critical: boolean
}

/**
 * The part of a task that the chains need. `startOf` and `endOf` expect at least one of the two
 * dates: with neither, they would cut the text "null".
 */
type Scheduled = Pick<ProjectTask, 'id' | 'depends_on' | 'start_date' | 'due_date'>

/**
 * In percent, so that a short task in a long range can still be seen: one day of 200 would be 0.5.
 */
const MIN_WIDTH = 1.5
/**
 * In days and ascending, because the first step that fits is taken.
 */
const TICK_STEPS = [1, 2, 3, 7, 14, 30]
const MAX_TICKS = 24

/**
 * Can be zero or less when the end lies before the start; `dayCount` lifts that to 1.
 */
const daysOf = (from: string, to: string) => diffDays(from, to) + 1
const dayAfter = (date: string, days: number) => addDays(days, new Date(date))

/** A task with one date is a bar of that day. */
const startOf = ({ start_date, due_date }: Scheduled) => String(start_date ?? due_date).slice(0, 10)
const endOf = ({ start_date, due_date }: Scheduled) => String(due_date ?? start_date).slice(0, 10)

/** How many days something takes, the first and the last one included. */
export const dayCount = (start: string, end: string): number => Math.max(1, daysOf(start, end))

/** The longest chain of tasks that wait for each other, by the days that they take themselves. */
export function criticalPath(tasks: readonly Scheduled[]): string[] {
  const known = new Map(tasks.map(task => [task.id, task]))
  const chains = new Map<string, { days: number; before?: string }>()
  // Tasks that were begun. One that is open but has no chain yet is still on the path, so meeting
  // it again means a circle.
  const open = new Set<string>()
  let longest = { id: '', days: 0 }
  for (const task of tasks) {
    // What a task waits for comes first. In a circle it counts as nothing.
    const path = [task]
    // Walks down with a list of its own instead of calling itself, so a long chain can't exhaust
    // the call stack. The last task stays on the path until what it waits for has its chain.
    for (let current = path.at(-1); current; current = path.at(-1)) {
      open.add(current.id)
      const next = current.depends_on.find(id => known.has(id) && !chains.has(id) && !open.has(id))
      if (next) {
        path.push(known.get(next) as Scheduled)
        continue
      }
      path.pop()
      // An earlier task may have led here already, and its result stands.
      if (chains.has(current.id)) continue
      let best: { days: number; before?: string } = { days: 0 }
      for (const before of current.depends_on) {
        const days = chains.get(before)?.days ?? 0
        // Between equally long chains, the one named first stays.
        if (days > best.days) best = { days, before }
      }
      // A task of 5 days that waits for chains of 3 and 8 days gets 13, with the second as
      // `before`.
      chains.set(current.id, { ...best, days: best.days + dayCount(startOf(current), endOf(current)) })
    }
    const days = chains.get(task.id)?.days ?? 0
    if (days > longest.days) longest = { id: task.id, days }
  }
  const path: string[] = []
  // Goes back from the last task and puts each in front, so the path reads from first to last.
  // With no tasks the id is empty and the loop doesn't start.
  for (let id: string | undefined = longest.id; id; id = chains.get(id)?.before) path.unshift(id)
  // A single task waits for nothing here, so it is no path.
  return path.length > 1 ? path : []
}

/** Where the tasks of a project lie on a scale of days. */
export function ganttLayout(project: Pick<Project, 'start_date' | 'end_date'>, tasks: ProjectTask[], today: string) {
  const live = tasks.filter(({ status }) => status !== 'cancelled')
  const scheduled = live.filter(({ start_date, due_date }) => start_date || due_date)
  const unscheduled = live.length - scheduled.length
  // `ganttScale` takes these nulls and answers with empty lists.
  if (scheduled.length === 0) return { bars: [], from: null, to: null, todayPct: null, unscheduled, conflicts: [] }

  const starts = scheduled.map(startOf)
  const ends = scheduled.map(endOf)
  // Tasks outside the project's dates widen the range, so that no bar starts before its left edge.
  const from = [project.start_date ?? starts[0], ...starts].sort()[0]
  const to = [project.end_date ?? ends[0], ...ends].sort().at(-1) as string
  const span = dayCount(from, to)
  const percent = (days: number) => oneDecimal((days / span) * 100)

  const endsOf = new Map(scheduled.map((task, at) => [task.id, ends[at]]))
  // Ending on the day when the next task starts is no conflict. A task that is cancelled or has no
  // date isn't in `endsOf`; its empty text is never greater, so it raises none.
  const conflicts = scheduled.flatMap((task, at) =>
    task.depends_on.filter(id => (endsOf.get(id) ?? '') > starts[at]).map(id => ({ task: task.id, depends_on: id })),
  )
  const critical = new Set(criticalPath(scheduled))
  const bars = scheduled.map(({ id, title, status, progress }, at): GanttBar => {
    const [start, end] = [starts[at], ends[at]]
    return {
      id,
      title,
      start,
      end,
      progress: status === 'done' ? 100 : progress,
      left: percent(diffDays(from, start)),
      width: Math.max(MIN_WIDTH, percent(daysOf(start, end))),
      late: status === 'open' && end < today,
      critical: critical.has(id),
    }
  })
  const place = ({ start, end }: GanttBar) => start + end
  // Sorted last, since `starts` and `ends` are read by the place in `scheduled` until here.
  bars.sort((a, b) => oldestFirst(place(a), place(b)))
  const todayPct = today >= from && today <= to ? percent(diffDays(from, today)) : null
  return { bars, from, to, todayPct, unscheduled, conflicts }
}

/** The months and days above the bars. */
export function ganttScale(from: string | null, to: string | null, lang: Lang) {
  const months: { label: string; left: number; width: number }[] = []
  const ticks: { date: string; left: number; label: string }[] = []
  if (!from || !to) return { months, ticks }
  const span = dayCount(from, to)
  const percent = (days: number) => oneDecimal((days / span) * 100)

  // From March 20 to April 10, 22 days, March gets 12 days and April 10, so April begins at 54.5
  // percent. The last month is cut at `to`, and the day after it ends the loop.
  for (let start = from; start <= to; ) {
    const next = addMonths(`${start.slice(0, 7)}-01`, 1) ?? ''
    const last = next <= to ? dayAfter(next, -1) : to
    months.push({
      label: `${MONTH_NAMES[lang][Number(start.slice(5, 7)) - 1]} ${start.slice(0, 4)}`,
      left: percent(diffDays(from, start)),
      width: percent(daysOf(start, last)),
    })
    start = dayAfter(last, 1)
  }
  // 60 days would make 60 or 30 ticks with the first two steps, so every third day gets one: 20.
  // Above 720 days the step stays 30 and there are more than 24.
  const step = TICK_STEPS.find(days => span / days <= MAX_TICKS) ?? 30
  for (let day = 0; day < span; day += step) {
    const date = dayAfter(from, day)
    ticks.push({ date, left: percent(day), label: String(Number(date.slice(8))) })
  }
  return { months, ticks }
}

export type DragMode = 'move' | 'resize-start' | 'resize-end'

/** The dates of a bar that somebody moved, or pulled at one end, by some days. */
export function shiftBar({ start, end }: Pick<GanttBar, 'start' | 'end'>, delta: number, mode: DragMode) {
  // Rounded once, so a moved bar keeps its length.
  const days = Math.round(delta)
  const first = mode === 'resize-end' ? start : dayAfter(start, days)
  const last = mode === 'resize-start' ? end : dayAfter(end, days)
  // An end that is pulled past the other one stops there and leaves a bar of one day: the start of
  // March 5–8, pulled by 5 days, becomes March 8.
  return {
    start_date: mode === 'resize-start' && first > end ? end : first,
    due_date: mode === 'resize-end' && last < start ? start : last,
  }
}

/**
 * 50 pixels on a track of 1000 that shows 40 days are 2 days. A track without width gives 0, and
 * `|| 0` also turns NaN and -0 into a plain 0.
 */
export const pixelsToDays = (pixels: number, trackWidth: number, span: number): number =>
  trackWidth > 0 ? Math.round((pixels / trackWidth) * span) || 0 : 0
