/*
 * Checks which shift holds for an employee on a day, and who is left without one. The cases share
 * one small company: its shifts, a rotation, a project, sites and people, one of whom moved. Each
 * case passes its own assignments, mostly copies of two base rows with a field or two replaced, so
 * that a single difference decides the result. The shared data is never changed, so the order of
 * the tests doesn't matter.
 */
import { expect, test } from 'vitest'
import { type Assignment, employeesWithoutShift, resolveShift, type ShiftContext, shiftsInForce } from './shiftInForce'
import { wasIn } from './unitOn'
import { isWorkDay } from './workShift'

/**
 * The id serves as the name too, so a result can be told by its id.
 */
const shiftOf = (id: string, start_time: string, end_time: string) => ({ id, name: id, start_time, end_time })
const shifts = [
  shiftOf('morning', '06:00', '14:00'),
  shiftOf('night', '22:00', '06:00'),
  shiftOf('office', '08:00', '17:00'),
]
/**
 * One round is 2 + 2 + 2 = 6 days, one less than a week, so each round begins a weekday earlier
 * than the last.
 */
const steps = [
  { shift_id: 'morning', days: 2 },
  { shift_id: 'night', days: 2 },
  { shift_id: null, days: 2 },
]
/**
 * The fields of noor hold where she is now, and each move names a unit she was in up to and
 * including its until. So she is in Sales through 9 October, in Stores from the 10th to the 14th
 * and in Law from the 15th; her branch is riyadh through the 14th, then jeddah. The department of
 * omar differs from that of sara only in its first letter.
 */
const context: ShiftContext = {
  employees: [
    { id: 'sara', department: 'Sales', branch_id: 'riyadh', active: true },
    { id: 'omar', department: 'sales', branch_id: '', active: true },
    { id: 'huda', active: false },
    {
      ...{ id: 'noor', department: 'Law', branch_id: 'jeddah' },
      moves: [
        { until: '2026-10-09', department: 'Sales' },
        { until: '2026-10-14', department: 'Stores' },
        { until: '2026-10-14', branch_id: 'riyadh' },
      ],
    },
  ],
  rotations: [
    { id: 'cycle', name: 'Cycle', steps, active: true },
    { id: 'old', name: 'Old', steps, active: false },
  ],
  members: [{ project_id: 'tower', employee_id: 'sara', from_date: '2026-10-05', to_date: '2026-10-10' }],
  sites: [
    { id: 'gate', active: true, employee_ids: ['sara'] },
    { id: 'closed', active: false, employee_ids: ['sara'] },
  ],
}

/**
 * Named like the field so that the rows below can take it in shorthand. It is also day 0 of the
 * rotation when the offset is 0.
 */
const from_date = '2026-10-01'
/**
 * Begins and was made on the same days as the own one below, so between the two only the scope
 * decides.
 */
const company: Assignment = { scope: 'company', shift_id: 'office', from_date, created_at: '2026-01-01' }
const own: Assignment = {
  scope: 'employee',
  employee_id: 'sara',
  shift_id: 'night',
  from_date,
  created_at: '2026-01-01',
}
/**
 * Gives the morning shift, so that a match can be told from the office hours of the company.
 */
const scoped = (scope: Assignment['scope'], scope_id: string): Assignment => ({
  scope,
  scope_id,
  shift_id: 'morning',
  from_date,
})

// Each row holds a title, an employee, a day, the assignments and the id expected. Where a scoped
// row doesn't apply, 'office' shows that the company's took over. In the first row the ranks 1 - 6
// give -5, so the own assignment wins before any dates are compared. The shift that is gone gives
// null because the own assignment still holds, though its id finds nothing.
test.each<[string, string, string, Assignment[], string | null]>([
  [
    'the own one, though that of the company is later',
    'sara',
    '2026-10-20',
    [{ ...company, from_date: '2026-10-15' }, own],
    'night',
  ],
  ['one without a scope is for an employee', 'sara', '2026-10-20', [company, { ...own, scope: null }], 'night'],
  [
    'the later of two',
    'sara',
    '2026-10-20',
    [own, { ...own, from_date: '2026-10-15', shift_id: 'morning' }],
    'morning',
  ],
  [
    'the earlier of two until then',
    'sara',
    '2026-10-10',
    [own, { ...own, from_date: '2026-10-15', shift_id: 'morning' }],
    'night',
  ],
  [
    'of one day the one made last',
    'sara',
    from_date,
    [own, { ...own, created_at: '2026-01-02', shift_id: 'morning' }],
    'morning',
  ],
  ['its last day', 'sara', '2026-10-20', [company, { ...own, to_date: '2026-10-20' }], 'night'],
  ['the day after', 'sara', '2026-10-21', [company, { ...own, to_date: '2026-10-20' }], 'office'],
  ['a shift that is gone has no substitute', 'sara', '2026-10-20', [company, { ...own, shift_id: 'gone' }], null],
  ['the own department', 'sara', '2026-10-20', [company, scoped('department', 'Sales')], 'morning'],
  ['a department spelt otherwise', 'omar', '2026-10-20', [company, scoped('department', 'Sales')], 'office'],
  ['the own branch', 'sara', '2026-10-20', [company, scoped('branch', 'riyadh')], 'morning'],
  ['a branch that nobody named', 'omar', '2026-10-20', [company, scoped('branch', '')], 'office'],
  ['the own site', 'sara', '2026-10-20', [company, scoped('site', 'gate')], 'morning'],
  ['a site of others', 'omar', '2026-10-20', [company, scoped('site', 'gate')], 'office'],
  ['a site that is switched off', 'sara', '2026-10-20', [company, scoped('site', 'closed')], 'office'],
  ['while on a project', 'sara', '2026-10-10', [company, scoped('project', 'tower')], 'morning'],
  ['once off the project', 'sara', '2026-10-11', [company, scoped('project', 'tower')], 'office'],
  ['the last day in a department', 'noor', '2026-10-09', [company, scoped('department', 'Sales')], 'morning'],
  ['the day of the move from it', 'noor', '2026-10-10', [company, scoped('department', 'Sales')], 'office'],
  ['the department after it', 'noor', '2026-10-10', [company, scoped('department', 'Stores')], 'morning'],
  ['the branch of that day', 'noor', '2026-10-14', [company, scoped('branch', 'riyadh')], 'morning'],
  ['a branch that she left', 'noor', '2026-10-15', [company, scoped('branch', 'riyadh')], 'office'],
  ['none', 'omar', '2026-10-10', [own], null],
])('the shift in force: %s', (_, employee, date, assignments, shift) => {
  // toBe tells undefined from null, so a missing shift is turned into null first.
  expect(resolveShift(assignments, shifts, employee, date, context)?.id ?? null).toBe(shift)
})

// With an offset of 2, 1 October is day 2: taking off the 2 morning days leaves 0, then the 2
// night days leave -2, so the night step is met. With -1, the remainder -1 becomes 5, the last day
// of rest.
test.each<[number, string[]]>([
  [0, ['morning', 'morning', 'night', 'night', 'rest', 'rest', 'morning']],
  [2, ['night', 'night', 'rest', 'rest', 'morning', 'morning', 'night']],
  [-1, ['rest', 'morning', 'morning', 'night', 'night', 'rest', 'rest']],
])('a cycle that begins %i days on goes through shifts and rest, whatever the weekday', (rotation_offset, days) => {
  const assignment = { ...own, shift_id: null, rotation_id: 'cycle', rotation_offset }
  // Seven days reach one past the round of six, so the last one shows it starting over. A day
  // counts as rest only if it is marked so and bears the hours of the first shift; anything else
  // becomes null and fails the comparison.
  const shown = days.map((_, at) => {
    const date = `2026-10-0${at + 1}`
    const shift = resolveShift([assignment], shifts, 'sara', date, context)
    return shift && isWorkDay(shift, date) ? shift.id : shift?._rest && shift.id === 'morning' ? 'rest' : null
  })
  expect(shown).toEqual(days)
})

// One shared day is enough: a period from 9 October still meets the last day in Sales, one from
// the 10th doesn't.
test.each([
  ['Stores', '2026-10-01', '2026-10-31', true],
  ['Sales', '2026-10-09', '2026-10-31', true],
  ['Sales', '2026-10-10', '2026-10-31', false],
  ['Law', '2026-10-01', '2026-10-14', false],
  ['Law', '2026-10-15', '2026-10-15', true],
])('who moved twice is found in %s from %s to %s: %s', (department, from, to, found) => {
  const noor = context.employees.find(({ id }) => id === 'noor')
  // If noor weren't found, the result would be undefined, which fails the rows that expect false
  // as well.
  expect(noor && wasIn(noor, 'department', department, { from, to })).toBe(found)
})

test('a rotation that is switched off gives no shift', () => {
  const assignment = { ...own, shift_id: null, rotation_id: 'old' }
  // The own assignment ranks before that of the company, so its rotation decides even though it
  // yields nothing, and the office hours don't step in.
  expect(resolveShift([assignment, company], shifts, 'sara', from_date, context)).toBeNull()
})

test('who works and has no shift', () => {
  const missing = employeesWithoutShift(context.employees, [own], shifts, from_date, context)
  // sara has the own assignment and huda isn't active, which leaves these two in the order of the
  // list.
  expect(missing.map(({ id }) => id)).toEqual(['omar', 'noor'])
})

test('a rotation keeps its days in a season of shorter hours', () => {
  const season = { name: 'Ramadan', date_from: from_date, date_to: '2026-10-30', daily_hours: 6 }
  const shiftOn = shiftsInForce([{ ...own, shift_id: null, rotation_id: 'cycle' }], shifts, [season], context)
  // 2 October is day 1 of the round, the second morning. Six hours from 06:00 end at 12:00 instead
  // of 14:00, and the marks of both the rotation and the season must be there.
  const friday = shiftOn({ id: 'sara' }, '2026-10-02')
  expect(friday).toMatchObject({ start_time: '06:00', end_time: '12:00', _rotation: 'Cycle', _ramadan: 'Ramadan' })
  expect(isWorkDay(friday, '2026-10-02')).toBe(true)
})
