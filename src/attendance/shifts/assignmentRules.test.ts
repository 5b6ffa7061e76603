import { expect, test } from 'vitest'
import { assignmentFault, assignmentOf, companyDefault, rotationFault, siteFault } from './assignmentRules'

const from = { from_date: '2026-10-10' }

test.each([
  ['a shift', { shift_id: 'day' }, undefined],
  ['neither shift nor rotation', {}, 'Choose a shift or a rotation'],
  ['both', { shift_id: 'day', rotation_id: 'guards' }, 'Choose a shift OR a rotation, not both'],
  ['an offset left empty', { rotation_id: 'guards', rotation_offset: '' }, undefined],
  ['an offset below 0', { rotation_id: 'guards', rotation_offset: -1 }, 'Offset must be 0 or more'],
  ['an end before the start', { shift_id: 'day', to_date: '2026-10-09' }, 'End is before start'],
])('an assignment with %s', (_, values, fault) => {
  expect(assignmentFault({ ...from, ...values })?.en).toBe(fault)
})

test.each([
  ['site with people', { scope: 'site', site: 'mall' }, false],
  ['site for everybody, who belongs to none', { scope: 'site', site: 'gate' }, true],
  ['branch', { scope: 'branch', branch: 'riyadh' }, false],
])('a shift of a %s', (_, values, refused) => {
  const sites = [
    { id: 'mall', employee_ids: ['sara'] },
    { id: 'gate', employee_ids: null },
  ]
  expect(siteFault(values, sites) !== null).toBe(refused)
})

test.each([
  [
    'two days of work and one of rest',
    [
      { shift_id: 'day', days: 2 },
      { shift_id: '', days: '1' },
    ],
    undefined,
  ],
  ['no step', [], 'Add at least one step'],
  ['half a day', [{ shift_id: 'day', days: 1.5 }], 'Days must be a whole number, 1 or more'],
  ['rest alone', [{ shift_id: null, days: 2 }], 'The cycle needs at least one work shift'],
])('a rotation of %s', (_, steps, fault) => {
  expect(rotationFault(steps)?.en).toBe(fault)
})

const entered = { employee_id: 'sara', employee_name: 'Sara', shift_id: 'day', to_date: null, ...from }
const targets = { branch: [{ id: 'riyadh', name: 'Riyadh' }], project: [], site: [], employee: [] }

test.each([
  ['employee', { employee_id: 'sara', employee_name: 'Sara', scope_id: null }],
  ['branch', { employee_id: null, employee_name: 'Riyadh', scope_id: 'riyadh' }],
  ['department', { employee_id: null, employee_name: 'Sales', scope_id: 'Sales' }],
  ['company', { employee_id: null, employee_name: null, scope_id: null }],
] as const)('only what was chosen for the scope "%s" is saved, and no words of the page', (scope, target) => {
  const cycle = { rotation_id: null, rotation_offset: 3 }
  const chosen = { branch: 'riyadh', department: 'Sales', project: 'tower' }
  expect(assignmentOf({ ...entered, ...cycle, scope }, chosen, targets, 'en')).toEqual({
    ...{ ...from, to_date: null, scope, shift_id: 'day', rotation_id: null, rotation_offset: 0 },
    ...target,
  })
})

test("the company's shift is the latest that has begun and not ended", () => {
  const day = (from_date: string, to_date: string | null = null, scope: 'company' | null = 'company') => ({
    ...{ from_date, to_date, scope },
  })
  const rows = [day('2026-11-01'), day('2026-10-05', '2026-10-06'), day('2026-10-07', null, null), day('2026-01-01')]
  expect(companyDefault(rows, '2026-10-10')).toBe(rows[3])
  expect(companyDefault(rows, '2026-10-06')).toBe(rows[1])
})
