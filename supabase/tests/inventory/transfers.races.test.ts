import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('many who send and receive at the same moment move no more than there is, and each transfer once', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into branches (id, name) values ('a', 'Riyadh'), ('b', 'Jeddah')")
  await owner.query("insert into warehouses (code, name, branch_id) values ('A', 'Main', 'a'), ('B', 'Port', 'b')")
  await owner.query("insert into inventory (id, name, qty, warehouse) values ('cups', 'Cups', 5, 'Main')")
  const stock = async () => (await owner.query('select qty, stock_by_warehouse as map from inventory'))[0]

  const done = async (calls: Promise<unknown>[]) =>
    (await Promise.allSettled(calls)).filter(({ status }) => status === 'fulfilled').length
  const eight = Array.from({ length: 8 }, (_, place) => place)
  const transfer = { item_id: 'cups', from_warehouse: 'Main', to_warehouse: 'Port', qty: 1 }
  expect(await done(eight.map(n => owner.query('select transfer_stock($1)', [{ ...transfer, id: `t${n}` }])))).toBe(5)
  expect(await stock()).toEqual({ qty: '5', map: { Main: 0, Port: 0 } })

  const [{ id }] = await owner.query<{ id: string }>('select id from inventory_transfers')
  const ends = eight.map(n => owner.query('select end_transfer($1, $2, $3)', [id, n % 2 === 0, 'Sara']))
  // Whoever says the same as the first is told no fault.
  expect(await done(ends)).toBe(4)
  const { map } = (await stock()) as { map: Record<string, number> }
  expect(map.Main + map.Port).toBe(1)
})
