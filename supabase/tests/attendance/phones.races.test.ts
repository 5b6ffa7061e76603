/*
 * Sends calls eight at a time to one real Postgres and checks that its functions settle the race:
 * one row stays, and each caller gets an answer. The database, the server caller and three
 * employees are made once and shared by the tests, which clean up nothing and count rows by
 * employee. Refusals come back from `call` as plain text, so they can be compared like answers.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, serverOf, type User, visitor } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let server: User
/** Two supervisors and whom they lead. */
const [ANNA, BILAL, MEMBER] = ['anna', 'bilal', 'member'].map(name => `${name} of the race`)

beforeAll(async () => {
  db = await realPostgres()
  const owner = await newOwner(db)
  server = serverOf(db, owner)
  for (const id of [ANNA, BILAL, MEMBER]) {
    await owner.query('insert into employees (id, name, employee_code, department) values ($1, $1, $1, $2)', [
      id,
      'Site',
    ])
    await db.query(
      "insert into app.employee_devices (id, employee_id, label, via, public_key) values ($1, $1, '', 'hr', '')",
      [id],
    )
  }
  await owner.query('insert into mobile_supervisors (employee_id, supervisor_id) values ($1, $2), ($1, $3)', [
    MEMBER,
    ANNA,
    BILAL,
  ])
  await owner.query("insert into mobile_broadcasters (employee_id, scope) values ($1, 'all')", [ANNA])
})
afterAll(() => db.close())

/** What a phone hears: the answer, or the code of a refusal. */
const call = (name: string, phone: string, params: object): Promise<unknown> =>
  server.query<{ answer: object }>(`select public.${name}($1, $2) as answer`, [phone, params]).then(
    ([{ answer }]) => answer,
    ({ message }: Error) => message,
  )
/**
 * Starts all eight before awaiting one, and hands each its place from 0 to 7. Promise.all gives up
 * at the first rejection, which is why `call` turns a refusal into a value.
 */
const atOnce = (work: (at: number) => Promise<unknown>) => Promise.all(Array.from({ length: 8 }, (_, at) => work(at)))

test('of two supervisors who decide at the same moment one is heard', async () => {
  const asked = { minutes: 60, reason: 'stocktaking', date: '2026-10-18' }
  const answers = await atOnce(() => call('mobile_ot_request', MEMBER, asked))
  expect(answers).toEqual(Array(8).fill({}))

  const { rows } = await db.query<{ id: string }>('select id from app.mobile_overtime where employee_id = $1', [MEMBER])
  expect(rows).toHaveLength(1)
  // Even places are Bilal approving, odd ones Anna rejecting, four each. Whichever side comes
  // first wins: its four calls get {}, the other four get already_decided.
  const decided = await atOnce(at =>
    call('mobile_ot_decide', at % 2 ? ANNA : BILAL, { id: rows[0].id, approve: at % 2 === 0 }),
  )
  // Whoever said the same is told no fault.
  expect(decided.filter(answer => answer !== 'already_decided')).toEqual(Array(4).fill({}))
})

test('a circular, a message and a request that are sent again before the first answer arrive once', async () => {
  const circular = await atOnce(() => call('mobile_cast', ANNA, { target: 'all', body: 'a meeting', id: 'one' }))
  // Three employees less the sender make 2 recipients, and a repeat with the same id hears the
  // same number as the first.
  expect(circular).toEqual(Array(8).fill({ recipients: 2 }))
  const message = await atOnce(() => call('mobile_send', ANNA, { peer: MEMBER, body: 'hello', id: 'two' }))
  expect(message).toEqual(Array(8).fill({}))
  const { rows } = await db.query('select body from app.mobile_messages where recipient_id = $1 order by body', [
    MEMBER,
  ])
  expect(rows).toEqual([{ body: 'a meeting' }, { body: 'hello' }])

  const inquiry = { type: 'inquiry', department: 'hr', items: [], amount: 0, details: 'why', meta: {}, id: 'three' }
  expect(await atOnce(() => call('mobile_submit', MEMBER, inquiry))).toEqual(Array(8).fill({}))
  const stored = await db.query('select details from public.hr_requests where employee_id = $1', [MEMBER])
  expect(stored.rows).toEqual([{ details: 'why' }])
})

test('many who guess codes at once are all answered', async () => {
  await db.query(`
    insert into app.device_guesses select '10.0.0.1'::inet + n, 'old', 5, now() - interval '2 hours'
    from generate_series(1, 500) as n`)
  // Numbers 1 to 8 match the `at + 1` that each guess sends, so every guess meets a code of its
  // own.
  await db.query(
    `insert into app.device_codes (employee_id, number, hash, kind) select $1, n, '', 'hr' from generate_series(1, 8) as n`,
    [MEMBER],
  )
  const key = `MFkwEwYHKoZIzj0CAQYIKoZIzj0DAQcDQgAE${'A'.repeat(86)}==`
  const guess = async (at: number) => {
    const [{ answer }] = await visitor(db).run(async tx => {
      await tx.query("select set_config('request.headers', $1, true)", [`{"x-forwarded-for": "10.9.0.${at}"}`])
      return (
        await tx.query<{ answer: object }>('select device_redeem_code($1, $2, $3) as answer', [`${at + 1}`, 'x', key])
      ).rows
    })
    return answer
  }
  expect(await atOnce(guess)).toEqual(Array(8).fill({ ok: false, error: 'invalid_code' }))
})
