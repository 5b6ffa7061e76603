/*
 * Works out the week ahead for a phone: seven days with their hours, leave, holiday and overtime,
 * the sites open today, and the next season that gives its owner other hours. phoneWeek takes the
 * shift of each date from shiftOnOf, and nextSeason asks it again for the first day of coming
 * periods until one fits.
 */
import { oldestFirst } from '../../foundation/text/order.ts'
import { openSites } from '../checkIn/openSites.ts'
import { isWorkDay, shiftWindow, weekdayOfIso } from '../workShift.ts'
import { isValidPolygon } from '../zoneMath.ts'
import { freeDay, type PhoneOwner, shiftOnOf } from './phoneDay.ts'

const DAY_MS = 24 * 3_600_000

/** What changes somebody's days, beside his shifts. */
export interface WeekChanges {
  holidays: { name: string; from: string; to: string }[]
  overtime: { date: string; minutes: number; source: 'employee' | 'supervisor' }[]
}

/** The next seven days of a phone's owner, from today on, and shorter hours that are to come. */
export function phoneWeek(owner: PhoneOwner, { holidays, overtime }: WeekChanges) {
  const today = owner.now.slice(0, 10)
  const shiftOn = shiftOnOf(owner)
  const days = Array.from({ length: 7 }, (_, after) => {
    // A bare date parses as midnight UTC and toISOString answers in UTC, so adding whole days
    // can't slip to a neighbouring date, whatever the local time zone is.
    const date = new Date(Date.parse(today) + after * DAY_MS).toISOString().slice(0, 10)
    const shift = shiftOn(date)
    const asked = overtime.find(row => row.date === date)
    return {
      date,
      dow: weekdayOfIso(date),
      start: shift?.start_time ?? null,
      end: shift?.end_time ?? null,
      break: shift?.break_minutes ?? 0,
      work: isWorkDay(shift, date),
      holiday: holidays.find(({ from, to }) => from <= date && date <= to)?.name ?? null,
      leave: freeDay(owner, date, shift)?.kind === 'leave',
      ramadan: Boolean(shift?._ramadan),
      remote: owner.remote.includes(date),
      ot_minutes: asked?.minutes ?? 0,
      ot_source: asked?.source ?? null,
    }
  })
  const sites = openSites(owner.sites, owner.employee.id, today)
  return {
    days,
    ramadan_next: nextSeason(owner, today),
    sites: sites.map(({ name, radius_m, polygon }) => ({ name, radius_m: isValidPolygon(polygon) ? null : radius_m })),
  }
}

/** The next season that changes his own hours. */
function nextSeason(owner: PhoneOwner, today: string) {
  const shiftOn = shiftOnOf(owner)
  // A season that begins today is no longer coming. The filter makes a new array, so the sort
  // below leaves the owner's periods in their order.
  const coming = owner.periods.filter(({ date_from }) => date_from > today)
  for (const { name, date_from, date_to } of coming.sort((a, b) => oldestFirst(a.date_from, b.date_from))) {
    const shift = shiftOn(date_from)
    const hours = shiftWindow(shift)
    if (hours && shift?._ramadan === name) {
      // Minutes become hours with one decimal: 375 / 6 = 62.5, rounded to 63, gives 6.3.
      return { name, from: date_from, to: date_to, hours: Math.round((hours.end - hours.start) / 6) / 10 }
    }
  }
  return null
}
