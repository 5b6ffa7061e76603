import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, type User } from '../../callers'
import { payAdvance, payMonth } from './payrollRun'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

/** What day it is for the company, until the test is over. */
const itIs = (day: string | null) =>
  db.exec(`create or replace function app.today() returns date language sql stable set search_path = '' as
    $$ select ${day ? `'${day}'::date` : "(now() at time zone 'Asia/Riyadh')::date"} $$`)
afterEach(() => itIs(null))

let ids = 0
const newId = (kind: string) => `${kind} ${++ids}`

async function hire(name: string, values: Record<string, unknown> = {}) {
  const row = { id: newId(name), name, salary: 3000, hire_date: '2020-01-01', ...values }
  await owner.query(
    `insert into employees (${Object.keys(row)}) values (${Object.keys(row).map((_, at) => `$${at + 1}`)})`,
    Object.values(row),
  )
  return row.id
}

/** A departmental request that was approved, and so paid. */
async function advance(employee: string, amount: number) {
  const id = newId('advance')
  await owner.query(
    "insert into hr_requests (id, employee_id, type, amount, status) values ($1, $2, 'advance', $3, 'pending_dept')",
    [id, employee, amount],
  )
  await payAdvance(owner, id)
  return id
}

async function receive(employee: string, amount: number, values: Record<string, unknown> = {}) {
  const id = newId('receipt')
  await owner.query('select issue_voucher($1)', [
    {
      ...{ id, kind: 'receipt', date: '2026-03-20', party_type: 'employee', party_id: employee, party_name: 'X' },
      ...{ amount, method: 'cash', purpose: 'Gives back', ...values },
    },
  ])
  return id
}

const balance = async (account: string) =>
  (
    await owner.query<{ sum: number }>(
      'select coalesce(sum(debit - credit), 0)::float as sum from journal_lines where account = $1',
      [account],
    )
  )[0].sum

/** What employees owe and are owed by the records, beside what the journal says. */
async function checkBooks(given = 0) {
  const { rows } = await db.query<{ advances: number; wages: number }>(
    `select (select coalesce(sum(owed), 0) from app.open_items($1) where kind = 'advance')::float as advances,
      app.owed($1, 'wages')::float as wages`,
    [owner.id],
  )
  expect({ 1060: await balance('1060'), 2000: await balance('2000') }).toEqual({
    1060: rows[0].advances,
    2000: -rows[0].wages - given,
  })
  expect(await owner.query('select * from ledger_assets_reconciliation() where diff <> 0')).toEqual([])
}

interface Case {
  /** What went wrong before the run of March, and how it is put right before that of April. */
  before?: (id: string) => Promise<unknown>
  after?: (id: string) => Promise<unknown>
  /** Salary, bonus, penalty, advance and net of his payslips. */
  slips: [march: number[], april: number[]]
  /** What he gave beyond his debts. */
  given?: number
}

test.each<[string, Case]>([
  [
    'an advance that was given back in cash isn’t deducted again, nor is what was given beyond it',
    {
      async before(id) {
        await advance(id, 500)
        await advance(id, 300)
        await receive(id, 600)
        await receive(id, 250)
      },
      slips: [
        [3000, 0, 0, 0, 3000],
        [3000, 0, 0, 0, 3000],
      ],
      given: 50,
    },
  ],
  [
    'the oldest advance is given back first, and a receipt that was void leaves it owed',
    {
      async before(id) {
        await advance(id, 500)
        await advance(id, 300)
        const receipt = await receive(id, 600)
        await payMonth(owner, '2026-02')
        await owner.query("select void_voucher($1, 'Not his')", [receipt])
      },
      slips: [
        [3000, 0, 0, 600, 2400],
        [3000, 0, 0, 0, 3000],
      ],
    },
  ],
  [
    'pay that the bank returned settles no advance',
    {
      async before(id) {
        await advance(id, 500)
        await receive(id, 400, { category: 'الرواتب والأجور' })
      },
      slips: [
        [3000, 0, 0, 500, 2500],
        [3000, 0, 0, 0, 3000],
      ],
    },
  ],
])('%s', async (_, { before, after, slips, given }) => {
  await itIs('2026-03-25')
  const id = await hire('Sara')
  await before?.(id)
  await checkBooks(given)
  const slip = async (month: string) => {
    const { details } = await payMonth(owner, month)
    await checkBooks(given)
    return details.map(line => [line.salary, line.bonus, line.penalty, line.advance_deduction, line.net])
  }
  expect(await slip('2026-03')).toEqual([slips[0]])
  await itIs('2026-04-25')
  await after?.(id)
  expect(await slip('2026-04')).toEqual([slips[1]])
})
