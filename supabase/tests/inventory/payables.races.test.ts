import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('a bill that many pay at the same moment is paid once', async () => {
  const owner = await newOwner(db)
  const supplier = { supplier_name: 'Amal', date: '2026-05-02' }
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 100, tax_rate: 0 }]
  const id = randomUUID()
  await owner.query('select post_purchase($1)', [{ ...supplier, id, items, payment_method: 'credit' }])
  const payments = await Promise.allSettled(
    Array.from({ length: 12 }, (_, place) =>
      owner.query('select pay_supplier($1)', [
        { ...supplier, id: randomUUID(), amount: 100, method: 'bank', purchase_id: place % 2 ? id : null },
      ]),
    ),
  )
  const refused = payments.flatMap(payment => (payment.status === 'rejected' ? [`${payment.reason}`] : []))
  expect(refused).toHaveLength(11)
  for (const reason of refused) expect(reason).toContain('more_than_owed')
  expect(await owner.query("select sum(amount) from cashbox where description ~ 'Amal'")).toEqual([{ sum: '-100.00' }])
})

test('who pays under the former name of a supplier waits for a payment under the new one', async () => {
  const owner = await newOwner(db)
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 100, tax_rate: 0 }]
  const bill = { id: randomUUID(), supplier_name: 'Amal', date: '2026-05-02', payment_method: 'credit', items }
  await owner.query('select post_purchase($1)', [bill])
  await owner.query("insert into suppliers (name) values ('Amal')")
  await owner.query("update suppliers set name = 'Amal Trading'")
  const paymentTo = (supplier_name: string) => [
    { id: randomUUID(), supplier_name, date: bill.date, amount: 100, method: 'bank' },
  ]
  let second: Promise<unknown> | undefined
  await owner.run(async tx => {
    await tx.query('select pay_supplier($1)', paymentTo('Amal Trading'))
    second = owner.query('select pay_supplier($1)', paymentTo('Amal')).catch(String)
    await Promise.race([second, new Promise(resolve => setTimeout(resolve, 300))])
  })
  expect(await second).toContain('more_than_owed')
})
