import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
})
afterAll(() => db.close())

const post = (user: User, id: string, lines: unknown[], sourceId: string | null = null) =>
  user.query("select post_journal_entry($1, '2026-05-01', 'Rent', 'stakeholder', $2, $3)", [id, sourceId, lines])
const reverse = (user: User, id: string, newId: string) =>
  user.query("select reverse_journal_entry($1, $2, '2026-05-02', 'Reversal of: Rent')", [id, newId])

const CASH = { account: '1000', credit: 0.3 }
const RENT = [{ account: '5000', debit: 0.1 }, { account: '5000', debit: 0.2, cost_center_id: 'c' }, CASH]

test('an entry is posted once, answered once, and never otherwise changed', async () => {
  await post(owner, 'je-1', RENT, 'doc')
  await expect(post(owner, 'je-1', RENT)).rejects.toThrow('duplicate key')
  await expect(post(owner, 'je-2', RENT, 'doc')).rejects.toThrow('duplicate key')

  await reverse(owner, 'je-1', 'je-3')
  await expect(reverse(owner, 'je-1', 'je-4')).rejects.toThrow('duplicate key')
  await expect(reverse(owner, 'je-3', 'je-5')).rejects.toThrow('not_reversible')
  await expect(reverse(await newOwner(db), 'je-1', 'je-6')).rejects.toThrow('not_reversible')

  expect(
    await owner.query(
      'select entry_id, account, debit::float, credit::float, cost_center_id from journal_lines order by id',
    ),
  ).toEqual([
    { entry_id: 'je-1', account: '5000', debit: 0.1, credit: 0, cost_center_id: null },
    { entry_id: 'je-1', account: '5000', debit: 0.2, credit: 0, cost_center_id: 'c' },
    { entry_id: 'je-1', account: '1000', debit: 0, credit: 0.3, cost_center_id: null },
    { entry_id: 'je-3', account: '5000', debit: 0, credit: 0.1, cost_center_id: null },
    { entry_id: 'je-3', account: '5000', debit: 0, credit: 0.2, cost_center_id: 'c' },
    { entry_id: 'je-3', account: '1000', debit: 0.3, credit: 0, cost_center_id: null },
  ])
  await expect(owner.query("update journal_entries set memo = ''")).rejects.toMatchObject({ code: '42501' })
})

test('an entry that was typed is posted once, however often a page that got no answer sends it', async () => {
  const company = await newOwner(db)
  await company.query("insert into customers (id, name) values ('noor ' || app.tenant_id(), 'Noor')")
  const owed = { account: '1100', debit: 0.1, party_id: `noor ${company.id}`, party_name: 'Noor' }
  const other = { account: '1100', debit: 0.2, party_name: 'Huda' }
  const bank = { account: '1010', credit: 0.3 }
  const typed = (lines: object[], memo = 'Rent', date = '2026-05-01', source: string | null = null) =>
    company.query("select post_journal_entry($1, $2, $3, 'manual', $4, $5)", [
      ...[`typed ${company.id}`, date, memo, source],
      lines,
    ])
  for (const lines of [
    [owed, other, bank],
    [bank, other, owed],
  ])
    await typed(lines)
  const changed: Parameters<typeof typed>[] = [
    [[owed, other, { ...bank, account: '1000' }]],
    [[owed, { ...other, party_name: 'Omar' }, bank]],
    [[owed, { ...other, cost_center_id: 'c' }, bank]],
    [[{ ...owed, debit: 0.3 }, bank]],
    [[owed, other, bank], 'Rent of May'],
    [[owed, other, bank], 'Rent', '2026-05-02'],
    [[owed, other, bank], 'Rent', '2026-05-01', 'doc'],
  ]
  for (const sent of changed) await expect(typed(...sent), JSON.stringify(sent)).rejects.toThrow('duplicate key')

  const back = [`typed ${company.id}`, `back ${company.id}`] as const
  for (const _ of ['lost', 'answered']) await reverse(company, ...back)
  expect(await company.query('select from journal_entries')).toHaveLength(2)
})

test.each([
  ['sides that differ by a halala', [{ account: '5000', debit: 0.31 }, CASH], 'unbalanced'],
  ['a single line', [CASH], 'unbalanced'],
  ['nothing', [], 'unbalanced'],
  ['an account that the company lacks', [{ account: '5999', debit: 0.3 }, CASH], 'unknown_account'],
  [
    'a line on both sides',
    [
      { account: '5000', debit: 0.3, credit: 0.3 },
      { account: '1000', debit: 1, credit: 1 },
    ],
    'check',
  ],
  [
    'a negative amount',
    [
      { account: '5000', debit: -1 },
      { account: '1000', debit: 1 },
    ],
    'check',
  ],
])('refused, and nothing is stored: %s', async (_, lines, message) => {
  await expect(post(owner, 'je-bad', lines)).rejects.toThrow(message)
  expect(await owner.query("select from journal_entries where id = 'je-bad'")).toEqual([])
})

test('posting takes the right to approve finances', async () => {
  const accountant = await newStaff(db, owner, { permissions: { approvals: ['finance'] } })
  const clerk = await newStaff(db, owner, { permissions: { views: ['journal'], approvals: ['hr'] } })
  await post(accountant, 'je-8', RENT)
  await expect(post(clerk, 'je-9', RENT)).rejects.toMatchObject({ code: '42501' })
  await expect(reverse(clerk, 'je-8', 'je-10')).rejects.toMatchObject({ code: '42501' })
})

test('what was accrued for a month counts there, and ends later', async () => {
  await post(owner, 'je-accrual', RENT)
  await owner.query("select reverse_journal_entry('je-accrual', 'je-ended', '2026-06-03', '', p_was_right => true)")
  const ended = "select entry_date::text as day from journal_entries where id = 'je-ended'"
  expect(await owner.query(ended)).toEqual([{ day: '2026-06-03' }])
})

const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
const NEW_YEARS_EVE = '2025-12-31'

const voucher = { kind: 'payment', party_type: 'other', party_name: 'Noor', purpose: 'Paint', category: 'Repairs' }
const undoings: [string, (id: string, by: User) => Promise<unknown>, (id: string, by: User) => Promise<unknown>][] = [
  [
    'an entry',
    (id, by) =>
      by.query("select post_journal_entry($1, $2, 'Rent', 'manual', null, $3)", [
        id,
        NEW_YEARS_EVE,
        [
          { account: '5000', debit: 9000 },
          { account: '1000', credit: 9000 },
        ],
      ]),
    (id, by) => by.query("select reverse_journal_entry($1, $1 || ' back', $2, '')", [id, today]),
  ],
  [
    'a voucher',
    (id, by) =>
      by.query('select issue_voucher($1)', [{ ...voucher, id, date: NEW_YEARS_EVE, amount: 9000, method: 'cash' }]),
    (id, by) => by.query("select void_voucher($1, 'Mistake')", [id]),
  ],
  [
    'a collection',
    (id, by) => by.query("select record_customer_payment($1, 'Noor', 9000, 'cash', $2)", [id, NEW_YEARS_EVE]),
    (id, by) => by.query('select take_back_payment($1)', [id]),
  ],
]
test.each(undoings)('%s is taken back on its own day, or today once that is closed', async (_, enter, undo) => {
  for (const [closed, day] of [
    [null, NEW_YEARS_EVE],
    [NEW_YEARS_EVE, today],
  ]) {
    const company = await newOwner(db)
    await enter(`wrong ${company.id}`, company)
    await company.query('insert into period_locks (locked_through) values ($1)', [closed])
    await undo(`wrong ${company.id}`, company)
    const rows = await company.query(
      `select 'journal' as book, entry_date::text as date from journal_lines
       union select 'cash', date::text from cashbox
       union select 'cost', date::text from expenses`,
    )
    for (const book of new Set(rows.map(({ book }) => book))) {
      const days = rows.filter(row => row.book === book).map(({ date }) => date)
      expect(days.sort(), `${book}, closed through ${closed}`).toEqual([...new Set([NEW_YEARS_EVE, day])])
    }
  }
})
