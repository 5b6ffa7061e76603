import { expect, test } from 'vitest'
import type { TrainingCourse } from '../../foundation/backend/schema'
import { canCompleteCourse, courseIssue, courseStats, trainingCertificatesHtml, trainingYearStats } from './courses'

const people = (...passed: boolean[]) =>
  passed.map((one, at) => ({ employee_id: `${at}`, name: `Name ${at}`, passed: one }))
const course = (changes: Partial<TrainingCourse> = {}): TrainingCourse =>
  ({
    ...{ title: 'Safety <1>', start_date: '2026-01-05', end_date: null, hours: 6, cost_per_person: 250 },
    ...{ status: 'completed', attendees: people(true, false, true, false), ...changes },
  }) as TrainingCourse

test('a course costs by the head, and counts in the year in which it ended', () => {
  expect(courseStats(course())).toEqual({ attendees: 4, passed: 2, hours: 6, cost: 1000 })
  const others = [
    course({ start_date: '2025-12-30', end_date: '2025-12-31' }),
    course({ start_date: '2025-12-31', end_date: '2026-01-01', attendees: people(true), cost_per_person: 0.1 }),
    course({ status: 'planned' }),
  ]
  expect(trainingYearStats([course(), ...others], '2026')).toEqual({
    ...{ courses: 2, participants: 5, hours: 30, cost: 1000.1 },
  })
})

test.each([
  [{ title: '  ' }, 'title'],
  [{ start_date: '' }, 'start'],
  [{ end_date: '2026-01-04' }, 'dates'],
  [{ hours: 0 }, 'hours'],
  [{ cost_per_person: -1 }, 'cost'],
  [{}, null],
])('a course with %o: %s', (changes, issue) => {
  expect(courseIssue({ ...course(), ...changes })).toBe(issue)
})

test('nothing is held without anybody, and everybody who passed has a certificate', () => {
  expect(canCompleteCourse({ status: 'planned', attendees: [] })).toBe(false)
  expect(canCompleteCourse({ status: 'planned', attendees: people(false) })).toBe(true)
  const html = trainingCertificatesHtml(course(), { company_name: 'Noor & Co' }, 'en')
  expect(html.match(/Name \d/g)).toEqual(['Name 0', 'Name 2'])
  expect(html).toContain('Safety &lt;1&gt;')
  expect(trainingCertificatesHtml(course({ attendees: people(false) }), null, 'ar')).toBe('')
})
