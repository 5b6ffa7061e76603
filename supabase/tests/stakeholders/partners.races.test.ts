import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

const fulfilled = async (steps: Promise<unknown>[]) =>
  (await Promise.allSettled(steps)).filter(({ status }) => status === 'fulfilled').length
const count = async (user: User, table: string) => (await user.query(`select from ${table}`)).length

test('a day of profit is shared once, whoever closes what at the same moment', async () => {
  const owner = await newOwner(db)
  const colleague = await newStaff(db, owner, { permissions: { views: ['stakeholders'], approvals: ['finance'] } })
  const [{ id }] = await owner.query<{ id: string }>("insert into stk_parties (name) values ('Huda') returning id")
  await owner.query("insert into stk_shares (party_id, effective_from, profit_pct) values ($1, '2026-01-01', 100)", [
    id,
  ])
  const split = JSON.stringify([{ party_id: id, name: 'Huda', pct: 100, amount: 10 }])
  const periods = await owner.query<{ id: string }>(
    `insert into stk_periods (kind, date_from, date_to, revenue, profit, distributable, split, source)
     select 'custom', '2026-01-01', date '2026-01-31' + n, 10, 10, 10, $1::text::jsonb, 'manual' from generate_series(1, 4) as n returning id`,
    [split],
  )
  const steps = [...periods, ...periods].map((period, at) =>
    (at % 2 ? owner : colleague).query('select stk_close_period($1)', [period.id]),
  )
  // Of the period that was first both are told that it is closed.
  expect(await fulfilled(steps)).toBe(2)
  expect(await count(owner, 'stk_ledger')).toBe(1)
})

test('a movement is decided and booked once', async () => {
  const owner = await newOwner(db)
  const clerk = await newStaff(db, owner, { permissions: { views: ['stakeholders'] } })
  await owner.query("insert into stk_parties (id, name) values ('raced', 'Huda')")
  await clerk.query(
    `insert into stk_ledger (id, party_id, entry_date, kind, direction, amount, method)
     values ('moved', 'raced', '2026-01-01', 'contribution', 'credit', 5, 'cash')`,
  )
  const decisions = ['posted', 'rejected'].map(status =>
    owner.query("update stk_ledger set status = $1 where id = 'moved'", [status]),
  )
  expect(await fulfilled(decisions)).toBe(1)
  await db.query("update stk_ledger set status = 'posted' where id = 'moved'")
  const lines = '[{"account": "1000", "debit": 5}, {"account": "3000", "credit": 5}]'
  const postings = [1, 2, 3].map(() =>
    owner.query(
      "select post_journal_entry('je-stk-moved', '2026-01-01', '', 'stakeholder', 'moved', $1::text::jsonb)",
      [lines],
    ),
  )
  expect(await fulfilled(postings)).toBe(1)
  expect(await count(owner, 'cashbox')).toBe(1)
})

test('a movement is taken back once, also while a colleague reverses its entry', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into stk_parties (id, name) values ('mistaken', 'Huda')")
  for (const id of ['slip 1', 'slip 2', 'slip 3', 'slip 4', 'slip 5']) {
    await owner.query(
      `insert into stk_ledger (id, party_id, entry_date, kind, direction, amount, method, status)
       values ($1, 'mistaken', '2026-01-01', 'contribution', 'credit', 5, 'cash', 'posted')`,
      [id],
    )
    const lines = '[{"account": "1000", "debit": 5}, {"account": "3000", "credit": 5}]'
    const sql = "select post_journal_entry('je-stk-' || $1, '2026-01-01', '', 'stakeholder', $1, $2::text::jsonb)"
    await owner.query(sql, [id, lines])
    const takeBack = () => owner.query('select stk_take_back_movement($1)', [id])
    const reverse = () =>
      owner.query("select reverse_journal_entry('je-stk-' || $1, 'back ' || $1, '2026-01-02', '')", [id])
    const answers = await Promise.allSettled([takeBack(), reverse(), takeBack()])
    expect(answers.map(answer => String('reason' in answer && answer.reason))).not.toContainEqual(
      expect.stringContaining('deadlock'),
    )
    expect(await owner.query('select from stk_ledger where takes_back = $1', [id])).toHaveLength(1)
  }
  expect(await owner.query('select sum(amount)::float as cash from cashbox')).toEqual([{ cash: 0 }])
})

test('two withdrawals at the same moment never take out the same profit', async () => {
  const owner = await newOwner(db)
  const move = (partner: string, kind: string, amount: number) =>
    owner.query(
      `insert into stk_ledger (party_id, entry_date, kind, direction, amount, status)
       values ($1, '2026-01-01', $2, 'credit', $3, 'posted')`,
      [partner, kind, amount],
    )
  for (const partner of ['drawing 1', 'drawing 2', 'drawing 3', 'drawing 4', 'drawing 5']) {
    await owner.query("insert into stk_parties (id, name) values ($1, 'Huda')", [partner])
    await move(partner, 'profit_share', 100)
    expect(await fulfilled([1, 2, 3].map(() => move(partner, 'withdrawal', 60)))).toBe(1)
  }
})

test('nothing is missed that is written while a link begins, and nothing crosses over once it ended', async () => {
  const [holding, subsidiary] = [await newOwner(db), await newOwner(db)]
  await subsidiary.query("insert into stk_parties (id, name) values ('linked', 'Huda')")
  await db.query(
    `insert into stk_links (id, holding_tenant, sub_tenant, holding_name, holding_cr, sub_name, sub_cr, mode, scope, status)
     values ('link', $1, $2, 'Holding', '1010000001', 'Sub', '1010000002', 'auto', 'full', 'suspended')`,
    [holding.id, subsidiary.id],
  )
  const write = (amount: number) =>
    subsidiary.query(
      `insert into stk_ledger (party_id, entry_date, kind, direction, amount, status)
       values ('linked', '2026-01-01', 'loan', 'credit', $1, 'posted')`,
      [amount],
    )
  const copied = async () =>
    (await holding.query("select from stk_mirror where kind = 'ledger' and not superseded")).length
  for (let round = 1; round <= 5; round++) {
    const writes = Array.from({ length: 6 }, (_, at) => write(round * 10 + at))
    await Promise.all([...writes, subsidiary.query("select stk_link_resume('link')")])
    expect(await copied()).toBe(round * 6)
    await subsidiary.query("select stk_link_suspend('link', 'because')")
  }

  await subsidiary.query("select stk_link_resume('link')")
  let late: Promise<unknown> | undefined
  await subsidiary.run(async tx => {
    await tx.query("select stk_link_revoke('link', 'because')")
    late = write(1)
  })
  await late
  expect([await copied(), await count(subsidiary, 'stk_ledger')]).toEqual([30, 31])
})
