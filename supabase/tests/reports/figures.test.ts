import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { RequestStep, WorkflowRequest } from '../../../src/foundation/backend/schema'
import { addDays, todayISO } from '../../../src/foundation/text/dates'
import { overdueRequests } from '../../../src/requests/workflow'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

/** Rows as the procedures of their modules leave them. */
async function store(table: string, ...rows: object[]): Promise<void> {
  for (const row of rows) {
    const whole = { tenant_id: owner.id, ...row }
    const columns = Object.keys(whole).join(', ')
    await db.query(
      `insert into ${table} (${columns}) select ${columns} from jsonb_populate_record(null::${table}, $1)`,
      [JSON.stringify(whole)],
    )
  }
}

const figures = async (user = owner) => {
  const [{ home_figures }] = await user.query<{ home_figures: Record<string, number | null> }>('select home_figures()')
  return home_figures
}

test('a company is led to its first steps until it has taken them, or sells for a month without opening balances', async () => {
  const steps = async (user = owner) =>
    (await user.query<{ steps: unknown }>('select app.first_steps() as steps'))[0].steps
  const begin = (ago: string) =>
    db.query('update settings set created_at = now() - $1::interval where tenant_id = $2', [ago, owner.id])
  expect(await steps()).toEqual({ company: false, item: false, invoice: false, books: false, samples: false })
  await store('settings', { company_name: 'Noor', tax_number: '310122393500003' })
  await store('inventory', { id: `${owner.id}tea`, name: 'Tea' })
  await begin('2 months')
  expect(await steps()).toMatchObject({ company: true, item: true, invoice: false, books: false })
  await store('invoices', invoice('first', 10))
  expect(await steps()).toBeNull()
  await begin('27 days')
  expect(await steps()).toMatchObject({ company: true, item: true, invoice: true, books: false })
  await owner.query("select post_opening_balances('2026-01-01', $1)", [[{ account: '1000', debit: 5 }]])
  expect(await steps()).toBeNull()
  await expect(newStaff(db, owner).then(steps)).rejects.toThrow('not_allowed')
})

// What was sold, and what is owed ------------------------------------------------------------------------------------

const invoice = (id: string, total: number, changes = {}) => ({
  ...{ id: owner.id + id, total, date: todayISO(), customer_name: 'Noor', items: [], payment_method: 'cash' },
  ...changes,
})
const credit = (id: string, total: number, changes = {}) => ({
  ...{ invoice_id: owner.id + id, total, type: 'credit', date: todayISO(), reason: 'Returned', items: [] },
  ...changes,
})
const dollars = { currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75 }

test('sales and debts count what the credit notes leave, in riyals', async () => {
  const owed = { payment_method: 'credit' }
  await store('invoices', invoice('cash', 1150), invoice('debt', 1150, owed))
  expect(await figures()).toMatchObject({ monthSales: 2300, receivables: 1150 })
  await store('invoice_notes', credit('cash', 1150), credit('debt', 1150))
  expect(await figures()).toMatchObject({ monthSales: 0, receivables: 0 })

  await store(
    'invoices',
    invoice('returned', 100.1, owed),
    invoice('foreign', 100, { ...owed, ...dollars, total_functional: 375, vat_total_functional: 0 }),
    invoice('void', 1000, { ...owed, status: 'canceled' }),
    invoice('old', 7, { ...owed, date: '2020-01-31' }),
  )
  await store(
    'invoice_notes',
    credit('returned', 40.05),
    credit('returned', 10, { type: 'debit', customer_name: 'Noor', payment_method: 'credit' }),
    credit('foreign', 20, { ...dollars, total_functional: 75, vat_total_functional: 0 }),
  )
  expect(await figures()).toMatchObject({ monthSales: 370.05, receivables: 377.05 })
})

const aging = (today = '2026-06-30') =>
  owner.query(
    `select customer, invoiced::float, collected::float, outstanding::float,
       array[b0_30, b31_60, b61_90, b90plus]::float[] as ages, trend::float[]
     from app.debt_aging($1) order by outstanding desc`,
    [today],
  )
const due = (id: string, due_date: string, total: number, changes = {}) =>
  invoice(id, total, { date: '2026-01-01', due_date, payment_method: 'credit', ...changes })
const collection = (amount: number, customer = 'Noor') => ({
  description: `تحصيل من العميل: ${customer}`,
  amount,
  date: '2026-06-10',
})

test('collections settle the oldest debt first', async () => {
  await store('invoices', due('a', '2026-06-20', 50.1), due('b', '2026-03-01', 100), due('c', '2026-05-10', 30.2))
  await store('cashbox', collection(110), collection(500, 'Noor Trading'))
  expect(await aging()).toEqual([
    {
      ...{ customer: 'Noor', invoiced: 180.3, collected: 110, outstanding: 70.3 },
      ages: [50.1, 20.2, 0, 0],
      trend: [0, 0, 100, 0, 30.2, -59.9],
    },
  ])
  await store('cashbox', collection(999))
  expect(await aging()).toEqual([])
})

test('a debt ages from the day on which it was due, and one without such a day from its own', async () => {
  await store(
    'invoices',
    ...[invoice('today', 1, { date: '2026-06-30' }), due('later', '2026-08-01', 2), due('31', '2026-05-30', 4)],
    ...[due('60', '2026-05-01', 8), due('61', '2026-04-30', 16), due('90', '2026-04-01', 32)],
    ...[due('91', '2026-03-31', 64), invoice('cash', 128, { date: '2026-01-01' })],
  )
  await db.query("update invoices set payment_method = 'credit', due_date = null where id = $1", [`${owner.id}today`])
  expect(await aging()).toMatchObject([{ outstanding: 127, ages: [3, 12, 48, 64] }])
})

// The other figures --------------------------------------------------------------------------------------------------

test('expenses, staff, stock, hiring and projects', async () => {
  expect(await figures()).toMatchObject({ headcount: 0, saudisationPct: 0 })
  const yesterday = addDays(-1)
  const staff = { name: 'A' }
  await store('app.employees', { ...staff, is_saudi: true }, staff, staff, { ...staff, is_saudi: true, active: false })
  const expense = { description: 'Rent', amount: 20.1, date: todayISO() }
  await store('expenses', { ...expense, paid: false }, expense, { ...expense, date: '2020-01-01' })
  const item = { name: 'A' }
  await store(
    'inventory',
    { ...item, qty: 3 },
    { ...item, qty: 3.5 },
    { ...item, qty: 0, min_stock: 0 },
    { ...item, qty: null },
  )
  const vacancy = { department: 'HR', job_title: 'A' }
  await store('hiring_requests', { ...vacancy, status: 'approved' }, { ...vacancy, status: 'pending_hr' })
  await store(
    'projects',
    { id: 'A', name: 'A', code: 'A', status: 'active' },
    { id: 'B', name: 'B', code: 'B', status: 'planned' },
    { id: 'C', name: 'C', code: 'C', status: 'completed' },
  )
  const task = { project_id: 'A', title: 'A' }
  await store('project_tasks', ...[{ ...task, due_date: yesterday }, { ...task, due_date: todayISO() }, task], {
    ...task,
    due_date: yesterday,
    status: 'done',
  })
  await store('project_tasks', ...['B', 'C'].map(project_id => ({ project_id, title: 'A', due_date: yesterday })))
  expect(await figures()).toMatchObject({
    ...{ monthExpenses: 40.2, headcount: 3, saudisationPct: 33.3, lowStock: 3 },
    ...{ openVacancies: 1, pendingHiring: 1, activeProjects: 1, overdueTasks: 2 },
  })
})

test('the requests that are late are those that the page calls late', async () => {
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()
  const stages = [
    { key: 'a', department: 'hr', sla_hours: 24 },
    { key: 'b', department: 'hr', sla_hours: 5 },
    { key: 'c' },
  ]
  const request = (number: string, changes: object) => ({
    ...{ id: owner.id + number, number, type_code: 'leave', title: 'A', requester_name: 'A', stages_snapshot: stages },
    ...{ status: 'in_progress', current_stage: 0, submitted_at: hoursAgo(23), created_at: hoursAgo(48) },
    ...changes,
  })
  await store(
    'requests',
    request('in time', {}),
    request('late', { submitted_at: hoursAgo(25) }),
    request('never sent', { submitted_at: null }),
    request('decided', { submitted_at: hoursAgo(25), status: 'approved' }),
    request('second stage', { current_stage: 1 }),
    request('second stage, late', { current_stage: 1 }),
    request('second stage, unknown since when', { current_stage: 1 }),
    request('no limit', { current_stage: 2 }),
  )
  const step = (number: string, acted_at: string | null) => ({
    ...{ request_id: owner.id + number, stage_index: 0, status: 'approved' },
    acted_at,
  })
  await store(
    'request_steps',
    ...[step('second stage', hoursAgo(4)), step('second stage, late', hoursAgo(6))],
    step('second stage, unknown since when', null),
  )
  const requests = await owner.query<{ row: WorkflowRequest }>('select to_jsonb(requests) as row from requests')
  const steps = await owner.query<{ row: RequestStep }>('select to_jsonb(request_steps) as row from request_steps')
  const late = overdueRequests(
    requests.map(({ row }) => row),
    steps.map(({ row }) => row),
  )
  expect(late.map(({ number }) => number).sort()).toEqual([
    ...['late', 'never sent', 'second stage, late', 'second stage, unknown since when'],
  ])
  expect(await figures()).toMatchObject({ openRequests: 7, overdueRequests: late.length })
})

test('only administrators see them, and only of their own company', async () => {
  await store('invoices', invoice('a', 100))
  const views = { views: ['hub', 'invoices', 'hr'], approvals: ['finance'] }
  await expect(figures(await newStaff(db, owner, { permissions: views }))).rejects.toThrow('not_allowed')
  expect(await figures(await newStaff(db, owner, { is_admin: true }))).toMatchObject({ monthSales: 100 })
  expect(await figures(await newOwner(db))).toMatchObject({ monthSales: 0 })
})

test('a figure that fails leaves the others, and what the installation lacks counts nothing', async () => {
  await store('invoices', invoice('a', 100))
  await db.exec('begin; alter table expenses rename amount to price; drop view projects cascade')
  await db.query("select set_config('request.jwt.claims', $1, true)", [JSON.stringify(owner.caller.claims)])
  const { rows } = await db.query<{ home_figures: object }>('select home_figures()')
  await db.exec('rollback')
  expect(rows[0].home_figures).toMatchObject({ monthExpenses: null, activeProjects: 0, monthSales: 100 })
})
