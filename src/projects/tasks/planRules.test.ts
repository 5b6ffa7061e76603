/*
 * Checks the planning rules around tasks: the order of board columns, how much work one person has
 * in hand, the days of templates, logged hours and risks. Each test hands small made-up records to
 * plain functions and compares the whole answer, so no server is needed. The numbers sit on or
 * next to the limits, which makes a shifted limit fail here.
 */
import { expect, test } from 'vitest'
import { boardColumns, highWip } from './boardColumns'
import { PROJECT_TEMPLATES, templateTasks } from './projectTemplates'
import { riskIssue, riskLevel, riskSummary } from './risks'
import { testTask as task } from './testTask'
import { timeEntryIssue, timeFigures } from './timeFigures'

test('a column begins with what is due first', () => {
  const tasks = [
    task('later', { due_date: '2026-04-01' }),
    task('undated'),
    task('done', { status: 'done', stage: 'doing' }),
    task('now', { due_date: '2026-03-01' }),
    task('off', { status: 'cancelled' }),
  ]
  // One line for each column, so a single comparison covers the stages, their order and the order
  // inside them. The cancelled task is in none, and the done one leaves the stage it was stored
  // with.
  const columns = boardColumns(tasks).map(({ stage, tasks }) => `${stage}: ${tasks.map(({ id }) => id).join(' ')}`)
  expect(columns).toEqual(['todo: now later undated', 'doing: ', 'review: ', 'done: done'])
})

test('five tasks in hand are too many, four aren’t', () => {
  // Alternates between review and doing, so the limit is met by both stages together: Omar has
  // three in review and two in doing.
  const inHand = (count: number, assignee: string | null) =>
    Array.from({ length: count }, (_, at) => task(`${assignee}${at}`, { assignee, stage: at % 2 ? 'doing' : 'review' }))
  // The nine tasks of nobody are left out, however many they are.
  expect([...highWip([...inHand(5, 'Omar'), ...inHand(4, 'Sara'), ...inHand(9, null)])]).toEqual(['Omar'])
})

test('a template lays its tasks out from the chosen day on', () => {
  const general = templateTasks('general', '2026-03-01', 'p').map(one => [
    one.en,
    one.start_date,
    one.due_date,
    one.after,
  ])
  // Days 0 to 4 from March 1 end on March 5; days 5 to 24 then run from March 6 to 25.
  expect(general).toEqual([
    ['Plan & scope', '2026-03-01', '2026-03-05', []],
    ['Execution', '2026-03-06', '2026-03-25', [0]],
    ['Review & test', '2026-03-26', '2026-03-30', [1]],
    ['Handover & close', '2026-03-31', '2026-04-04', [2]],
  ])
  expect(templateTasks('event', '', 'p')).toEqual([])
  // Each is made after those that it names.
  for (const { tasks } of Object.values(PROJECT_TEMPLATES)) {
    // The -1 stands in for an empty list, so the first task, at place 0, passes.
    for (const [place, { after }] of tasks.entries()) expect(Math.max(-1, ...after)).toBeLessThan(place)
  }
})

test('hours are summed for people and held against the estimates', () => {
  const log = (employee_name: string, hours: number, task_id: string | null = null) => ({
    employee_name,
    hours,
    task_id,
  })
  const tasks = [task('a', { estimated_hours: 10 }), task('b'), task('c', { estimated_hours: 20 })]
  // Together 51.25, shown as 51.3. Task b has 40 hours but no estimate to exceed, while a has 11
  // against 10. The entry without a task still counts for Omar.
  const entries = [log('Omar', 6, 'a'), log('Sara', 5, 'a'), log('Sara', 40, 'b'), log('Omar', 0.25)]
  expect(timeFigures(entries, tasks)).toEqual({
    ...{ total: 51.3, estimated: 30 },
    people: [
      { name: 'Sara', hours: 45 },
      { name: 'Omar', hours: 6.3 },
    ],
    overrun: [{ id: 'a', title: 'a', estimate: 10, logged: 11 }],
  })
})

// The first row has bad hours too, and the employee is named first. A full day of 24 hours is the
// most that passes.
test.each([
  ['  ', '2026-03-01', '99', 'employee'],
  ['Omar', '', '2', 'date'],
  ['Omar', '2026-03-01', '24', null],
  ['Omar', '2026-03-01', '24.25', 'hours'],
  ['Omar', '2026-03-01', '0', 'hours'],
])('hours of %j on %j: %s', (employee_name, work_date, hours, issue) => {
  expect(timeEntryIssue({ employee_name, work_date, hours })).toBe(issue)
})

test('risks are as high as probability times impact, and count while they are open', () => {
  const risk = (probability: number, impact: number, status: 'open' | 'mitigated' = 'open') => ({
    ...{ probability, impact, status },
  })
  expect([risk(3, 5), risk(4, 2), risk(2, 3)].map(riskLevel)).toEqual(['high', 'medium', 'low'])
  // 15 and 8 make 23; the mitigated risk of 25 adds nothing.
  expect(riskSummary([risk(3, 5), risk(4, 2), risk(5, 5, 'mitigated')])).toEqual({ open: 2, high: 1, exposure: 23 })
  expect(riskIssue({ title: ' ', probability: 9, impact: 1 })).toBe('title')
  expect(riskIssue({ title: 'Rain', probability: 2.5, impact: 1 })).toBe('range')
})
