import { groupBy } from '../../foundation/perList.ts'
import { oldestFirst, textOrder } from '../../foundation/text/order.ts'
import { isByHand, type ShownDay } from '../storedDays.ts'
import { workingDay } from '../workingDay.ts'
import type { ShiftHours } from '../workShift.ts'
import { deviceLocalTime } from './deviceLog.ts'

interface Punch {
  id: string
  device_id: string
  device_user_id: string
  punched_at: string
  /** Who had the number on that day, where it passed on. */
  employee_id?: string | null
  /** Made no day yet. */
  fresh?: boolean
}

export interface PunchDayPlan<Person> {
  emp: Person
  date: string
  /** Where the day began, and under which number. */
  device_id: string
  device_user_id: string
  inn: string
  /** Empty while only one press is known. */
  out: string
  /** All presses of the day, also those that were merged. */
  ids: string[]
  single: boolean
  /** Whether any of them is new, or the day was recorded from another one on: yesterday's check-out, as a late log shows. */
  fresh: boolean
}

const MINUTE_MS = 60_000
/** Sooner nobody leaves again. */
const SHORTEST_DAY_MIN = 5

/** The number of somebody on a terminal. */
export const numberOf = (punch: Pick<Punch, 'device_id' | 'device_user_id' | 'employee_id'>) =>
  [punch.device_id, punch.device_user_id, ...(punch.employee_id ? [punch.employee_id] : [])].join('/')

/**
 * The days that presses come to: the first one of a day is its check-in, the last one its check-out. A day is planned from
 * all its presses, also those that made it before.
 */
export function planPunchDays<Person extends { id: string; name: string }>({
  punches,
  maps,
  tz,
  shiftOn,
  dayOf = () => undefined,
  dedupeMin = 2,
}: {
  punches: readonly Punch[]
  /** Who has which number, by `numberOf`. */
  maps: ReadonlyMap<string, Person>
  /** The clocks of the terminals, in minutes from UTC. */
  tz: Record<string, number | undefined>
  shiftOn: (person: Person, date: string) => ShiftHours | null
  /** What is recorded: he can have come past the terminals. */
  dayOf?: (person: Person, date: string) => ShownDay | undefined
  dedupeMin?: number
}): { plans: PunchDayPlan<Person>[]; unmapped: Punch[]; unmappedUsers: string[] } {
  const unmapped = punches.filter(punch => !maps.has(numberOf(punch)))
  const plans: PunchDayPlan<Person>[] = []

  const pressed = punches
    .flatMap(punch => {
      const emp = maps.get(numberOf(punch))
      const clock = deviceLocalTime(punch.punched_at, tz[punch.device_id])
      return emp ? [{ ...punch, ...clock, emp, instant: Date.parse(punch.punched_at) }] : []
    })
    .sort((one, other) => one.instant - other.instant)
  for (const [, own] of groupBy(pressed, ({ emp }) => emp.id)) {
    const { emp } = own[0]
    const cameOn = (date: string) => dayOf(emp, date)?.check_in?.slice(11, 16)
    const days = new Map<string, typeof own>()
    /** The last press that counted on each terminal, and the day that it went into. */
    const lastOn = new Map<string, { instant: number; day: typeof own }>()
    const merged = new Map<typeof own, typeof own>()
    for (const punch of own) {
      const last = lastOn.get(punch.device_id)
      if (last && punch.instant - last.instant < dedupeMin * MINUTE_MS) {
        merged.set(last.day, [...(merged.get(last.day) ?? []), punch])
        continue
      }
      const date = workingDay(
        punch.date,
        punch.time,
        day => shiftOn(emp, day),
        day => days.get(day)?.[0].time ?? cameOn(day),
      )
      const day = days.get(date) ?? []
      days.set(date, day)
      day.push(punch)
      lastOn.set(punch.device_id, { instant: punch.instant, day })
    }
    for (const [date, day] of days) {
      const [first, last] = [day[0], day[day.length - 1]]
      const single = last.instant - first.instant < SHORTEST_DAY_MIN * MINUTE_MS
      const all = [...day, ...(merged.get(day) ?? [])]
      const recorded = dayOf(emp, date)
      const beganOtherwise = recorded !== undefined && !isByHand(recorded) && cameOn(date) !== first.time
      plans.push({
        emp,
        date,
        device_id: first.device_id,
        device_user_id: first.device_user_id,
        inn: first.time,
        out: single ? '' : last.time,
        single,
        ids: all.map(({ id }) => id),
        fresh: beganOtherwise || all.some(({ fresh }) => fresh),
      })
    }
  }
  plans.sort((one, other) => oldestFirst(one.date, other.date) || textOrder.compare(one.emp.name, other.emp.name))
  return { plans, unmapped, unmappedUsers: [...new Set(unmapped.map(numberOf))] }
}
