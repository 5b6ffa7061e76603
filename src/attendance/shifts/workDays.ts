/*
 * Translates between a list of work days and the preset week it stands for, and writes day numbers
 * as weekday names in the chosen language. The table of presets is the one source for both
 * directions.
 */
import { joinNames } from '../../foundation/text/joinNames'
import type { Bilingual, Lang } from '../../foundation/text/language'

/** The weeks that companies work, to choose from. 0 is Sunday. */
export const WORK_DAY_PRESETS = {
  sun_thu: { days: [0, 1, 2, 3, 4], ar: 'الأحد – الخميس', en: 'Sun – Thu' },
  sat_thu: { days: [6, 0, 1, 2, 3, 4], ar: 'السبت – الخميس (6 أيام)', en: 'Sat – Thu (6 days)' },
  sun_fri: { days: [0, 1, 2, 3, 4, 5], ar: 'الأحد – الجمعة', en: 'Sun – Fri' },
  mon_fri: { days: [1, 2, 3, 4, 5], ar: 'الإثنين – الجمعة', en: 'Mon – Fri' },
  mon_sat: { days: [1, 2, 3, 4, 5, 6], ar: 'الإثنين – السبت', en: 'Mon – Sat' },
  sat_wed: { days: [6, 0, 1, 2, 3], ar: 'السبت – الأربعاء', en: 'Sat – Wed' },
  all: { days: [0, 1, 2, 3, 4, 5, 6], ar: 'كل الأيام', en: 'Every day' },
} satisfies Record<string, Bilingual & { days: number[] }>

type WorkDays = keyof typeof WORK_DAY_PRESETS
const presets = Object.keys(WORK_DAY_PRESETS) as WorkDays[]

/** The preset with these days; none for a week that nobody can choose here. */
export const presetOfWorkDays = (worked: readonly number[]): WorkDays | undefined =>
  presets.find(key => {
    const days: number[] = WORK_DAY_PRESETS[key].days
    // The order does not matter: [0, 1, 2, 3, 4, 6] is sat_thu, though its list starts with 6. As
    // a preset repeats no day, equal lengths also rule out a list with repeats.
    return days.length === worked.length && days.every(day => worked.includes(day))
  })

export const daysOfPreset = (chosen: unknown): number[] | undefined => {
  // Compared rather than looked up, because the choice can be any value; an unknown one gives
  // undefined.
  const preset = presets.find(key => key === chosen)
  return preset && WORK_DAY_PRESETS[preset].days
}

/**
 * 4 January 2026, a Sunday, so adding the day number lands on the right weekday: 3 gives 7
 * January, a Wednesday.
 */
const SUNDAY = Date.UTC(2026, 0, 4)
const DAY_MS = 86_400_000

export function weekdayNames(days: readonly number[], lang: Lang): string {
  // Has to be UTC like SUNDAY; in a zone west of it, midnight would still be the day before.
  const { format } = new Intl.DateTimeFormat(lang, { weekday: 'long', timeZone: 'UTC' })
  return joinNames(
    days.map(day => format(SUNDAY + day * DAY_MS)),
    lang,
  )
}
