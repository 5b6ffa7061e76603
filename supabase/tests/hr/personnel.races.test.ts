import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
let clerks: User[]
let sara: string
beforeAll(async () => {
  db = await realPostgres()
})
beforeEach(async () => {
  owner = await newOwner(db)
  sara = `sara ${owner.id}`
  clerks = await Promise.all(Array.from({ length: 5 }, () => newStaff(db, owner, { permissions: { views: ['hr'] } })))
  await owner.query('insert into employees (id, name, salary) values ($1, $2, 3000)', [sara, 'Sara'])
})
afterAll(() => db.close())

test('a contract that several renew at the same moment is renewed once', async () => {
  const [{ id }] = await owner.query<{ id: string }>(
    `insert into employee_contracts (employee_id, contract_type, start_date, end_date, basic_salary)
     values ($1, 'fixed', '2025-01-01', '2025-12-31', 3000) returning id`,
    [sara],
  )
  const answers = await Promise.all(clerks.map(clerk => clerk.query("select id from renew_contract($1, '')", [id])))
  expect(new Set(answers.map(rows => JSON.stringify(rows))).size).toBe(1)
  expect(await owner.query('select status from employee_contracts order by start_date')).toEqual([
    { status: 'renewed' },
    { status: 'active' },
  ])
})

test('ticks of colleagues all count, and nobody leaves with what is handed to him meanwhile', async () => {
  for (let round = 0; round < 6; round++) {
    const person = `${round} ${sara}`
    await owner.query('insert into employees (id, name) values ($1, $1)', [person])
    const [{ id }] = await owner.query<{ id: string }>(
      `insert into employee_offboardings (employee_id, reason, last_day) values ($1, 'resignation', '2026-01-01') returning id`,
      [person],
    )
    const items = ['custody', 'handover', 'accounts', 'finance', 'exit']
    await Promise.all(items.map((item, at) => clerks[at].query('select tick_clearance($1, $2, true)', [id, item])))
    expect(await owner.query('select status from employee_offboardings where id = $1', [id])).toEqual([
      { status: 'cleared' },
    ])

    const results = await Promise.allSettled([
      clerks[0].query('select settle_offboarding($1)', [id]),
      clerks[1].query(
        "insert into employee_assets (employee_id, asset_name, issued_date) values ($1, 'Laptop', '2026-01-01')",
        [person],
      ),
    ])
    expect(results.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  }
})
