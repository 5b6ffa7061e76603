/*
 * Lets two transactions overlap on a real PostgreSQL server and checks that a contact written by
 * name ends up with the id of the right customer. In each test one write stays uncommitted while a
 * second one starts outside its transaction.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('a newcomer who takes a name while another gives it up has all that is written from then on', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into customers (name) values ('Noor')")
  let newcomer: Promise<unknown> | undefined
  await owner.run(async tx => {
    await tx.query("update customers set name = 'Noor Trading'")
    newcomer = owner.query("insert into customers (name) values ('Noor')")
    // The second write may have to wait for this transaction, and awaiting it alone in here could
    // then hang for ever. After 300 ms the transaction commits in either case, and the write is
    // awaited outside.
    await Promise.race([newcomer, new Promise(resolve => setTimeout(resolve, 300))])
  })
  await newcomer
  const [{ id }] = await owner.query<{ id: string }>("select id from customers where name = 'Noor'")
  await owner.query("insert into customer_activities (customer_name, type, note) values ('Noor', 'call', 'Hello')")
  expect(await owner.query('select customer_id from customer_activities')).toEqual([{ customer_id: id }])
})

// Both orders must end alike, and the contact says "sara" where the directory says "Sara", so
// letter case must not part them.
test.each([
  [
    'a newcomer',
    "insert into customers (name) values ('Sara')",
    "insert into customer_activities (customer_name, type, note) values ('sara', 'call', 'Hello')",
  ],
  [
    'a document',
    "insert into customer_activities (customer_name, type, note) values ('sara', 'call', 'Hello')",
    "insert into customers (name) values ('Sara')",
  ],
])(
  'whom a document names at the moment at which he is registered, has it: %s comes first',
  async (_, first, second) => {
    const owner = await newOwner(db)
    let other: Promise<unknown> | undefined
    await owner.run(async tx => {
      await tx.query(first)
      other = owner.query(second)
      await Promise.race([other, new Promise(resolve => setTimeout(resolve, 300))])
    })
    await other
    const [{ id }] = await owner.query<{ id: string }>('select id from customers')
    expect(await owner.query('select customer_id from customer_activities')).toEqual([{ customer_id: id }])
  },
)
