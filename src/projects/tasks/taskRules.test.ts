/*
 * Pins down the rules for tasks: stages and progress, what stops a save, lateness, filters,
 * groups, order and the figures of a project. The tests call the rules directly with records from
 * `testTask`, which takes just the fields that matter to a case. Lists are compared as a line of
 * ids, so order counts as much as content.
 */
import { expect, test } from 'vitest'
import type { ProjectTask } from '../../foundation/backend/schema'
import {
  DEFAULT_TASK_FILTER,
  dueBucket,
  filterTasks,
  groupTasks,
  hasDependencyCycle,
  isOverdue,
  sortTasks,
  subtaskProgress,
  type TaskStage,
  taskIssues,
  taskStageOf,
  taskStagePatch,
  taskStats,
  toggleDonePatch,
} from './taskRules'
import { testTask as task } from './testTask'

/**
 * Handed to the rules in place of the clock, so the results don't change with the day.
 */
const TODAY = '2026-03-10'
const idsOf = (tasks: ProjectTask[]) => tasks.map(({ id }) => id).join(' ')

// A done status beats the stored stage, and a stored stage beats the progress. The progress speaks
// only where no stage is stored.
test.each<[Partial<ProjectTask>, TaskStage]>([
  [{ status: 'done', stage: 'review' }, 'done'],
  [{ progress: 35 }, 'doing'],
  [{}, 'todo'],
  [{ stage: 'review', progress: 5 }, 'review'],
])('a task with %o is shown at %s', (changes, stage) => {
  expect(taskStageOf(task('a', changes))).toBe(stage)
})

// The last value is the progress in the patch. Undefined means that the patch leaves it alone, as
// for 40 percent going to doing.
test.each<[number, TaskStage, number | undefined]>([
  [100, 'doing', 99],
  [100, 'review', 100],
  [100, 'todo', 0],
  [0, 'doing', 10],
  [40, 'doing', undefined],
  [40, 'review', 80],
  [40, 'done', 100],
])('a task at %i %% that moves to "%s" has %s', (progress, stage, after) => {
  const patch = taskStagePatch({ progress }, stage)
  expect(patch).toMatchObject({ stage, status: stage === 'done' ? 'done' : 'open' })
  expect(patch.progress).toBe(after)
})

test('a done task that is opened again is nearly done', () => {
  expect(toggleDonePatch({ status: 'done' })).toEqual({ status: 'open', stage: 'doing', progress: 99 })
})

// The blank title comes with reversed dates, to show which one is named first.
test.each([
  ['a blank title before anything else', { title: ' ', start_date: '2026-03-02', due_date: '2026-03-01' }, 'title'],
  ['an end before the start', { start_date: '2026-03-02', due_date: '2026-03-01' }, 'dates'],
  ['start and end on one day', { start_date: '2026-03-02', due_date: '2026-03-02' }, null],
  ['waiting for itself', { depends_on: ['a'] }, 'self_dep'],
  ['waiting for what waits for it', { depends_on: ['c'] }, 'cycle'],
  ['waiting for a task that is gone', { depends_on: ['gone'] }, null],
])('%s', (_, changes, issue) => {
  // The stored `a` waits for nothing. The circle from a over c and b back to a closes only when
  // the candidate takes its place. The double b checks that a repeated wait is counted once.
  const tasks = [task('a'), task('b', { depends_on: ['a'] }), task('c', { depends_on: ['b', 'b'] })]
  expect(taskIssues(task('a', changes), tasks)).toBe(issue)
})

test('a long chain is no circle, and is followed to its end', () => {
  // The last one waits for an id that isn't in the list, which must not hold it up. The length
  // guards against a solution that calls itself for each link.
  const chain = Array.from({ length: 20_000 }, (_, at) => ({ id: `${at}`, depends_on: [`${at + 1}`] }))
  expect(hasDependencyCycle(chain)).toBe(false)
  // Now the end waits for the beginning, and nobody is free to leave.
  chain[19_999].depends_on = ['0']
  expect(hasDependencyCycle(chain)).toBe(true)
})

test('what is late, and what comes within a week', () => {
  const due = (due_date: string | null, status: ProjectTask['status'] = 'open') => task('a', { due_date, status })
  expect([due('2026-03-09'), due(TODAY), due('2026-03-09', 'done')].map(one => isOverdue(one, TODAY))).toEqual([
    true,
    false,
    false,
  ])
  // The bucket looks at the date alone, so a done task can be late here though it isn't overdue
  // above. March 17 is exactly 7 days away and still within the week.
  const buckets = [due('2026-03-09', 'done'), due(TODAY), due('2026-03-17'), due('2026-03-18'), due(null)]
  expect(buckets.map(one => dueBucket(one, TODAY))).toEqual(['late', 'week', 'week', 'later', 'none'])
})

test('a filter that finds a sub-task keeps its parent, and not its sisters', () => {
  const tasks = [
    task('house'),
    task('roof', { parent_id: 'house', tags: ['Wood'] }),
    task('wall', { parent_id: 'house' }),
  ]
  const find = (filter: Partial<typeof DEFAULT_TASK_FILTER>) =>
    idsOf(filterTasks(tasks, { ...DEFAULT_TASK_FILTER, ...filter }, TODAY))
  // Found through the tag of the roof, whatever the case and the spaces around it. The house comes
  // along as its parent.
  expect(find({ q: ' wood ' })).toBe('house roof')
  // It doesn't work downwards: a parent that is found doesn't bring its sub-tasks.
  expect(find({ q: 'house' })).toBe('house')
  expect(find({ assignee: '__none' })).toBe('house roof wall')
  expect(find({ stage: 'done' })).toBe('')
})

test('groups stand in their own order, and every stage has one', () => {
  const tasks = [task('a', { assignee: 'Omar', priority: 'low' }), task('b', { priority: 'urgent' })]
  const groups = (by: Parameters<typeof groupTasks>[1]) =>
    groupTasks(tasks, by, TODAY).map(group => `${group.key}: ${idsOf(group.tasks)}`)
  // Stages without tasks stay as empty groups; the other groupings leave theirs out.
  expect(groups('stage')).toEqual(['todo: a b', 'doing: ', 'review: ', 'done: '])
  expect(groups('assignee')).toEqual(['Omar: a', '__none: b'])
  expect(groups('priority')).toEqual(['urgent: b', 'low: a'])
  expect(groups('due')).toEqual(['none: a b'])
  expect(groups('none')).toEqual(['all: a b'])
})

test('sorted by due date, tasks without one come last', () => {
  const tasks = [task('a'), task('b', { due_date: '2026-04-01' }), task('c', { due_date: '2026-03-01', progress: 5 })]
  expect(idsOf(sortTasks(tasks, 'due'))).toBe('c b a')
  // The most advanced comes first. a and b are level and keep the order of the list.
  expect(idsOf(sortTasks(tasks, 'progress'))).toBe('c a b')
})

test('a task is as far as its sub-tasks by their weight; cancelled ones don’t count', () => {
  const parent = task('a', { progress: 15 })
  const cancelled = task('d', { status: 'cancelled', progress: 100 })
  const parts = [task('b', { weight: 3, status: 'done' }), task('c', { progress: 20 }), cancelled]
  // Weight 3 at 100 and weight 1 at 20 are 320 over 4, so 80.
  expect(subtaskProgress(parent, parts)).toEqual({ has: true, total: 2, done: 1, progress: 80 })
  // With nothing but cancelled sub-tasks, the parent's own progress holds.
  expect(subtaskProgress(parent, [cancelled])).toEqual({ has: false, total: 0, done: 0, progress: 15 })
})

test('the figures of a project count sub-tasks in place of their parents', () => {
  const tasks = [
    task('a', { due_date: '2026-03-01' }),
    task('b', { parent_id: 'a', due_date: TODAY }),
    task('c', { parent_id: 'a', status: 'done', due_date: '2026-03-01' }),
    task('d', { status: 'cancelled', due_date: '2026-03-01' }),
  ]
  // The parent a is late but isn't counted, and d is cancelled. That leaves b, due today and so
  // due soon, and c, which is done.
  expect(taskStats(tasks, TODAY)).toEqual({ total: 2, done: 1, overdue: 0, dueSoon: 1 })
})
