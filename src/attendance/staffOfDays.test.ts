/*
 * Checks who counts as staff on a date once people have left, and whom a pasted line of attendance
 * then belongs to. Both tests share one set of people and leaving cases, through the staffSince
 * and hasLeft made from it.
 */
import { expect, test } from 'vitest'
import { parseAttendanceText } from './sheet/parseAttendanceText'
import { staffOfDays } from './staffOfDays'

const left = (employee_id: string, last_day: string, status: 'open' | 'settled' | 'cancelled' = 'settled') => ({
  ...{ employee_id, last_day, status },
})
const person = (id: string, name: string, active = false) => ({ id, name, active, employee_code: id })
/**
 * The person suspended is inactive without a case, so his last day is an empty text and he has
 * left by any date. The one called again is active, which makes his old case count for nothing.
 */
const { staffSince, hasLeft } = staffOfDays(
  [
    person('suspended', 'Noor'),
    person('left', 'Omar'),
    person('namesake', 'Omar', true),
    person('leaving', 'Ali'),
    person('again', 'Sara', true),
  ],
  // The newest first.
  [
    left('left', '2026-12-31', 'cancelled'),
    left('left', '2026-11-10'),
    left('left', '2025-03-01'),
    left('leaving', '2026-11-12', 'open'),
    left('again', '2026-11-05'),
  ],
)

test.each([
  ['2026-11-10', 'namesake again left leaving'],
  ['2026-11-11', 'namesake again leaving'],
  ['2026-11-13', 'namesake again'],
])('who worked here on %s or since', (date, staff) => {
  expect(
    staffSince(date)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(staff)
})

test('a pasted day is a leaver’s until his last one, and a name that two had then is nobody’s', () => {
  const cells = [
    'left,2026-11-10',
    'left,2026-11-11',
    'Omar,2026-11-10',
    'Omar,2026-11-11',
    'Ali,2026-11-12',
    'Noor,2026-11-01',
  ]
  // An empty date is later than no last day, so this list holds everybody, and hasLeft judges each
  // line by its own date.
  const lines = parseAttendanceText(
    cells.map(cell => `${cell},8:00`).join('\n'),
    staffSince(''),
    '2026-12-01',
    () => null,
    hasLeft,
  )
  expect(lines.map(({ emp, err }) => emp?.id ?? err)).toEqual([
    ...['left', 'employee', 'namesakes', 'namesake', 'leaving', 'employee'],
  ])
})
