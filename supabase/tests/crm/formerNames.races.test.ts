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
    await Promise.race([newcomer, new Promise(resolve => setTimeout(resolve, 300))])
  })
  await newcomer
  expect(await owner.query("select app.known_as('Noor', 'customers') as means")).toEqual([{ means: 'Noor' }])
})
