/*
 * Checks the rules for organisation units: how a code is cleaned and validated, which unit a new
 * document starts with, and which units a branch sees.
 */
import { expect, test } from 'vitest'
import { activeOrgRecords, defaultOrgRecord, validateOrgCode } from './orgEngine'

/**
 * Written in mixed case, so that "main" must be found as a duplicate whatever its case.
 */
const others = [{ id: '1', code: 'Main' }]

test.each([
  [{ code: ' ab-1 ', name: ' الفرع ' }, [], 'AB-1'],
  [{ code: 'A', name: 'x' }, [], 'A'],
  [{ code: '-A', name: 'x' }, ['code_invalid'], '-A'],
  [{ code: 'A'.repeat(21), name: 'x' }, ['code_invalid'], 'A'.repeat(21)],
  [{ code: 'main', name: ' ' }, ['name_required', 'code_duplicate'], 'MAIN'],
  [{}, ['code_invalid', 'name_required'], ''],
])('checks %j', (record, errors, code) => {
  expect(validateOrgCode(record, others)).toMatchObject({ ok: errors.length === 0, errors, code })
})

test('a unit may keep its own code', () => {
  // The third argument is the id of the unit being edited, which is left out of the duplicate
  // check.
  expect(validateOrgCode({ code: 'main', name: 'x' }, others, '1').ok).toBe(true)
})

test('a document starts with the marked unit, or with the only one', () => {
  const [a, b, marked] = [{ id: 'a' }, { id: 'b', active: null }, { id: 'c', is_default: true }]
  expect(defaultOrgRecord([a, b, marked])).toBe(marked)
  // Two active units and no mark leave no clear choice; b counts as active although its flag is
  // null.
  expect(defaultOrgRecord([a, b])).toBeNull()
  // An inactive unit loses its mark, which leaves a as the only one.
  expect(defaultOrgRecord([a, { ...marked, active: false }])).toBe(a)
})

test('a branch sees its own warehouses and those of the whole company', () => {
  const rows = [
    { id: 'own', branch_id: 'B' },
    { id: 'all', branch_id: '' },
    { id: 'other', branch_id: 'C' },
  ]
  // The inactive row is added to each call and must never come back, with or without a branch.
  const ids = (branch?: string) => activeOrgRecords([...rows, { id: 'off', active: false }], branch).map(row => row.id)
  expect(ids('B')).toEqual(['own', 'all'])
  expect(ids()).toEqual(['own', 'all', 'other'])
})
