import type { CompanySettings, TrainingCourse } from '../../foundation/backend/schema'
import { companyNameIn, lettersHtml, signaturesHtml } from '../../foundation/paper/letterhead'
import { CANCELLED_F } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { fillCounts } from '../../foundation/text/fillCounts'
import { escapeHtmlText } from '../../foundation/text/html'
import type { Lang } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { trainingText } from './texts'

export const COURSE_STATUSES: StatusTable<TrainingCourse['status']> = {
  planned: { ar: 'مخططة', en: 'Planned', tone: 'warn', next: ['completed', 'cancelled'] },
  completed: { ar: 'منفّذة', en: 'Completed', tone: 'good', next: [] },
  cancelled: CANCELLED_F,
}

type Course = Pick<TrainingCourse, 'attendees' | 'hours' | 'cost_per_person'>

/** Who took part in a course and passed it, and what it cost. */
export function courseStats({ attendees, hours, cost_per_person }: Course) {
  const people = attendees ?? []
  return {
    attendees: people.length,
    passed: people.filter(({ passed }) => passed).length,
    hours: num(hours),
    cost: fromHalalas(toHalalas(num(cost_per_person) * people.length)),
  }
}

/** What was held in a year (four digits). */
export function trainingYearStats(
  courses: readonly (Course & Pick<TrainingCourse, 'status' | 'start_date' | 'end_date'>)[],
  year: string,
) {
  const held = courses
    .filter(({ status, start_date, end_date }) => status === 'completed' && (end_date || start_date).startsWith(year))
    .map(courseStats)
  const sumOf = (figure: (course: (typeof held)[number]) => number) =>
    held.reduce((sum, course) => sum + figure(course), 0)
  return {
    courses: held.length,
    participants: sumOf(({ attendees }) => attendees),
    hours: sumOf(({ attendees, hours }) => attendees * hours),
    cost: fromHalalas(sumOf(({ cost }) => toHalalas(cost))),
  }
}

/** What keeps a course from being saved. */
export function courseIssue(course: Record<string, unknown>): 'title' | 'start' | 'dates' | 'hours' | 'cost' | null {
  const [start, end] = [textOf(course.start_date), textOf(course.end_date)]
  if (!textOf(course.title).trim()) return 'title'
  if (!start) return 'start'
  if (end && end < start) return 'dates'
  if (num(course.hours) <= 0) return 'hours'
  return num(course.cost_per_person) < 0 ? 'cost' : null
}

export const canCompleteCourse = ({ status, attendees }: Pick<TrainingCourse, 'status' | 'attendees'>): boolean =>
  status === 'planned' && Boolean(attendees?.length)

/** A certificate for everybody who passed, each on a page of its own; '' when nobody did. */
export function trainingCertificatesHtml(
  course: TrainingCourse,
  settings: Partial<CompanySettings> | null,
  lang: Lang,
): string {
  const text = (key: Parameters<typeof trainingText>[1]) => trainingText(lang, key)
  const own = (value: unknown, dir = 'auto') => `<bdi dir="${dir}">${escapeHtmlText(value)}</bdi>`
  const { title, provider, hours, start_date, end_date } = course
  const facts = [
    provider && own(provider),
    own(fillCounts(text('hours_count'), { n: hours })),
    own(end_date ? `${start_date} → ${end_date}` : start_date, 'ltr'),
  ]
  const [first, ...others] = (course.attendees ?? [])
    .filter(({ passed }) => passed)
    .map(({ name }) => ({
      title: text('certificate'),
      settings: settings ?? undefined,
      lang,
      isLetter: true,
      size: 'A4 landscape',
      body: [
        '<div class="award">',
        `<p>${text('certifies')} ${own(companyNameIn(lang, settings))}</p><p>${text('that_employee')}</p>`,
        `<p><big>${own(name)}</big></p><p>${text('completed')}</p><p><b>${own(title)}</b></p>`,
        `<p>${facts.filter(Boolean).join(' — ')}</p></div>`,
        signaturesHtml([text('officer'), text('manager')]),
      ].join(''),
    }))
  return first ? lettersHtml([first, ...others]) : ''
}
