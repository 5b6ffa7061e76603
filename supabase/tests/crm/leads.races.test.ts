/*
 * Lets eight conversions of four leads, which share the company Noor, run at once on a real
 * Postgres. The first to get through makes the customer and wins its lead, and the other leads
 * must find that customer and stay open.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('colleagues who convert the leads of one company at the same moment make one customer', async () => {
  const owner = await newOwner(db)
  const leads = ['a', 'b', 'c', 'd'].map(name => owner.id + name)
  for (const id of leads) await owner.query("insert into crm_leads (id, name, company) values ($1, $1, 'Noor')", [id])
  // Each id is sent twice, so a lead races against its own repetition as well as against the other
  // three.
  await Promise.all([...leads, ...leads].map(id => owner.query('select convert_lead($1)', [id])))
  expect(await owner.query('select from customers')).toHaveLength(1)
  expect(await owner.query("select from crm_leads where status = 'won'")).toHaveLength(1)
})
