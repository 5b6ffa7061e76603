/*
 * Checks the rules for publishing a position without rendering a form: which faults are found,
 * what the row holds, and which columns stay out for a database without details.
 */
import { expect, test } from 'vitest'
import { buildVacancyRow, NEW_VACANCY, type VacancyDraft, vacancyDecision } from './vacancy'

/**
 * The title has spaces around it so that the row can show they are trimmed. At 22:00 UTC it is
 * already 01:00 of the next day in Riyadh.
 */
const build = (draft: Partial<VacancyDraft>) =>
  buildVacancyRow(
    { ...NEW_VACANCY, job_title: ' Keeper ', department: 'Stores', ...draft },
    { id: 'owner', name: 'Owner' },
    // It is the 25th in Riyadh.
    '2026-12-24T22:00:00Z',
  )

// The cases sit on both sides of the limits: 999 openings pass and 1000 don't. An empty count is
// read as 1.
test.each<[Partial<VacancyDraft>, string[]]>([
  [{ closing_date: '2026-12-25', vacancies_count: '999', external_url: 'https://jobs.sa/1' }, []],
  [
    { closing_date: '2026-12-24', vacancies_count: '1000', external_url: 'http://jobs.sa/1' },
    ['count', 'closing_past', 'url'],
  ],
  [{ job_title: ' ', department: '', vacancies_count: '2.5' }, ['title', 'department', 'count']],
  [{ vacancies_count: '' }, []],
])('%j has the faults %j', (draft, errors) => {
  expect(build(draft)).toMatchObject({ ok: errors.length === 0, errors })
})

test('a published position says who published it, and has nothing for what was left empty', () => {
  expect(build({ target_salary: '6000' }).row).toMatchObject({
    job_title: 'Keeper',
    status: 'approved',
    target_salary: 6000,
    external_url: null,
    closing_date: null,
    requested_by_id: null,
    decided_by: 'Owner',
    source: 'hr_direct',
  })
})

test('a database that keeps no details of positions gets none', () => {
  // A count of 0 would be a fault if details were kept.
  const draft = { ...NEW_VACANCY, job_title: 'Keeper', department: 'Stores', vacancies_count: '0' }
  const { ok, row } = buildVacancyRow(draft, { id: 'owner', name: 'Owner' }, '', { extended: false })
  const columns = Object.keys({ ...row, ...vacancyDecision('approved', 'Owner', { extended: false }) })
  expect(ok).toBe(true)
  expect(columns.filter(column => /vacancies_count|published_at|source|section/.test(column))).toEqual([])
})
