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

test.each([
  ['settings', 'company_name', 'tax_number', '300000000000003'],
  ['bank_accounts', 'bank_name', 'iban', 'SA0380000000608010167519'],
  ['employees', 'name', 'iqama_number', '2123456789'],
  ['customers', 'name', 'phone', '+966 50 333 4444'],
])('%s keep a number without the marks that nobody sees', async (table, name, column, number) => {
  const owner = await newOwner(db)
  const marked = `\u202a\u2066${number}\u2069`
  const add = `insert into ${table} (${name}, ${column}) values ('A', $1) returning id`
  const [{ id }] = await owner.query<{ id: string }>(add, [marked])
  const stored = async () => (await owner.query(`select ${column} as number from ${table}`))[0]
  expect(await stored()).toEqual({ number })
  await owner.query(`update ${table} set ${column} = $1 where id = $2`, [`\u200f${number}`, id])
  expect(await stored()).toEqual({ number })
})
