import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('many who ask for quotes and award at the same moment make one request and one order', async () => {
  const owner = await newOwner(db)
  const lines = [{ id: 'a', description: 'Paper', qty: 1, unit_price: 1 }]
  await owner.query('select save_requisition($1)', [{ id: owner.id, lines }])
  await owner.query('select approve_requisition($1)', [owner.id])

  const eight = [1, 2, 3, 4, 5, 6, 7, 8]
  await Promise.all(eight.map(() => owner.query('select request_quotes($1)', [owner.id])))
  const [rfq, ...others] = await owner.query<{ id: string }>('select id from rfqs')
  expect(others).toEqual([])

  const offer = (n: number) => ({ id: `${owner.id}${n}`, rfq_id: rfq.id, supplier_name: `Supplier ${n}`, lines })
  await Promise.all(eight.map(n => owner.query('select save_supplier_quote($1)', [offer(n)])))
  const awards = await Promise.allSettled(
    [...eight, ...eight].map(n => owner.query('select award_quote($1)', [offer(n).id])),
  )
  // Whoever awards the same quote once more is told that it was done.
  expect(awards.filter(({ status }) => status === 'fulfilled')).toHaveLength(2)
  expect(await owner.query('select from purchase_orders')).toHaveLength(1)
})
