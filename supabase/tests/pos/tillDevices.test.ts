import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let manager: User
let clerk: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  manager = await newStaff(db, owner, { permissions: { views: ['pos'] } })
  clerk = await newStaff(db, owner, { permissions: { views: ['customers'] } })
})
afterAll(() => db.close())

const DENIED = { code: '42501' }
const INVALID = { code: '23514' }

const job = (labels: number) =>
  `insert into pos_label_jobs (operator, template, total_labels, items, outcome)
   values ('Sara', 'std', ${labels}, '[]', 'sent_to_print')`

test('whoever manages the tills logs what labels were printed, and nobody changes that', async () => {
  await manager.query(job(5000))
  // A login without an employee is known by its address.
  expect(await owner.query('select operator from pos_label_jobs')).toEqual([{ operator: manager.caller.claims.email }])
  await expect(manager.query(job(5001))).rejects.toMatchObject(INVALID)
  await expect(clerk.query(job(1))).rejects.toMatchObject(DENIED)
  await expect(owner.query('delete from pos_label_jobs')).rejects.toMatchObject(DENIED)
  await expect(owner.query('update pos_label_jobs set total_labels = 1')).rejects.toMatchObject(DENIED)
  expect(await (await newOwner(db)).query('select id from pos_label_jobs')).toEqual([])
})

const device = (kind: string, column: string, code: string) =>
  `insert into pos_register_devices (register_id, kind, ${column}) values ('r1', '${kind}', '${code}')`

test('administrators attach devices to registers, each in its own place', async () => {
  await owner.query(device('payment_provider', 'provider_code', 'geidea'))
  await owner.query(device('label_printer', 'profile_code', 'zebra-zd220'))
  await expect(owner.query(device('card_terminal', 'provider_code', 'geidea'))).rejects.toMatchObject(INVALID)
  await expect(manager.query(device('label_printer', 'profile_code', 'zebra-zd220'))).rejects.toMatchObject(DENIED)
  await expect(manager.query('delete from pos_register_devices')).rejects.toMatchObject(DENIED)
  await expect(owner.query("update pos_device_profiles set brand = 'Mine'")).rejects.toMatchObject(DENIED)
  expect((await manager.query('select id from pos_register_devices')).length).toBe(2)
})
