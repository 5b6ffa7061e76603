import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff, type User, visitor } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
let clerks: User[]
beforeAll(async () => {
  db = await realPostgres()
  owner = await newOwner(db)
  clerks = await Promise.all(Array.from({ length: 6 }, () => newStaff(db, owner, { permissions: { views: ['hr'] } })))
  await owner.query(
    `insert into employees (id, name) select n || ' ' || $1, 'Employee ' || n from generate_series(1, 30) as n`,
    [owner.id],
  )
})
afterAll(() => db.close())

test('of colleagues who record the same days at the same moment one is first, and the others see his', async () => {
  for (const date of ['2026-10-18', '2026-10-19', '2026-10-20']) {
    const answers = await Promise.all(
      clerks.map(async (clerk, at) => {
        const days = Array.from({ length: 30 }, (_, n) => ({
          ...{ employee_id: `${n + 1} ${owner.id}`, date, version: null, status: 'present' },
          check_in: `${date}T08:0${at}:00`,
        }))
        // Each begins at another end.
        const sent = at % 2 ? days : days.reverse()
        const [{ answer }] = await clerk.query<{ answer: { saved: boolean; day: { check_in: string } }[] }>(
          'select save_attendance_days($1) as answer',
          [sent],
        )
        return answer
      }),
    )
    expect(answers.flat().filter(({ saved }) => saved)).toHaveLength(30)
    for (let place = 0; place < 30; place++) {
      expect(new Set(answers.map(answer => answer[place].day.check_in)).size).toBe(1)
    }
  }
})

test('a terminal that sends its list several times at once is heard once', async () => {
  const [{ id }] = await owner.query<{ id: string }>("insert into att_devices (name) values ('Gate') returning id")
  const [{ key }] = await owner.query<{ key: string }>('select att_device_token($1) as key', [id])
  const punches = Array.from({ length: 500 }, (_, at) => ({
    ...{ user: String(at % 50), at: new Date(Date.UTC(2026, 9, 1, 5, at)).toISOString() },
  }))
  const answers = await Promise.all(
    Array.from({ length: 8 }, async (_, at) => {
      const [{ answer }] = await visitor(db).query<{ answer: { inserted: number } }>(
        'select att_ingest($1, $2) as answer',
        [key, at % 2 ? punches : punches.toReversed()],
      )
      return answer.inserted
    }),
  )
  expect(answers.reduce((sum, inserted) => sum + inserted)).toBe(500)
})

test('a number that passes on while colleagues make days of it leaves none with its former holder', async () => {
  const [former, holder] = [1, 2].map(n => `${n} ${owner.id}`)
  const [{ id }] = await owner.query<{ id: string }>("insert into att_devices (name) values ('Store') returning id")
  await owner.query("select att_link_number($1, '9', $2)", [id, former])
  for (let day = 1; day <= 9; day++) {
    const date = `2026-09-0${day}`
    const punches = [{ user: '9', at: `${date}T05:00:00Z` }]
    await owner.query('select att_import_punches($1, $2)', [id, punches])
    const [punch] = await owner.query<{ id: string }>(
      'select id from att_punches where device_id = $1 and status = $2',
      [id, 'new'],
    )
    const planned = {
      ...{ employee_id: former, date, version: null, status: 'present', source: 'device' },
      ...{ check_in: `${date}T08:00:00`, punches: [punch.id] },
    }
    await Promise.allSettled([
      ...clerks.slice(0, 4).map(clerk => clerk.query('select att_record_days($1)', [[planned]])),
      ...clerks.slice(4).map(clerk => clerk.query("select att_link_number($1, '9', $2, $3)", [id, holder, date])),
    ])
    expect(await owner.query('select id from attendance where date = $1', [date])).toEqual([])
    // For the next round it is his again.
    await owner.query("select att_link_number($1, '9', $2, $3)", [id, former, date])
    await owner.query("select att_mark_punches(array[$1], 'processed')", [punch.id])
  }
})

test('one press excuses one day, also when colleagues excuse two by it at the same moment', async () => {
  const employee_id = `3 ${owner.id}`
  const [{ id }] = await owner.query<{ id: string }>("insert into att_devices (name) values ('Roof') returning id")
  await owner.query("select att_link_number($1, '3', $2)", [id, employee_id])
  for (let day = 10; day <= 24; day += 2) {
    const dates = [`2026-08-${day}`, `2026-08-${day + 1}`]
    const absent = dates.map(date => ({ employee_id, date, status: 'absent', version: null }))
    await owner.query('select save_attendance_days($1)', [absent])
    await db.query(
      `insert into payroll_days (id, tenant_id, run_id, employee_id, month, wage_days, date_from, date_to)
       values ($1, $2, 'run', $3, '2026-08', 2, $4, $5)`,
      [`run/${day}`, owner.id, employee_id, ...dates],
    )
    await owner.query('select att_import_punches($1, $2)', [id, [{ user: '3', at: `${dates[0]}T20:00:00Z` }]])
    const [punch] = await owner.query<{ id: string }>(
      'select id from att_punches where device_id = $1 and status = $2',
      [id, 'new'],
    )
    const answers = await Promise.all(
      clerks.map(async (clerk, at) => {
        const sent = [{ employee_id, date: dates[at % 2], punches: [punch.id] }]
        return (await clerk.query<{ n: number }>('select att_excuse_days($1) as n', [sent]))[0].n
      }),
    )
    expect(answers.toSorted()).toEqual([0, 0, 0, 1, 1, 1])
    const excused = await owner.query(
      'select date from attendance where date between $1 and $2 and excused_by is not null',
      dates,
    )
    expect(excused).toHaveLength(1)
  }
})
