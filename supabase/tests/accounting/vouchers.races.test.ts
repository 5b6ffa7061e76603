import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
beforeAll(async () => {
  db = await realPostgres()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

const at = (place: number) => `${owner.id}${place}`
const together = <Answer>(call: (place: number) => Promise<Answer>) =>
  Promise.allSettled(Array.from({ length: 8 }, (_, place) => call(place)))
const issue = (id: string) =>
  owner.query('select issue_voucher($1)', [
    {
      ...{ id, kind: 'payment', date: '2026-03-01', party_type: 'supplier', party_name: 'Noor', amount: 10 },
      ...{ method: 'cash', purpose: 'Goods' },
    },
  ])
const count = async (table: string) => (await owner.query(`select from ${table}`)).length

test('a voucher that is issued and voided many times at once moves its money once each way', async () => {
  const issued = await together(() => issue(at(0)))
  expect(issued.every(({ status }) => status === 'fulfilled')).toBe(true)
  expect([await count('cashbox'), await count('supplier_payments')]).toEqual([1, 1])

  const voided = await together(place => owner.query('select void_voucher($1, $2)', [at(0), `Mistake ${place}`]))
  expect(voided.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  expect([await count('cashbox'), await count('supplier_payments')]).toEqual([2, 2])
})

test('vouchers that are issued at once are numbered without a gap', async () => {
  await together(place => issue(at(place)))
  const numbers = await owner.query<{ number: string }>('select number from cash_vouchers order by number')
  expect(numbers.map(({ number }) => number)).toEqual(Array.from({ length: 8 }, (_, place) => `PV-00000${place + 1}`))
})

test('a cheque that many clear at once is paid once, and what many say bounced comes back once', async () => {
  await owner.query(
    `insert into cheques (id, direction, cheque_no, party_name, amount, due_date) values ($1, 'out', '1', 'Noor', 5, '2026-03-01')`,
    [owner.id],
  )
  for (const [round, status] of ['cleared', 'bounced', 'pending', 'cleared', 'bounced'].entries()) {
    await together(() => owner.query('select move_cheque($1, $2)', [owner.id, status]))
    expect(await count('cashbox')).toBe([1, 2, 2, 3, 4][round])
  }
  // Those who clear it and those who say that it bounced come one after the other.
  await together(place => owner.query('select move_cheque($1, $2)', [owner.id, place % 2 ? 'pending' : 'cleared']))
  const [{ status, paid }] = await owner.query(
    'select status, (select sum(amount)::int from cashbox) as paid from cheques',
  )
  expect(paid).toBe(status === 'cleared' ? -5 : 0)
})
