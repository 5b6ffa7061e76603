import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('many who confirm a plan at the same moment order everything once', async () => {
  const owner = await newOwner(db)
  const orders = ['Amal', 'Noor'].map(supplier_name => ({
    supplier_name,
    items: [{ id: '1', item_code: `${supplier_name}'s`, qty: 1, unit_price: 1 }],
  }))
  await Promise.all(
    [1, 1, 2, 2, 3, 4, 5, 6].map(run =>
      owner.query('select draft_planned_orders($1, $2)', [`${owner.id}${run}`, orders]),
    ),
  )
  expect(await owner.query('select supplier_name from purchase_orders order by 1')).toEqual([
    { supplier_name: 'Amal' },
    { supplier_name: 'Noor' },
  ])
})
