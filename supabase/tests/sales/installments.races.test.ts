import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('cashiers who collect a whole plan at the same moment write one receipt for each instalment, and complete it', async () => {
  const owner = await newOwner(db)
  const plan = {
    id: owner.id,
    customer_name: 'Noor',
    total: 90,
    count: 3,
    frequency: 'monthly',
    first_due: '2026-01-01',
  }
  await owner.query('select create_installment_plan($1)', [plan])
  const dues = await owner.query('select id from installments')

  const collections = await Promise.allSettled(
    [1, 2, 3, 4].flatMap(cashier =>
      dues.map(({ id }) => owner.query("select collect_installment($1, $2, 30, 30, 'cash')", [`${cashier} ${id}`, id])),
    ),
  )
  expect(collections.filter(({ status }) => status === 'fulfilled')).toHaveLength(3)
  expect(await owner.query('select amount::int from cashbox')).toEqual([30, 30, 30].map(amount => ({ amount })))
  expect(await owner.query('select status from installment_plans')).toEqual([{ status: 'completed' }])
})

test('one receipt sent for two instalments at the same moment settles one of them', async () => {
  const owner = await newOwner(db)
  const plan = { customer_name: 'Noor', total: 60, count: 2, frequency: 'monthly', first_due: '2026-01-01' }
  const tries = Array.from({ length: 12 }, (_, at) => `${owner.id} ${at}`)
  for (const id of tries) await owner.query('select create_installment_plan($1)', [{ ...plan, id }])

  for (const id of tries) {
    const dues = await owner.query('select id from installments where plan_id = $1', [id])
    await Promise.allSettled(
      dues.map(due => owner.query("select collect_installment($1, $2, 30, 30, 'cash')", [`receipt ${id}`, due.id])),
    )
  }
  const [books] = await owner.query(
    'select (select sum(paid_amount)::int from installments) as settled, (select sum(amount)::int from cashbox) as received',
  )
  expect(books).toEqual({ settled: 360, received: 360 })
})
