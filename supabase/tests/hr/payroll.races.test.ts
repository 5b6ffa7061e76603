import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff, type User } from '../../callers'
import { approve, monthOf, payAdvance, payMonth, runOf } from './payrollRun'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
let clerks: User[]
beforeAll(async () => {
  db = await realPostgres()
})
beforeEach(async () => {
  owner = await newOwner(db)
  clerks = await Promise.all(Array.from({ length: 6 }, () => newStaff(db, owner, { permissions: { views: ['hr'] } })))
  await owner.query('insert into employees (id, name, salary) values ($1, $2, 3000)', [`sara ${owner.id}`, 'Sara'])
  await owner.query(
    `insert into hr_requests (id, employee_id, type, amount, status)
     select kind || $1, $2, kind, 100, case kind when 'advance' then 'pending_dept' else 'approved' end
     from unnest('{bonus,penalty,advance}'::text[]) as kind`,
    [owner.id, `sara ${owner.id}`],
  )
  await payAdvance(owner, `advance${owner.id}`)
})
afterAll(() => db.close())

const MONTH = '2026-03'
const succeeded = (results: PromiseSettledResult<unknown>[]) =>
  results.filter(({ status }) => status === 'fulfilled').length
const reasons = (results: PromiseSettledResult<unknown>[]) =>
  results.flatMap(result => (result.status === 'rejected' ? [String(result.reason.message).split(':')[0]] : []))

test('of all who approve a month at the same moment one does, however often his page asks', async () => {
  const read = await monthOf(owner, MONTH)
  const own = runOf(MONTH, read, { id: `same ${owner.id}` })
  const results = await Promise.allSettled(
    clerks.map((clerk, at) =>
      approve(clerk, at % 2 ? own : runOf(MONTH, read, { id: `${at} ${owner.id}` }), ['again']),
    ),
  )
  expect([1, 3]).toContain(succeeded(results))
  expect(new Set(reasons(results))).toEqual(new Set(['payroll_changed']))
  expect(await owner.query('select net_paid from payroll')).toEqual([{ net_paid: '2900' }])
  expect(await owner.query('select from payroll_items')).toHaveLength(3)
})

test('an advance is taken once, also by the runs of two months that are approved at the same moment', async () => {
  const months = ['2026-02', '2026-03', '2026-04']
  const runs = []
  for (const month of months) runs.push(runOf(month, await monthOf(owner, month), { id: `${month} ${owner.id}` }))
  const results = await Promise.allSettled(runs.map((run, at) => approve(clerks[at], run)))
  expect(succeeded(results)).toBe(1)
  expect(reasons(results)).toEqual(['payroll_changed', 'payroll_changed'])
  expect(await owner.query('select sum(amount)::int as taken from payroll_items')).toEqual([{ taken: 300 }])
})

test('what changes while a run is approved counts in it as the page showed it, or the run is refused', async () => {
  for (let round = 0; round < 8; round++) {
    const month = `2025-${String(round + 1).padStart(2, '0')}`
    const id = `penalty ${round} ${owner.id}`
    await owner.query(
      "insert into hr_requests (id, employee_id, type, amount, status) values ($1, $2, 'penalty', 70, 'approved')",
      [id, `sara ${owner.id}`],
    )
    const run = runOf(month, await monthOf(owner, month), { id: `${month} ${owner.id}` })
    const [approval, change] = await Promise.allSettled([
      approve(clerks[0], run),
      owner.query("update hr_requests set status = 'rejected' where id = $1 and status = 'approved' returning id", [
        id,
      ]),
    ])
    const rejected = change.status === 'fulfilled' && change.value.length > 0
    expect(approval.status).toBe(rejected ? 'rejected' : 'fulfilled')
  }
})

test('a run is taken back or its transfer recorded, never both', async () => {
  for (let round = 0; round < 6; round++) {
    const month = `2025-${String(round + 1).padStart(2, '0')}`
    const run = await payMonth(owner, month, { id: `${month} ${owner.id}` })
    const transfer = {
      ...{ id: `t ${month} ${owner.id}`, run_id: run.id, bank_key: 'rajhi', bank_name: 'R' },
      ...{ transferred_on: '2025-12-31', bank_ref: '1' },
    }
    const results = await Promise.allSettled([
      clerks[0].query('select take_back_payroll($1)', [run.id]),
      clerks[1].query('select record_salary_transfer($1)', [transfer]),
    ])
    expect(succeeded(results)).toBe(1)
    const [{ runs, transfers }] = await owner.query(
      `select (select count(*)::int from payroll where month = $1) as runs,
              (select count(*)::int from payroll_transfers where month = $1) as transfers`,
      [month],
    )
    expect(runs).toBe(transfers)
  }
})

test('an advance is recovered once: by pay, in cash, or not at all because it is taken back', async () => {
  for (let round = 0; round < 6; round++) {
    const [month, id] = [`2025-${String(round + 1).padStart(2, '0')}`, `advance ${round} ${owner.id}`]
    await owner.query(
      "insert into hr_requests (id, employee_id, type, amount, status) values ($1, $2, 'advance', 70, 'pending_dept')",
      [id, `sara ${owner.id}`],
    )
    await payAdvance(owner, id)
    const run = runOf(month, await monthOf(owner, month), { id: `${month} ${owner.id}` })
    const receipt = {
      ...{ id: `r ${month} ${owner.id}`, kind: 'receipt', date: '2025-12-31', party_type: 'employee' },
      ...{ party_id: `sara ${owner.id}`, party_name: 'Sara', amount: 70, method: 'cash', purpose: 'Back' },
    }
    const take = () => owner.query("select take_back_request($1, 'Owner')", [id])
    const results = await Promise.allSettled([
      approve(clerks[0], run),
      owner.query('select issue_voucher($1)', [receipt]),
      take(),
      take(),
    ])
    expect(reasons(results).filter(reason => !['payroll_changed', 'advance_recovered'].includes(reason))).toEqual([])
    const [{ staff, open }] = await owner.query(
      `select (select sum(debit - credit)::int from journal_lines where account = '1060') as staff,
         (select coalesce(sum((employee -> 'owed' ->> 'advance')::numeric), 0)::int
          from jsonb_array_elements(payroll_month('2026-01') -> 'employees') as employee) as open`,
    )
    expect(staff).toBe(open)
  }
})

test('an advance that a leaver’s settlement, pay and a receipt take at the same moment is taken once, and owed again once all that was a mistake', async () => {
  const person = `sara ${owner.id}`
  const staff = async () => {
    const { rows } = await db.query<{ booked: number; owed: number }>(
      `select (select sum(debit - credit)::int from journal_lines where account = '1060' and tenant_id = $1) as booked,
         (select coalesce(sum(owed), 0)::int from app.open_items($1) where kind = 'advance') as owed`,
      [owner.id],
    )
    return rows[0]
  }
  await owner.query("update employees set hire_date = '2010-01-01' where id = $1", [person])
  for (let round = 0; round < 6; round++) {
    const month = `2025-${String(round + 1).padStart(2, '0')}`
    const [{ id: leaving }] = await owner.query<{ id: string }>(
      `insert into employee_offboardings (employee_id, reason, last_day, deductions)
       values ($1, 'resignation', '2025-12-31', 200) returning id`,
      [person],
    )
    await db.query("update employee_offboardings set status = 'cleared' where id = $1", [leaving])
    const run = runOf(month, await monthOf(owner, month), { id: `${month} ${owner.id}` })
    const receipt = {
      ...{ id: `r ${month} ${owner.id}`, kind: 'receipt', date: '2025-12-31', party_type: 'employee' },
      ...{ party_id: person, party_name: 'Sara', amount: 100, method: 'cash', purpose: 'Back' },
    }
    const settle = (clerk: User) => clerk.query('select settle_offboarding($1)', [leaving])
    const results = await Promise.allSettled([
      settle(clerks[0]),
      settle(clerks[1]),
      approve(clerks[2], run),
      owner.query('select issue_voucher($1)', [receipt]),
    ])
    expect(reasons(results).filter(reason => reason !== 'payroll_changed')).toEqual([])
    expect(await staff()).toEqual({ booked: 0, owed: 0 })

    const back = await Promise.allSettled([
      ...clerks.slice(0, 2).map(clerk => clerk.query('select unsettle_employee($1)', [person])),
      owner.query("select void_voucher($1, 'Not hers')", [receipt.id]),
      results[2].status === 'fulfilled' && clerks[2].query('select take_back_payroll($1)', [run.id]),
    ])
    expect(reasons(back)).toEqual([])
    expect(await staff()).toEqual({ booked: 100, owed: 100 })
    await owner.query("update employee_offboardings set status = 'cancelled' where status = 'cleared'")
  }
})

test('pay that colleagues hand out while its run comes and goes settles it once', async () => {
  const omar = `omar ${owner.id}`
  await owner.query(`insert into employees (id, name, salary, hire_date) values ($1, 'Omar', 3000, '2020-01-01')`, [
    omar,
  ])
  const cashiers = await Promise.all(
    clerks.slice(2).map(() => newStaff(db, owner, { permissions: { views: ['treasury_bank'] } })),
  )
  for (let round = 0; round < 5; round++) {
    const month = `2025-${String(round + 1).padStart(2, '0')}`
    const name = (document: string) => `${document} ${month} ${owner.id}`
    const give = (at: number, amount: number) =>
      cashiers[at].query('select issue_voucher($1)', [
        {
          ...{ id: name(`pay ${at}`), kind: 'payment', date: `${month}-27`, party_type: 'employee', party_id: omar },
          ...{ party_name: 'Omar', amount, method: 'cash', purpose: 'Pay', category: 'Salaries & wages', pays: month },
        },
      ])
    const run = runOf(month, await monthOf(owner, month), { id: name('wrong') })
    const atOnce: (() => Promise<unknown>)[][] = [
      [() => approve(clerks[0], run), () => give(0, 1500), () => give(1, 1500)],
      [
        () => clerks[0].query('select take_back_payroll($1)', [run.id]),
        () => owner.query(`select void_voucher($1, 'Mistake')`, [name('pay 0')]),
        () => give(2, 1000),
      ],
      [() => approve(clerks[0], { ...run, id: name('right') }), () => give(3, 500)],
    ]
    for (const steps of atOnce) {
      expect(reasons(await Promise.allSettled(steps.map(step => step())))).toEqual([])
      const { rows } = await db.query(
        `select (select coalesce(sum(owed - settled), 0) from app.pay_debts where tenant_id = $1)
           = (select coalesce(sum(credit - debit), 0) from journal_lines where account = '2000' and tenant_id = $1) as same`,
        [owner.id],
      )
      expect(rows).toEqual([{ same: true }])
    }
    const { rows } = await db.query(
      `select sum(owed - settled)::int as open from app.pay_debts where month = $1 and employee_id = $2`,
      [month, omar],
    )
    expect(rows).toEqual([{ open: 0 }])
  }
  const [{ cost }] = await owner.query(
    `select sum(debit - credit)::int as cost from journal_lines where account = '5000'`,
  )
  expect(cost).toBe(0)
})

test('whoever is deleted while a run pays him stays, or that run is refused', async () => {
  for (let round = 0; round < 8; round++) {
    const id = `mistake ${round} ${owner.id}`
    await owner.query("insert into employees (id, name, salary) values ($1, 'Entered by mistake', 5000)", [id])
    const month = `2026-${String(round + 1).padStart(2, '0')}`
    const run = runOf(month, await monthOf(owner, month))
    const results = await Promise.allSettled([
      approve(clerks[0], run),
      clerks[1].query('delete from employees where id = $1', [id]),
    ])
    expect([['payroll_changed'], ['employee_unpaid']]).toContainEqual(reasons(results))
    if (results[0].status === 'fulfilled') await owner.query('select take_back_payroll($1)', [run.id])
    await owner.query('delete from employees where id = $1', [id])
  }
})
