/*
 * Checks which insights the figures lead to, in which order and with which numbers, and how many
 * people are left without an attendance record. Each case changes a few fields of one uneventful
 * baseline.
 */
import { expect, test } from 'vitest'
import { type HrFigures, hrInsights, notRecorded } from './hrFigures'

/**
 * Ten employees and nothing else to report; the cases overwrite only what they are about.
 */
const quiet: HrFigures = {
  ...{ today: '2026-03-01', total: 10, newThisMonth: 0, joined: [], present: 0, absent: 0, onLeave: 0, away: [] },
  ...{ departments: [], iqama: 0, passport: 0, kafala: 0, missingHireDate: 0, pendingHiring: 0, openRequests: 0 },
  ...{ leaveApprovals: 0, departmental: 0, anniversaries: [], recent: [] },
}

// The cases pin the 70 percent border: 2 of 3 rounds to 67 and warns, while 7 of 10 is exactly 70
// and counts as good.
test.each([
  ['nothing to tell', {}, ['steady good']],
  ['nobody works there', { total: 0 }, []],
  ['two of three came', { total: 3, present: 2, absent: 1 }, ['att warn 67']],
  [
    'much to do',
    { iqama: 1, kafala: 2, leaveApprovals: 4, missingHireDate: 5, present: 7, newThisMonth: 1 },
    ['docs risk 3', 'leave warn 4', 'hire warn 5', 'att good 70', 'new info 1'],
  ],
])('%s', (_, changes, told) => {
  // Each insight becomes "id tone n" for comparison. The steady insight has no number, so trim
  // removes the space left behind it.
  const insights = hrInsights({ ...quiet, ...changes })
  expect(insights.map(({ id, tone, params }) => [id, tone, params?.n].join(' ').trim())).toEqual(told)
})

// The first case comes to 1 - 0 - 1 - 1 = -1 and is raised to 0; the second leaves 10 - 3 - 1 - 0
// = 6.
test('who is absent on his leave counts twice, and nobody is missing less than once', () => {
  expect(notRecorded({ ...quiet, total: 1, absent: 1, onLeave: 1 })).toBe(0)
  expect(notRecorded({ ...quiet, present: 3, absent: 1 })).toBe(6)
})
