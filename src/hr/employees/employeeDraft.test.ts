/*
 * Checks what an employee's form writes, by taking a stored employee through the whole round: into
 * a draft, with the entered fields laid over it, into a record, and down to the columns that
 * changed. A last test makes a record without an employee before it, as for somebody new.
 */
import { expect, test } from 'vitest'
import type { Employee } from '../../foundation/backend/schema'
import { draftOf, type EmployeeDraft, employeeChanges, recordOf } from './employeeDraft'

/**
 * What each stored employee has unless a case says otherwise. The salary of 5000 is what lets pay
 * that is no number show up as a change to 0.
 */
const DEFAULTS = {
  ...{ id: 'a', name: 'Sara', active: true, has_login: true, salary: 5000 },
  ...{ housing_allowance: 0, transport_allowance: 0, other_allowance: 0 },
}
const stored = (columns: Partial<Employee>) => ({ ...DEFAULTS, ...columns }) as Employee

/** What saving an employee's form changes, after this was entered. */
const changed = (before: Employee, entered: Partial<EmployeeDraft>) =>
  employeeChanges(before, recordOf({ ...draftOf(before), ...entered }, before))

/**
 * The stored form, in capitals and without spaces. One case enters it in small letters and groups
 * of four, and expects this back.
 */
const IBAN = 'SA8510000012345678901234'

// Each case gives its name, the stored columns, what was entered and the changes expected. Rights
// without a version have to stay as they are when nobody touched them, and the PIN 0042 stays
// text, or its zeros would be lost.
test.each<[string, Partial<Employee>, Partial<EmployeeDraft>, object]>([
  ['nothing, when nothing was', { iban: IBAN, is_saudi: false, login_pin: '••••', hire_date: '2024-01-01' }, {}, {}],
  ['nothing of rights that were written earlier', { permissions: { views: ['crm'], approvals: [] } }, {}, {}],
  [
    'an account as it is stored',
    {},
    { iban: 'sa85 1000 0012 3456 7890 1234', bank_code: ' rjhi' },
    { iban: IBAN, bank_code: 'RJHI' },
  ],
  ['no bank code without an account', {}, { bank_code: 'RJHI' }, {}],
  ['an account that was taken away', { iban: IBAN, bank_code: 'RJHI' }, { iban: ' ' }, { iban: null }],
  [
    'a hire date and a centre that were taken away',
    { hire_date: '2024-01-01', cost_center_id: 'c' },
    { hire_date: '', cost_center_id: '' },
    { hire_date: null, cost_center_id: null },
  ],
  ['a new PIN', { login_pin: '••••' }, { login_pin: '0042' }, { login_pin: '0042' }],
  ['pay that is no number', {}, { salary: '' }, { salary: 0 }],
])('saves %s', (_, columns, entered, expected) => {
  // Compares the whole set of changes, so a column changed by accident fails the case too.
  expect(changed(stored(columns), entered)).toEqual(expected)
})

test('switching the login off takes all that belongs to it', () => {
  const before = stored({
    ...{ has_login: true, login_email: 'sara@a.example', login_pin: '••••' },
    permissions: { views: ['hr'], approvals: ['hr'] },
  })
  // The PIN typed in the same go must not survive the login being switched off.
  expect(changed(before, { has_login: false, login_pin: '1234' })).toEqual({
    ...{ has_login: false, login_email: '', login_pin: '' },
    permissions: { views: [], approvals: [] },
  })
})

test('a new employee is stored with rights of the present version', () => {
  // Without a second argument there is no earlier employee to go by. The code loses its outer
  // spaces, and the salary turns from text into 4500.5.
  const record = recordOf({ ...draftOf({}), name: 'Omar', employee_code: ' EMP-002 ', salary: '4500.5' })
  expect(record).toMatchObject({
    ...{ name: 'Omar', employee_code: 'EMP-002', salary: 4500.5, has_login: true, active: true },
    permissions: { ver: 2, views: [], approvals: [] },
  })
  // The match above lets further columns pass, so these are checked one by one. They must be
  // absent altogether, not merely null.
  for (const column of ['iban', 'hire_date', 'is_saudi', 'cost_center_id', 'login_pin', 'photo'])
    expect(record).not.toHaveProperty(column)
})
