import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test.each(['branches', 'warehouses'])(
  'one of the %s is the default, and a new one takes its place at once',
  async table => {
    const owner = await newOwner(db)
    const other = await newOwner(db)
    const add = `insert into ${table} (code, name, is_default) values ($1, $1, true)`
    await other.query(add, ['OTHER'])
    await owner.query(add, ['OLD'])
    await owner.query(add, ['NEW'])
    const defaults = async (user = owner) =>
      (await user.query<{ code: string }>(`select code from ${table} where is_default`)).map(({ code }) => code)
    expect(await defaults()).toEqual(['NEW'])
    await owner.query(`update ${table} set is_default = true where code = 'OLD'`)
    expect([await defaults(), await defaults(other)]).toEqual([['OLD'], ['OTHER']])
    await expect(owner.query(`update ${table} set active = false where code = 'OLD'`)).rejects.toThrow('check')
  },
)

test('two warehouses of one name would be one stock: the second is refused, and an item takes the name of the first', async () => {
  const owner = await newOwner(db)
  const add = (code: string, name: string, user = owner) =>
    user.query('insert into warehouses (code, name) values ($1, $2)', [code, name])
  await add('A', 'مستودع الرياض')
  await expect(add('B', 'مستودع  الرياض\u200f')).rejects.toThrow('warehouse_name_taken')
  await add('B', 'مستودع الرياض - العليا')
  await add('A', 'مستودع الرياض', await newOwner(db))
  const item =
    "insert into inventory (code, name, warehouse) values ('I', 'Rice', ' مستودع الريّاض') returning warehouse"
  expect(await owner.query(item)).toEqual([{ warehouse: 'مستودع الرياض' }])
})
