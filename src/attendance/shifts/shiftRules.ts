/*
 * Turns what was typed for a shift into the values to store, and finds the first fault that keeps
 * it from being saved. The check runs on the converted times, so what is judged is what would be
 * stored. The faults of shiftIssues come first, then the minutes, then the break.
 */
import type { WorkShift } from '../../foundation/backend/schema'
import type { Bilingual } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { isWholeNumber, NOT_MINUTES } from '../registers'
import { parseTimeToMinutes, shiftIssues } from '../workShift'
import { parseClockText } from '../zoneMath'

/**
 * Keyed by the issues that shiftIssues can return, so a new issue does not compile until it has a
 * message.
 */
const SHIFT_FAULTS: Record<NonNullable<ReturnType<typeof shiftIssues>>, Bilingual> = {
  name: { ar: 'أدخل اسم الوردية', en: 'Enter a shift name' },
  time: { ar: 'وقت البداية أو النهاية غير صحيح (مثال 08:00)', en: 'Invalid start/end time (e.g. 08:00)' },
  days: { ar: 'اختر أيام العمل', en: 'Choose the work days' },
}

type Typed = { [Field in keyof WorkShift]?: unknown }

/** The times of a shift as they are stored; the break is as long as its start and end say, where they are given. */
export function timesOfShift(typed: Typed) {
  const [from, to] = [parseClockText(typed.break_start), parseClockText(typed.break_end)]
  return {
    start_time: parseClockText(typed.start_time),
    end_time: parseClockText(typed.end_time),
    break_start: from || null,
    break_end: to || null,
    break_minutes: from && to ? num(parseTimeToMinutes(to)) - num(parseTimeToMinutes(from)) : num(typed.break_minutes),
  }
}

/** What keeps a shift from being saved. */
export function shiftFault(typed: Typed, work_days: number[]): Bilingual | null {
  const times = timesOfShift(typed)
  const issue = shiftIssues({ ...times, name: textOf(typed.name), work_days })
  if (issue) return SHIFT_FAULTS[issue]
  // Looks at the typed values, since times.break_minutes has already been made a number.
  if (![typed.break_minutes, typed.grace_minutes].every(isWholeNumber)) return NOT_MINUTES
  // Asks the raw text: "noon" is stored as null, and would otherwise pass for a shift without a
  // break.
  const namesBreak = Boolean(textOf(typed.break_start).trim() || textOf(typed.break_end).trim())
  if (namesBreak && !(times.break_start && times.break_end)) {
    return { ar: 'أدخل بداية ونهاية الاستراحة معًا بصيغة 12:00', en: 'Enter both break start and end like 12:00' }
  }
  // 13:00 to 12:00 gives -60, and equal times give 0; both are refused.
  return namesBreak && times.break_minutes <= 0
    ? { ar: 'نهاية الاستراحة يجب أن تكون بعد بدايتها', en: 'Break end must be after break start' }
    : null
}
