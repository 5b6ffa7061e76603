import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { ProjectTask } from '../../../src/foundation/backend/schema'
import { addDays, todayISO } from '../../../src/foundation/text/dates'
import type { ProjectFigures } from '../../../src/projects/jsonColumns'
import { taskSums } from '../../../src/projects/projectFigures'
import { newOwner, newStaff, type User } from '../../callers'
import { addProject, addTask } from './projects'

let db: PGlite
let owner: User
let manager: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  manager = await newStaff(db, owner, { permissions: { views: ['projects'], approvals: ['finance'] } })
})
afterAll(() => db.close())

const refused = { code: '42501' }
const figuresOf = async (user: User) =>
  (await user.query<{ figures: ProjectFigures }>('select project_figures() as figures'))[0].figures

test('projects are changed by whoever sees them and approves for finance, and their tasks read by whoever sees them', async () => {
  const project = await addProject(manager, 'A')
  await addTask(manager, project, { title: 'Dig' })
  const visitor = await newStaff(db, owner, { permissions: { views: ['projects'] } })
  const accountant = await newStaff(db, owner, { permissions: { views: ['invoices'], approvals: ['finance'] } })

  expect(await visitor.query('select title from project_tasks')).toEqual([{ title: 'Dig' }])
  expect(await figuresOf(visitor)).toMatchObject({ projects: [{ id: project }] })
  expect(await accountant.query('select title from project_tasks')).toEqual([])
  await expect(figuresOf(accountant)).rejects.toMatchObject(refused)
  for (const stranger of [visitor, accountant]) {
    await expect(addProject(stranger, 'B')).rejects.toMatchObject(refused)
    await expect(addTask(stranger, project)).rejects.toMatchObject(refused)
    await expect(stranger.query("update projects set status = 'active'")).rejects.toMatchObject(refused)
  }
  await expect(manager.query('delete from projects')).rejects.toMatchObject(refused)
})

test('whoever only names projects learns nothing of their money', async () => {
  await addProject(manager, 'A', { budget_amount: 900, contract_value: 1200 })
  const contractor = await newStaff(db, owner, { permissions: { views: ['contracting'], approvals: ['finance'] } })
  const read = (by: User) =>
    by.query('select code, budget_amount::float as budget, contract_value::float as contract from projects')
  expect(await read(manager)).toEqual([{ code: 'A', budget: 900, contract: 1200 }])
  expect(await read(contractor)).toEqual([{ code: 'A', budget: null, contract: null }])
})

test('a project is corrected while it runs, and its cost centre only until something is booked on it', async () => {
  const project = await addProject(manager, 'A', { cost_center_id: 'site', budget_amount: 900 })
  const change = (values: object) =>
    manager.query(
      'update projects set (status, budget_amount, cost_center_id) = (' +
        'select status, budget_amount, cost_center_id from jsonb_populate_record(projects, $1)) where id = $2',
      [values, project],
    )
  const booked = async () => (await figuresOf(manager)).projects[0].booked

  await change({ budget_amount: 950, cost_center_id: 'yard' })
  expect(await booked()).toBe(false)
  const spend = (by: User) =>
    db.query(
      "insert into expenses (tenant_id, description, amount, date, cost_center_id) values ($1, 'Sand', 9, '2026-01-01', 'yard')",
      [by.id],
    )
  await spend(await newOwner(db))
  expect(await booked()).toBe(false)
  await spend(owner)
  expect(await booked()).toBe(true)
  await expect(change({ cost_center_id: 'site' })).rejects.toThrow('project_centre_booked')
  await expect(change({ cost_center_id: null })).rejects.toThrow('project_centre_booked')

  await change({ budget_amount: 1000, status: 'completed' })
  await expect(change({ budget_amount: 1 })).rejects.toThrow('project_ended')
})

test('nothing is hung on the project or the task of another company or project', async () => {
  const [mine, other] = [await addProject(manager, 'A'), await addProject(manager, 'B')]
  const [task, elsewhere] = [await addTask(manager, mine), await addTask(manager, other)]
  const rival = await newOwner(db)
  const theirs = await addProject(rival, 'A')

  await expect(addTask(manager, theirs)).rejects.toMatchObject({ code: '23503' })
  await expect(addTask(manager, mine, { parent_id: elsewhere })).rejects.toMatchObject({ code: '23503' })
  await expect(addTask(manager, mine, { depends_on: [elsewhere] })).rejects.toThrow('task_elsewhere')
  await expect(
    manager.query('update project_tasks set project_id = $1 where id = $2', [other, task]),
  ).rejects.toMatchObject(refused)
  for (const [table, row] of [
    ['project_time_entries', "employee_name, work_date, hours) values ($1, $2, 'Omar', '2026-01-01', 2"],
    ['project_task_comments', "author, body) values ($1, $2, 'Omar', 'Hi'"],
    ['project_task_checklist', "item) values ($1, $2, 'Bricks'"],
  ]) {
    const add = (project: string) =>
      manager.query(`insert into ${table} (project_id, task_id, ${row})`, [project, elsewhere])
    await expect(add(mine), table).rejects.toMatchObject({ code: '23503' })
    await expect(add(theirs), table).rejects.toMatchObject({ code: '23503' })
    await add(other)
  }
})

test('nothing waits for itself, by whatever way round, and sub-tasks have none', async () => {
  const project = await addProject(manager, 'A')
  const first = await addTask(manager, project)
  const second = await addTask(manager, project, { depends_on: [first] })
  const third = await addTask(manager, project, { depends_on: [second], parent_id: first })
  const wait = (id: string, ids: string[]) =>
    manager.query('update project_tasks set depends_on = $2 where id = $1', [id, ids])

  for (const circle of [[first], [second], [third]]) await expect(wait(first, circle)).rejects.toThrow('task_circle')
  await expect(addTask(manager, project, { parent_id: third })).rejects.toThrow('subtask_of_subtask')
  await expect(manager.query('update project_tasks set parent_id = $1 where id = $2', [second, first])).rejects.toThrow(
    'subtask_of_subtask',
  )

  // What a deleted task leaves behind keeps nobody from saving.
  await manager.query('delete from project_tasks where id = $1', [second])
  await wait(third, [second, first])
})

test('two who change what a task waits for keep what the other one did', async () => {
  const project = await addProject(manager, 'A')
  const [first, second, third] = [
    await addTask(manager, project),
    await addTask(manager, project),
    await addTask(manager, project),
  ]
  const task = await addTask(manager, project, { depends_on: [first], assignee: 'Omar', estimated_hours: 8 })
  const plan = (by: User, changes: object, awaits: string[], frees: string[] = []) =>
    by.query('select * from plan_task($1, $2, $3, $4)', [task, changes, awaits, frees])

  await plan(manager, { priority: 'high' }, [second])
  const [saved] = await plan(owner, { estimated_hours: null }, [second, third], [first])
  expect(saved).toMatchObject({
    ...{ depends_on: [second, third], priority: 'high', assignee: 'Omar', estimated_hours: null },
  })
  await expect(plan(manager, {}, [task])).rejects.toThrow('task_circle')
  const visitor = await newStaff(db, owner, { permissions: { views: ['projects'] } })
  await expect(plan(visitor, {}, [first])).rejects.toMatchObject(refused)
  expect(await plan(await newOwner(db), { assignee: 'Thief' }, [])).toEqual([])
})

test.each([
  [{ title: ' ' }, 'title'],
  [{ start_date: '2026-02-01', due_date: '2026-01-31' }, 'task_ends_before_start'],
  [{ weight: -1 }, 'weight'],
  [{ depends_on: {} }, 'depends_on'],
])('no task has %o', async (values, refusal) => {
  await expect(addTask(manager, await addProject(manager, 'A'), values)).rejects.toThrow(refusal)
})

test('with a task go its sub-tasks and what was said, and the hours stay', async () => {
  const project = await addProject(manager, 'A')
  const task = await addTask(manager, project)
  const part = await addTask(manager, project, { parent_id: task })
  const values = [project, part]
  await manager.query(
    "insert into project_task_comments (project_id, task_id, author, body) values ($1, $2, 'X', 'Hi')",
    values,
  )
  await manager.query(
    "insert into project_time_entries (project_id, task_id, employee_name, work_date, hours) values ($1, $2, 'Omar', '2026-01-01', 3)",
    values,
  )
  await manager.query('delete from project_tasks where id = $1', [task])
  const [left] = await manager.query(`
    select (select count(*)::int from project_tasks) as tasks, (select count(*)::int from project_task_comments) as comments,
      (select jsonb_agg(jsonb_build_array(task_id, hours)) from project_time_entries) as hours`)
  expect(left).toEqual({ tasks: 0, comments: 0, hours: [[null, 3]] })
})

test('nothing without a name or a word is stored beside a plan', async () => {
  await expect(addProject(manager, 'B', { name: ' ' })).rejects.toThrow('name')
  const project = await addProject(manager, 'A')
  const task = await addTask(manager, project)
  for (const [table, columns, values] of [
    ['project_risks', 'title, probability, impact', "' ', 3, 3"],
    ['project_time_entries', 'employee_name, work_date, hours', "' ', '2026-01-01', 2"],
    ['project_task_comments', 'task_id, author, body', `'${task}', 'Omar', ' '`],
    ['project_task_checklist', 'task_id, item', `'${task}', ' '`],
  ]) {
    const add = manager.query(`insert into ${table} (project_id, ${columns}) values ($1, ${values})`, [project])
    await expect(add, table).rejects.toMatchObject({ code: '23514' })
  }
})

test('hours of a colleague bear the name of whoever logged them, and what was said or logged stands', async () => {
  const staff_id = `sara ${owner.id}`
  await owner.query("insert into employees (id, name) values ($1, 'Sara')", [staff_id])
  const sara = await newStaff(db, owner, { staff_id, permissions: { views: ['projects'], approvals: ['finance'] } })
  const project = await addProject(sara, 'A')
  const task = await addTask(sara, project)
  const log = `insert into project_time_entries (project_id, employee_name, work_date, hours, created_by)
    values ($1, 'Omar', '2026-01-01', 3, 'Omar') returning created_by as by`
  const say = (author: string | null) =>
    sara.query(
      'insert into project_task_comments (project_id, task_id, author, body) values ($1, $2, $3, $4) returning author as by',
      [...[project, task, author, 'Hi']],
    )
  expect([await sara.query(log, [project]), await say('Omar')]).toEqual([[{ by: 'Sara' }], [{ by: 'Sara' }]])
  await expect(say(null)).rejects.toThrow()
  for (const sql of [
    'update project_time_entries set hours = 9',
    'delete from project_time_entries',
    "update project_task_comments set body = 'No'",
  ]) {
    await expect(sara.query(sql), sql).rejects.toMatchObject(refused)
  }
})

test('nobody works on a project that has ended', async () => {
  const project = await addProject(manager, 'A')
  const task = await addTask(manager, project)
  await manager.query("update projects set status = 'completed'")
  for (const sql of ["update project_tasks set title = 'New'", 'delete from project_tasks']) {
    await expect(manager.query(sql), sql).rejects.toThrow('project_ended')
  }
  await expect(addTask(manager, project)).rejects.toThrow('project_ended')
  await manager.query('insert into project_task_comments (project_id, task_id, author, body) values ($1, $2, $3, $4)', [
    ...[project, task, 'Omar', 'Well done'],
  ])
})

test('the server sums the tasks of a project as the page does, and its cost as its centre does', async () => {
  const linked = await addProject(manager, 'A', { cost_center_id: 'site', status: 'active' })
  const empty = await addProject(manager, 'B')
  const yesterday = addDays(-1)
  const parent = await addTask(manager, linked, { progress: 90, due_date: yesterday })
  await addTask(manager, linked, {
    parent_id: parent,
    progress: 45,
    weight: 3,
    due_date: addDays(7),
    title: 'In a week',
  })
  await addTask(manager, linked, { parent_id: parent, status: 'done', due_date: yesterday })
  await addTask(manager, linked, { status: 'cancelled', progress: 100, due_date: yesterday })
  await addTask(manager, linked, { weight: 0, due_date: addDays(8) })
  await addTask(manager, linked, { due_date: todayISO(), title: 'Today' })

  await db.query(
    `insert into expenses (tenant_id, description, amount, date, cost_center_id)
     values ($1, 'Sand', 40.5, '2020-03-09', 'site'), ($1, 'Rent', 7, '2020-03-09', null)`,
    [owner.id],
  )
  await db.query(
    `insert into payroll (tenant_id, month, details, total, net_paid, gosi_deducted, gosi_employee, gosi_employer)
     values ($1, '2026-03', '[{"employee_id": "x", "net": 25, "cost_center_id": "site"}]', 25, 25, false, 0, 0)`,
    [owner.id],
  )

  const { projects, upcoming } = await figuresOf(manager)
  const [centre] = await owner.query<{ cost: number }>(
    "select (expenses + payroll)::float as cost from cost_centre_sums('2000-01-01', '2100-01-01') where cost_center_id = 'site'",
  )
  const tasks = await manager.query<ProjectTask>(
    'select *, weight::float, due_date::text from project_tasks order by created_at',
  )
  const sums = taskSums(tasks, todayISO())
  expect(sums).toEqual({ progress: 39, overdue: 1 })
  expect(projects.find(({ id }) => id === linked)).toEqual({ id: linked, cost: 65.5, booked: true, ...sums })
  expect(centre.cost).toBe(65.5)
  expect(projects.find(({ id }) => id === empty)).toEqual({
    id: empty,
    cost: 0,
    booked: false,
    progress: 0,
    overdue: 0,
  })
  expect(upcoming.map(({ title, code }) => `${code}: ${title}`)).toEqual(['A: Today', 'A: In a week'])
})
