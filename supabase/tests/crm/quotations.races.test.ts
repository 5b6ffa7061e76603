/*
 * Lets eight sellers of one company save quotes at once and then answer the same quote at once, on
 * a real Postgres. Numbers must come out without gaps or doubles, and one answer must win.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('sellers at once write quotes without gaps, and give one answer to each', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into customers (id, name) values ('noor', 'Noor')")
  const sellers = await Promise.all(
    Array.from({ length: 8 }, () => newStaff(db, owner, { permissions: { views: ['sales'] } })),
  )
  const lines = [{ description: 'Paper', qty: 1, price: 10 }]
  await Promise.all(
    sellers.map((seller, at) =>
      seller.query('select save_quote($1)', [{ id: `quote ${at}`, kind: 'quote', customer_id: 'noor', lines }]),
    ),
  )
  const stored = await owner.query<{ number: string }>('select number from sales_quotes order by number')
  // The last four digits must run from 0001 to 0008, in whichever order the sellers got through.
  // The padding with 000 holds for up to nine sellers.
  expect(stored.map(({ number }) => number.slice(-4))).toEqual(sellers.map((_, at) => `000${at + 1}`))

  await owner.query("select move_quote('quote 0', 'sent', '')")
  // Losers are refused, so allSettled is needed to hear everyone. Odd places accept and even ones
  // reject.
  const answers = await Promise.allSettled(
    sellers.map((seller, at) =>
      seller.query("select move_quote('quote 0', $1, $2)", [at % 2 ? 'accepted' : 'rejected', `${at}`]),
    ),
  )
  const [{ status, decided_by }] = await owner.query("select * from sales_quotes where id = 'quote 0'")
  // Those who gave the winning answer again are heard too, so a whole half succeeds.
  const heard = answers.flatMap((answer, at) => (answer.status === 'fulfilled' ? [at] : []))
  expect(heard).toEqual(status === 'accepted' ? [1, 3, 5, 7] : [0, 2, 4, 6])
  // What is stored is the email of one of them, not the text he passed.
  expect(heard.map(at => sellers[at].caller.claims.email)).toContain(decided_by)
})
