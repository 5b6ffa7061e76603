import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let clerk: User
let sara: User
const idOf = (name: string) => `${name} ${owner.id}`
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  clerk = await newStaff(db, owner, { staff_id: idOf('clerk'), permissions: { views: ['hr'] } })
  sara = await newStaff(db, owner, { staff_id: idOf('sara'), permissions: { views: ['sales', 'projects'] } })
})
afterAll(() => db.close())

const add = (user: User, table: string, row: Record<string, unknown>) =>
  user.query(
    `insert into ${table} (${Object.keys(row)}) values (${Object.keys(row).map((_, at) => `$${at + 1}`)})`,
    Object.values(row),
  )

test('people see their own plan, and only human resources make one', async () => {
  for (const name of ['sara', 'omar']) {
    const row = { employee_id: idOf(name), from_date: '2026-10-01' }
    await add(clerk, 'shift_assignments', { ...row, shift_id: 'night' })
    await add(clerk, 'project_members', { ...row, project_id: 'tower' })
    await add(clerk, 'work_remote_days', { employee_id: idOf(name), date: '2026-10-04', status: 'approved' })
  }
  for (const table of ['shift_assignments', 'project_members', 'work_remote_days']) {
    expect(await sara.query(`select employee_id from ${table}`), table).toEqual([{ employee_id: idOf('sara') }])
  }
  const remote = { employee_id: idOf('sara'), date: '2026-10-05', status: 'approved' }
  await expect(add(sara, 'work_remote_days', remote)).rejects.toMatchObject({ code: '42501' })
  await expect(sara.query("update shift_assignments set shift_id = 'none'")).rejects.toMatchObject({ code: '42501' })
})

test('a remote day is granted once, however often it was cancelled', async () => {
  const day = { employee_id: idOf('huda'), date: '2026-10-04' }
  await add(clerk, 'work_remote_days', { ...day, status: 'cancelled' })
  await add(clerk, 'work_remote_days', { ...day, status: 'approved' })
  await expect(add(clerk, 'work_remote_days', { ...day, status: 'approved' })).rejects.toMatchObject({ code: '23505' })
})

const site = { name: 'Gate', lat: 24.7, lng: 46.6 }
const corners = [
  [24.7, 46.6],
  [24.8, 46.6],
  [24.8, 46.7],
]
const policy = { scope: 'company' }
const season = { name: 'Ramadan', date_from: '2026-02-08', date_to: '2026-03-20' }
const shift = { name: 'Day', start_time: '08:00', end_time: '17:00' }

test.each<[table: string, good: Record<string, unknown>, wrong: Record<string, unknown>[]]>([
  ['work_shifts', shift, [{ start_time: '8' }, { end_time: '24:00' }, { grace_minutes: -5 }]],
  [
    'work_sites',
    { ...site, polygon: JSON.stringify(corners) },
    [
      { polygon: JSON.stringify(corners.slice(1)) },
      { polygon: JSON.stringify([...corners, [95, 46]]) },
      { polygon: JSON.stringify([...corners, ['24.7', '46.6']]) },
      { radius_m: 0 },
      { temp_radius_m: 300 },
      { valid_from: '2026-10-02', valid_to: '2026-10-01' },
    ],
  ],
  ['work_ramadan_periods', season, [{ date_to: '2026-03-21' }, { date_to: '2026-02-07' }, { daily_hours: 0.5 }]],
  ['work_policies', policy, [{ ot_rate_weekday: 3.01 }, { wage_days: 19 }, { scope: 'branch' }]],
  [
    'shift_rotations',
    { name: 'Cycle', steps: '[{"shift_id": null, "days": 2}]' },
    [{ steps: '[{"shift_id": null, "days": 1.5}]' }, { steps: '[{"shift_id": null}]' }, { steps: '{}' }],
  ],
  ['shift_assignments', { from_date: '2026-10-01', shift_id: 'a' }, [{ rotation_id: 'b' }, { to_date: '2026-09-30' }]],
  [
    'mobile_holidays',
    { name: 'National day', date_from: '2026-09-23', date_to: '2026-09-23' },
    [{ date_to: '2026-09-22' }, { date_to: '2026-10-24' }, { name: ' ' }],
  ],
])('%s takes what can be worked by, and nothing else', async (table, good, wrong) => {
  await add(clerk, table, good)
  for (const values of wrong) {
    await expect(add(clerk, table, { ...good, ...values }), JSON.stringify(values)).rejects.toMatchObject({
      code: '23514',
    })
  }
})
