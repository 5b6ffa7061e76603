import { expect, test } from 'vitest'
import { newProjectForm, nextProjectCode, type ProjectEntry, projectIssues, projectOf } from './projectRecord'

test.each([
  [[], 'PRJ-001'],
  [['PRJ-007', 'PRJ-12A', 'PRJ-99', 'prj-500', 'SITE-7'], 'PRJ-008'],
  [['PRJ-999'], 'PRJ-1000'],
])('after the codes %o comes %s', (codes, next) => {
  expect(nextProjectCode(codes.map(code => ({ code })))).toBe(next)
})

const known = [{ id: '1', code: 'ABC', cost_center_id: 'site' }]
const entry = (changes: Partial<ProjectEntry>) => ({ ...newProjectForm(known), name: 'A', ...changes })

test.each([
  ['a code in small letters is taken as capitals', { code: ' prj-7 ' }, []],
  ['21 characters are too many', { code: 'A'.repeat(21) }, ['code_invalid']],
  ['no blank inside a code', { code: 'A B' }, ['code_invalid']],
  ['no hyphen at its start', { code: '-A' }, ['code_invalid']],
  ['a code is one, whatever its letters', { code: 'abc' }, ['code_duplicate']],
  [
    'all that is wrong is named at once',
    { name: ' ', start_date: '2026-02-01', end_date: '2026-01-01' },
    ['name_required', 'dates_invalid'],
  ],
  ['no amount below zero', { budget_amount: '-1' }, ['amount_invalid']],
  ['a cost centre has one project', { cost_center_id: 'site' }, ['cost_center_taken']],
])('%s', (_, changes, errors) => {
  expect(projectIssues(entry(changes), known).errors).toEqual(errors)
})

test('a project that is there keeps its own code and cost centre', () => {
  const kept = entry({ code: 'ABC', cost_center_id: 'site' })
  expect(projectIssues(kept, known, '1').errors).toEqual([])
  expect(projectIssues(kept, known, '2').errors).toEqual(['code_duplicate', 'cost_center_taken'])
})

test('what was left empty is stored as nothing, and amounts as zero', () => {
  expect(projectOf(entry({ code: 'prj-7', name: ' Tower ' }))).toMatchObject({
    ...{ code: 'PRJ-7', name: 'Tower', notes: null, cost_center_id: null, budget_amount: 0, end_date: null },
  })
})
