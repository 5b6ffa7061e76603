import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { approvedLeaveOn, isMonthLocked } from '../../../src/attendance/dayStates'
import type { PeriodOfDays } from '../../../src/attendance/storedDays'
import { newOwner, newStaff, serverOf, type User, visitor } from '../../callers'

let db: PGlite
let owner: User
let sara: string
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  sara = await hire('Sara', '7')
})
afterAll(() => db.close())

async function hire(name: string, code: string) {
  const [{ id }] = await owner.query<{ id: string }>(
    'insert into employees (name, employee_code) values ($1, $2) returning id',
    [name, code],
  )
  return id
}

interface Answer {
  saved: boolean
  day: { check_in: string | null; version: number; auth_in: string | null; filled_in: boolean } | null
}
const DAY = '2026-10-20'
const day = (inn: string, version: number | null, values = {}) => ({
  ...{ employee_id: sara, date: DAY, status: 'present', check_in: `${DAY}T${inn}:00`, check_out: null },
  ...{ late_minutes: 0, version },
  ...values,
})
async function save(days: object[], user = owner): Promise<Answer[]> {
  const [{ answer }] = await user.query<{ answer: Answer[] }>('select save_attendance_days($1, $2) as answer', [
    days,
    'Owner',
  ])
  return answer
}
const code = (work: Promise<unknown>) =>
  work.then(
    () => 'done',
    error => error.code,
  )

test('a day that somebody changed since it was shown stays, and its sender sees what stands there', async () => {
  const [first] = await save([day('08:00', null)])
  expect(first).toMatchObject({ saved: true, day: { check_in: `${DAY}T08:00:00` } })
  const seen = first.day?.version ?? 0

  const [colleague] = await save([day('08:30', seen)])
  expect(colleague.saved).toBe(true)
  expect(await save([day('09:00', seen)])).toMatchObject([{ saved: false, day: { check_in: `${DAY}T08:30:00` } }])
  // He saw no day at all.
  expect(await save([day('09:00', null)])).toMatchObject([{ saved: false, day: { check_in: `${DAY}T08:30:00` } }])
  // The answer was lost, and the same comes again.
  expect(await save([day('08:30', seen)])).toMatchObject([{ saved: true }])
})

test("only the company's own people get days, by whoever manages them", async () => {
  const stranger = await newOwner(db)
  expect(await save([day('08:00', null)], stranger)).toMatchObject([{ saved: false, day: null }])
  const clerk = await newStaff(db, owner, { permissions: { views: ['invoices'] } })
  for (const sql of [
    "select save_attendance_days('[]')",
    "select attendance_period('2026-10-01', '2026-10-31')",
    "select attendance_marks('2026-10-01', '2026-10-31')",
    "select attendance_month('2026-10')",
    "select att_period_punches('2026-10-01', '2026-10-31')",
    'select att_unlinked()',
    'select att_linked()',
    "select att_link_number('x', '7', 'x')",
    "select att_mark_punches('{}', 'new')",
    "select att_device_token('x')",
    "select att_import_punches('x', '[]')",
  ]) {
    expect([sql, await code(clerk.query(sql))]).toEqual([sql, '42501'])
  }
})

test('nobody records his own days, and nobody writes them past the procedures', async () => {
  const clerk = await newStaff(db, owner, { staff_id: sara, permissions: { views: ['hr'] } })
  const omar = await hire('Omar', '8')
  const paid = { overtime_minutes: 1200 }
  expect(await code(save([day('00:00', null, paid)], clerk))).toBe('42501')
  expect(await code(save([day('08:00', null, { employee_id: omar }), day('00:00', null, paid)], clerk))).toBe('42501')
  expect(await code(clerk.query('select att_record_days($1)', [[day('00:00', null, paid)]]))).toBe('42501')
  const [missed] = await save([day('08:00', null, { status: 'absent', check_in: null })])
  expect(await code(save([day('08:00', missed.day?.version ?? 0, { status: null })], clerk))).toBe('42501')
  expect(await save([day('08:00', null, { employee_id: omar })], clerk)).toMatchObject([{ saved: true }])
  const insert = "insert into attendance (employee_id, date, status, overtime_minutes) values ($1, $2, 'present', 1200)"
  for (const user of [clerk, owner]) {
    expect(await code(user.query(insert, [sara, DAY]))).toBe('42501')
    expect(await code(user.query('update attendance set overtime_minutes = 1200'))).toBe('42501')
  }
})

test.each([
  ['of a day without an end', { overtime_minutes: 60 }, '23514'],
  ['that he stayed', { check_out: `${DAY}T01:00:00`, worked_minutes: 960, overtime_minutes: 480 }, 'done'],
  ['longer than he stayed', { check_out: `${DAY}T17:00:00`, overtime_minutes: 600 }, '23514'],
  ['of an absence', { status: 'absent', check_out: `${DAY}T17:00:00`, worked_minutes: 60 }, '23514'],
])('minutes %s are paid only as far as somebody was there', async (_, values, expected) => {
  expect(await code(save([day('08:00', null, values)]))).toBe(expected)
  if (expected === 'done') return
  const [{ day: stored }] = await save([day('08:00', null)])
  expect(await code(save([day('08:00', stored?.version ?? 0, values)]))).toBe(expected)
})

test('a guard who is relieved a little later than he came was there for a day', async () => {
  const [{ id }] = await owner.query<{ id: string }>(
    "insert into work_shifts (name, start_time, end_time) values ('Guard', '08:00', '08:00') returning id",
  )
  const relieved = { check_out: `${DAY}T08:05:00`, worked_minutes: 1455 }
  expect(await code(save([day('07:50', null, relieved)]))).toBe('23514')
  expect(await save([day('07:50', null, { ...relieved, shift_id: id })])).toMatchObject([{ saved: true }])
})

test('a time that was changed by hand is no longer proven by the fingerprint of the phone', async () => {
  await serverOf(db, owner).query(
    `insert into attendance (employee_id, date, status, check_in, auth_in, check_out, auth_out, source)
     values ($1, $2, 'present', $3, 'biometric', $4, 'biometric', 'mobile')`,
    [sara, DAY, `${DAY}T08:00:00`, `${DAY}T16:00:00`],
  )
  const [{ version }] = await owner.query<{ version: number }>('select xmin::text::bigint as version from attendance')
  const changes = { check_out: `${DAY}T17:00:00`, edit_reason: 'Came by the back door' }
  const [{ day: stored }] = await save([day('07:30', version, changes)])
  expect(stored).toMatchObject({
    auth_in: null,
    auth_out: null,
    source: 'mobile',
    edit_reason: 'Came by the back door',
  })
})

test('a day stays filled in until somebody types it, unless a phone told of it', async () => {
  const filled = { filled_in: true }
  const [{ day: first }] = await save([day('08:00', null, filled)])
  const [{ day: counted }] = await save([day('08:00', first?.version ?? 0, filled)])
  const [{ day: typed }] = await save([day('08:00', counted?.version ?? 0)])
  const [{ day: pressed }] = await save([day('08:00', typed?.version ?? 0, { source: 'mobile' })])
  const [{ day: painted }] = await save([day('08:00', pressed?.version ?? 0, filled)])
  expect([first, counted, typed, pressed, painted].map(stored => stored?.filled_in)).toEqual([
    ...[true, true, false, false, false],
  ])
})

test('a sheet hears of leave in both kinds of requests, of work elsewhere and of paid months, each of its own period', async () => {
  await db.query(
    `insert into requests (tenant_id, number, type_code, title, requester_employee_id, requester_name, status, payload)
     values ($1, 'R-1', 'leave', 'Leave', $2, 'Sara', 'approved', '{"date_from": "2026-10-18", "date_to": "2026-10-20"}')`,
    [owner.id, sara],
  )
  await db.query(
    `insert into hr_requests (tenant_id, type, employee_id, employee_name, status, date_from, date_to)
     values ($1, 'leave', $2, 'Sara', 'approved', '2026-10-25', '2026-10-26')`,
    [owner.id, sara],
  )
  await owner.query("insert into work_remote_days (employee_id, date, status) values ($1, '2026-10-21', 'approved')", [
    sara,
  ])
  await db.query(
    `insert into payroll (tenant_id, month, details, total, net_paid, gosi_deducted, gosi_employee, gosi_employer)
     values ($1, '2026-09', '[]', 0, 0, false, 0, 0)`,
    [owner.id],
  )
  const period = async (from: string, to: string) => {
    const [{ answer }] = await owner.query<{ answer: PeriodOfDays }>('select attendance_period($1, $2) as answer', [
      from,
      to,
    ])
    return answer
  }
  const emp = { id: sara, name: 'Sara' }
  const october = await period('2026-10-20', '2026-10-25')
  const onLeave = (date: string) => approvedLeaveOn(october.leaves, emp, date) !== null
  expect(['2026-10-20', '2026-10-21', '2026-10-25'].map(onLeave)).toEqual([true, false, true])
  expect(october.remote).toEqual([{ employee_id: sara, date: '2026-10-21' }])
  expect(isMonthLocked(october.paid, '2026-10-20')).toBe(false)

  const september = await period('2026-09-01', '2026-09-30')
  expect([september.leaves, september.remote]).toEqual([[], []])
  expect(isMonthLocked(september.paid, '2026-09-30')).toBe(true)
})

// Terminals -----------------------------------------------------------------------------------------------------------

async function terminal() {
  const [{ id }] = await owner.query<{ id: string }>(
    "insert into att_devices (name, connector) values ('Gate', 'http_push') returning id",
  )
  const [{ key }] = await owner.query<{ key: string }>('select att_device_token($1) as key', [id])
  return { id, key }
}
const push = async (key: string | null, punches: unknown) => {
  const [{ answer }] = await visitor(db).query<{ answer: unknown }>('select att_ingest($1, $2::jsonb) as answer', [
    key,
    JSON.stringify(punches),
  ])
  return answer
}
const punch = (at: string, user: unknown = '7') => ({ user, at })

test('a terminal sends its punches by its key alone, and each counts once', async () => {
  const { id, key } = await terminal()
  const morning = punch('2026-10-20T05:01:00Z')
  expect(await push(key, [morning, morning])).toEqual({ inserted: 1, duplicates: 1, rejected: 0 })
  expect(await push(key, [punch('2026-10-20T08:01:00+03:00')])).toEqual({ inserted: 0, duplicates: 1, rejected: 0 })

  const ahead = new Date(Date.now() + 3 * 3_600_000).toISOString()
  const wrong = [
    ...[ahead, '2062-01-01T00:00:00Z', 'infinity', 'now', '2026-10-20 08:01:00', '2026-13-40T08:01:00Z', ''].map(at =>
      punch(at),
    ),
    ...[
      punch('2026-10-20T05:02:00Z', ' '),
      punch('2026-10-20T05:02:00Z', null),
      punch('2026-10-20T05:02:00Z', '7'.repeat(99)),
      5,
      null,
      {},
    ],
  ]
  expect(await push(key, wrong)).toEqual({ inserted: 0, duplicates: 0, rejected: wrong.length })

  expect(
    await code(
      push(
        key,
        Array.from({ length: 5001 }, () => morning),
      ),
    ),
  ).toBe('23514')
  expect(await code(push(key, { user: '7' }))).toBe('23514')
  expect(await code(push('wrong', [morning]))).toBe('42501')
  expect(await code(push(null, [morning]))).toBe('42501')

  const [{ key: newer }] = await owner.query<{ key: string }>('select att_device_token($1) as key', [id])
  expect(await code(push(key, []))).toBe('42501')
  await owner.query('update att_devices set active = false')
  expect(await code(push(newer, []))).toBe('42501')
  const [device] = await owner.query('select last_seen is not null as seen, token_hint from att_devices')
  expect(device).toEqual({ seen: true, token_hint: newer.slice(-4) })
  expect(await code(owner.query('update att_devices set last_seen = now()'))).toBe('42501')
  expect(await code(visitor(db).query("select att_import_punches('x', '[]')"))).toBe('42501')
})

test("nobody makes a key for another company's terminal, or fills it", async () => {
  const { id } = await terminal()
  const stranger = await newOwner(db)
  expect(await code(stranger.query('select att_device_token($1)', [id]))).toBe('42501')
  expect(await code(stranger.query("select att_import_punches($1, '[]')", [id]))).toBe('42501')
})

test('days are planned from all that somebody pressed, on whichever terminal, once a new punch has come', async () => {
  const [gate, store] = [await terminal(), await terminal()]
  await push(gate.key, [punch('2026-10-20T05:01:00Z'), punch('2026-10-20T05:01:00Z', '99')])
  const [{ id }] = await owner.query<{ id: string }>("select id from att_punches where device_user_id = '7'")
  const [{ answer }] = await owner.query<{ answer: Answer[] }>('select att_record_days($1) as answer', [
    [day('08:01', null, { source: 'device', punches: [id] })],
  ])
  expect(answer).toMatchObject([{ saved: true }])
  const planned = async () =>
    (
      await owner.query<{ numbers: { employee_id: string; punches: { fresh: boolean }[] }[] }>(
        "select att_period_punches('2026-10-20', '2026-10-20') as numbers",
      )
    )[0].numbers.filter(({ employee_id }) => employee_id === sara)
  expect(await planned()).toEqual([])

  await push(store.key, [punch('2026-10-20T14:05:00Z', '12')])
  expect((await owner.query('select att_unlinked() as numbers'))[0]).toMatchObject({
    numbers: expect.arrayContaining([
      { device_id: gate.id, device_user_id: '99', had: false },
      { device_id: store.id, device_user_id: '12', had: false },
    ]),
  })
  await owner.query("select att_link_number($1, '12', $2)", [store.id, sara])
  expect((await planned()).flatMap(({ punches }) => punches.map(({ fresh }) => fresh)).sort()).toEqual([false, true])
})

/** Makes days of all that waits in October, as a page plans them: in at the first press of a day, out at the last one. */
async function recordOctober() {
  interface Numbers {
    employee_id: string | null
    punches: { id: string; at: string; fresh: boolean }[]
  }
  const [{ numbers }] = await owner.query<{ numbers: Numbers[] }>(
    "select att_period_punches('2026-10-01', '2026-10-31') as numbers",
  )
  const days = new Map<string, { sent: object; punches: string[] }>()
  for (const { employee_id, punches } of numbers) {
    for (const { id, at, fresh } of employee_id ? punches : []) {
      const date = at.slice(0, 10)
      const known = days.get(`${employee_id} ${date}`)
      if (known) known.punches.push(id)
      else if (fresh) {
        const sent = {
          employee_id,
          date,
          status: 'present',
          check_in: `${date}T08:00:00`,
          version: null,
          source: 'device',
        }
        days.set(`${employee_id} ${date}`, { sent, punches: [id] })
      }
    }
  }
  const p_days = [...days.values()].map(({ sent, punches }) => ({ ...sent, punches }))
  await owner.query('select att_record_days($1)', [p_days])
}
const recorded = async () =>
  (
    await owner.query<{ employee_name: string; date: string }>(
      "select employee_name, to_char(date, 'DD') as date from attendance order by date, employee_name",
    )
  ).map(({ employee_name, date }) => `${date} ${employee_name}`)

test('a number that was taken for the code of somebody else passes on since a day, with the days that it made and nobody paid', async () => {
  const [gate, store] = [await terminal(), await terminal()]
  const omar = await hire('Omar', '20')
  await push(
    gate.key,
    ['12', '13', '14', '15', '18'].map(date => punch(`2026-10-${date}T05:00:00Z`)),
  )
  await push(store.key, [punch('2026-10-18T14:00:00Z')])
  await recordOctober()
  expect(await recorded()).toEqual(['12 Sara', '13 Sara', '14 Sara', '15 Sara', '18 Sara'])
  // Somebody saw to one of them, another was paid.
  const [{ version }] = await owner.query<{ version: number }>(
    "select xmin::text::bigint as version from attendance where date = '2026-10-15'",
  )
  await save([day('09:00', version, { date: '2026-10-15', check_in: '2026-10-15T09:00:00', edit_reason: 'Overslept' })])
  await db.query(
    `insert into payroll_days (tenant_id, run_id, employee_id, month, wage_days, date_from, date_to)
     values ($1, 'run', $2, '2026-10', 13, '2026-10-01', '2026-10-13')`,
    [owner.id, sara],
  )

  const link = async (user: User, since: string | null, employee = omar) =>
    (
      await user.query<{ gone: number }>("select att_link_number($1, '7', $2, $3) as gone", [gate.id, employee, since])
    )[0].gone
  // It is somebody's already, and nobody gives himself a colleague's days.
  await expect(link(owner, null)).rejects.toThrow('changed_meanwhile')
  const clerk = await newStaff(db, owner, { staff_id: omar, permissions: { views: ['hr'] } })
  expect(await code(link(clerk, '2026-10-13'))).toBe('42501')
  expect(await code(link(owner, '2026-10-13', 'nobody'))).toBe('42501')

  expect(await link(owner, '2026-10-13')).toBe(1)
  expect(await recorded()).toEqual(['12 Sara', '13 Sara', '15 Sara', '18 Sara'])
  await recordOctober()
  const mended = ['12 Sara', '13 Sara', '14 Omar', '15 Omar', '15 Sara', '18 Omar', '18 Sara']
  expect(await recorded()).toEqual(mended)
  // The answer was lost, and the same comes again.
  expect(await link(owner, '2026-10-13')).toBe(0)
  expect(await recorded()).toEqual(mended)
  const [{ linked }] = await owner.query<{ linked: object[] }>('select att_linked() as linked')
  expect(linked).toEqual(
    expect.arrayContaining([
      { device_id: gate.id, device_user_id: '7', employee_id: omar, from_date: '2026-10-13' },
      { device_id: store.id, device_user_id: '7', employee_id: sara, from_date: null },
    ]),
  )
  // What the terminal only tells now, of a day before that, is of whoever had the number then.
  await push(gate.key, [punch('2026-10-11T05:00:00Z')])
  await recordOctober()
  expect((await recorded())[0]).toBe('11 Sara')
})

test('what somebody pressed before he left isn’t his successor’s, whether the number was linked to him or his code', async () => {
  const { id, key } = await terminal()
  const [linked, successor] = [await hire('Linked', 'L'), await hire('Successor', 'S')]
  await owner.query("select att_link_number($1, '9', $2)", [id, linked])
  await push(
    key,
    ['7', '9'].flatMap(number => ['05', '20'].map(date => punch(`2026-10-${date}T05:00:00Z`, number))),
  )
  await owner.query('update employees set active = false where id <> $1', [successor])
  const free = async () => (await owner.query<{ numbers: object[] }>('select att_unlinked() as numbers'))[0].numbers
  expect(await free()).toEqual(['7', '9'].map(device_user_id => ({ device_id: id, device_user_id, had: true })))
  for (const number of ['7', '9']) {
    await expect(owner.query('select att_link_number($1, $2, $3)', [id, number, successor])).rejects.toThrow(
      'changed_meanwhile',
    )
    await owner.query("select att_link_number($1, $2, $3, '2026-10-15')", [id, number, successor])
  }
  expect(await free()).toEqual([])
  await recordOctober()
  expect(await recorded()).toEqual(['20 Successor'])
})

test('a log that comes in after somebody was settled is his until the morning after his last day, and then his successor’s', async () => {
  const { id, key } = await terminal()
  const linked = await hire('Linked', 'L')
  await owner.query("select att_link_number($1, '9', $2)", [id, linked])
  for (const leaver of [linked, sara]) {
    await owner.query(
      "insert into employee_offboardings (employee_id, reason, last_day) values ($1, 'resignation', '2026-10-10')",
      [leaver],
    )
  }
  await db.query("update employee_offboardings set status = 'settled' where tenant_id = $1", [owner.id])
  await owner.query('update employees set active = false')
  const press = (...dates: string[]) =>
    push(
      key,
      ['7', '9'].flatMap(number => dates.map(date => punch(`2026-10-${date}T03:00:00Z`, number))),
    )
  const free = async () =>
    (await owner.query<{ numbers: { device_user_id: string }[] }>('select att_unlinked() as numbers'))[0].numbers.map(
      ({ device_user_id }) => device_user_id,
    )
  await press('05', '11')
  expect(await free()).toEqual([])
  await press('12')
  expect(await free()).toEqual(['7', '9'])
  await recordOctober()
  const theirs = ['05 Linked', '05 Sara', '11 Linked', '11 Sara']
  expect(await recorded()).toEqual(theirs)

  // A number that the terminal tells of only now can be linked to him, too, and its answer lost.
  await push(key, [punch('2026-10-06T05:00:00Z', '5')])
  for (let time = 0; time < 2; time++) await owner.query("select att_link_number($1, '5', $2)", [id, linked])
  await recordOctober()
  theirs.splice(2, 0, '06 Linked')
  expect(await recorded()).toEqual(theirs)

  // One number passes on by the code, the other by hand.
  const heir = await hire('Heir', 'H')
  await owner.query("update employees set code = '7', hire_date = '2026-10-12' where id = $1", [heir])
  await owner.query("select att_link_number($1, '9', $2, '2026-10-13')", [id, await hire('Successor', 'S')])
  await press('04', '20')
  expect(await free()).toEqual([])
  await recordOctober()
  expect(await recorded()).toEqual(['04 Linked', '04 Sara', ...theirs, '12 Heir', '20 Heir', '20 Successor'])
})

test('whoever left and never pressed costs no look at the presses of years', async () => {
  const { id } = await terminal()
  await owner.query(
    "insert into employee_offboardings (employee_id, reason, last_day) values ($1, 'resignation', '2026-10-10')",
    [sara],
  )
  await owner.query('update employees set active = false')
  await db.exec('truncate att_punches')
  await db.query(
    `insert into att_punches (tenant_id, device_id, device_user_id, punched_at)
     select $1, $2, '1', now() - minute * interval '1 minute' from generate_series(1, 5000) as minute`,
    [owner.id, id],
  )
  await db.exec('analyze att_punches')
  const [{ read }] = await db.transaction(async tx => {
    await tx.query('select app.punchers($1)', [owner.id])
    const looked = "select seq_tup_read::integer as read from pg_stat_xact_user_tables where relname = 'att_punches'"
    return (await tx.query<{ read: number }>(looked)).rows
  })
  expect(read).toBeLessThan(5000)
})

test('a recorded day is taken back as it was shown, and its terminal can tell of it again', async () => {
  const { key } = await terminal()
  await push(key, [punch('2026-10-20T05:00:00Z')])
  await recordOctober()
  const [{ version }] = await owner.query<{ version: number }>('select xmin::text::bigint as version from attendance')
  const empty = (version: number | null) =>
    save([{ employee_id: sara, date: DAY, status: null, version, edit_reason: 'Wrong' }])
  expect(await empty(version - 1)).toMatchObject([{ saved: false, day: { check_in: `${DAY}T08:00:00` } }])
  expect(await empty(version)).toEqual([{ employee_id: sara, date: DAY, saved: true, day: null }])
  expect(await empty(version)).toMatchObject([{ saved: true, day: null }])
  const [log] = await owner.query<{ old_values: object }>(
    "select old_values from audit_log where table_name = 'attendance' and action = 'DELETE'",
  )
  expect(log.old_values).toMatchObject({ edit_reason: 'Wrong', check_in: `${DAY}T08:00:00` })
  await recordOctober()
  expect(await recorded()).toEqual(['20 Sara'])
})

test('nobody was there, or stayed away, on a day that is still to come', async () => {
  const [{ ahead }] = await owner.query<{ ahead: string }>(
    "select ((now() at time zone 'Asia/Riyadh')::date + 1)::text as ahead",
  )
  const later = { date: ahead, check_in: null }
  for (const status of ['present', 'absent']) {
    await expect(save([day('08:00', null, { ...later, status })])).rejects.toThrow('future_day')
  }
  expect(await save([day('08:00', null, { ...later, status: 'leave' })])).toMatchObject([{ saved: true }])
  // Who comes before midnight works the day after.
  expect(
    await save([day('00:00', null, { ...later, employee_id: await hire('Omar', '8'), source: 'device' })]),
  ).toMatchObject([{ saved: true }])
})
