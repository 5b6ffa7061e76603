import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOperator, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let operators: User[]
beforeAll(async () => {
  db = await realPostgres()
  operators = [await newOperator(db), await newOperator(db, 'recovery')]
})
afterAll(() => db.close())

const lines = ['a', 'b', 'c'].map(hash => ({ line_date: '2026-03-01', amount: 5, fee: 0, hash }))
const take = (operator: User, id: string, brought: object[]) =>
  operator.query('select platform_bank_import($1, $2)', [
    { id, source: 'bank', account_label: 'Main bank', mapping: {} },
    brought,
  ])
const count = async (table: string) => (await db.query(`select from ${table}`)).rows.length

test('a file that two operators take in at the same moment comes in once', async () => {
  const answers = await Promise.allSettled([
    take(operators[0], 'one', lines),
    take(operators[1], 'other', lines.toReversed()),
  ])
  expect(answers.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  expect([await count('platform_bank_statements'), await count('platform_bank_lines')]).toEqual([1, 3])
})

test('a line that two operators settle at the same moment is settled once', async () => {
  const { rows } = await db.query<{ id: string }>('select id from platform_bank_lines order by hash')
  const [a, b, c] = rows.map(({ id }) => id)
  await db.query(
    "insert into platform_revenue (id, date, amount) values ('p', '2026-03-01', 5), ('q', '2026-03-01', 5)",
  )
  const match = async (operator: User, line: string, entry: string) => {
    const [{ answer }] = await operator.query<{ answer: { matched: number } }>(
      'select platform_bank_match($1) as answer',
      [[{ line, entry }]],
    )
    return answer.matched
  }
  const both = <Answer>(work: (operator: User, at: number) => Promise<Answer>) => Promise.all(operators.map(work))
  // One line with two payments, then two lines with one payment.
  expect((await both((operator, at) => match(operator, a, ['p', 'q'][at]))).sort()).toEqual([0, 1])
  const [free] = (
    await db.query<{ id: string }>(
      "select id from platform_revenue where id not in (select coalesce(matched_id, '') from platform_bank_lines)",
    )
  ).rows
  expect((await both((operator, at) => match(operator, [b, c][at], free.id))).sort()).toEqual([0, 1])

  const [open] = (await db.query<{ id: string }>("select id from platform_bank_lines where status = 'unmatched'")).rows
  const created = await Promise.allSettled(
    operators.map((operator, at) =>
      operator.query('select platform_bank_create_entry($1, $2)', [open.id, { id: `entry ${at}` }]),
    ),
  )
  expect(created.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  expect(await count('platform_revenue')).toBe(3)
})
