/*
 * Drives phone attendance from outside, through database functions, tables, edge functions and
 * signed calls, and checks answers, refusals and stored rows. One backend and one owner serve all
 * tests, while each test gets a newly hired employee, whom the helpers take unless told otherwise.
 * A phone comes about in a fixed order: the owner issues a code, a visitor without a login redeems
 * it with a public key, and the private key then signs what the phone sends. Rows of earlier tests
 * stay, so checks look at one employee or at a new company.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'
import { addDays, riyadhTimestamp } from '../../../src/foundation/text/dates'
import {
  type DeviceIdentity,
  makeDeviceKey,
  type SignedCall,
  signedCall,
  toBase64,
} from '../../../src/mobile/deviceKey'
import { hirePhone, sendCall } from './testPhone'

let backend: TestBackend
let visitor: SupabaseClient
let owner: SupabaseClient
let employee: string
let number: string
let count = 0

beforeAll(async () => {
  backend = await testBackend()
  visitor = backend.client()
  owner = await backend.owner()
})
afterAll(() => backend.close())
beforeEach(async () => {
  // Counts up before every test, E-1, E-2 and so on, so no two tests of this company share a
  // number. The number must be set before hiring, and `redeem` and `staff` read it later.
  number = `E-${++count}`
  employee = await hire(owner, number)
})

async function hire(company: SupabaseClient, employee_code: string): Promise<string> {
  const { data } = await company
    .from('employees')
    .insert({ name: 'Huda', employee_code })
    .select('id')
    .single()
    .throwOnError()
  return data.id
}

/** A colleague who may open these views. */
async function staff(staff_id: string, views: string[]): Promise<SupabaseClient> {
  // Two clients, because the service key creates the user and the login row, while the other signs
  // in and is returned with that session. The company is known by its owner's user id. The number
  // in the email lets tests reuse a name such as 'clerk'. A `staff_id` equal to an employee's id
  // makes this the login of that employee.
  const [client, service] = [backend.client(), backend.client(backend.serviceKey)]
  const signIn = { email: `${number}.${staff_id}@staff.test`, password: 'correct horse' }
  const { data } = await service.auth.admin.createUser({ ...signIn, email_confirm: true })
  const company_id = (await owner.auth.getUser()).data.user!.id
  const login = { user_id: data.user!.id, company_id, staff_id, permissions: { ver: 2, views } }
  await service.from('staff_logins').insert(login).throwOnError()
  await client.auth.signInWithPassword(signIn)
  return client
}

/**
 * A database error rejects here, while a refusal arrives as data with an `error` in it. Tests that
 * expect a database error therefore call `client.rpc` themselves and read its code or message.
 */
const rpc = async (client: SupabaseClient, name: string, values: object = {}) =>
  (await client.rpc(name, values).throwOnError()).data
const codeFor = async (id = employee, company = owner): Promise<string> =>
  (await rpc(company, 'device_hr_generate_code', { p_employee_id: id })).code

/**
 * Unless told otherwise it sends the number in small letters between blanks, ' e-1 ' for E-1, so
 * each activation also shows that neither matters.
 */
const redeem = (p_code: string, p_device_key: string, p_employee_code = ` ${number.toLowerCase()} `) =>
  rpc(visitor, 'device_redeem_code', { p_employee_code, p_code, p_device_key, p_label: 'Phone', p_info: {} })

/**
 * `redeem` falls back to the current `number`, so whoever `id` names must have that number, in
 * whichever company.
 */
async function activate(id = employee, company = owner): Promise<DeviceIdentity> {
  const { privateKey, publicKeyB64 } = await makeDeviceKey()
  const answer = await redeem(await codeFor(id, company), publicKeyB64)
  return { deviceId: answer.device_id, name: answer.employee_name, privateKey }
}

/**
 * Passes a call on as it is, so a test can send the same one twice or alter it first. `call` signs
 * anew each time.
 */
const send = (call: unknown) => sendCall(backend, call)
const call = async (phone: DeviceIdentity, action: string, params?: object) =>
  send(await signedCall(phone, action, params))

const stored = async () =>
  (await owner.from('attendance').select('*').eq('employee_id', employee).throwOnError()).data ?? []
/**
 * The one answer to a call that is altered, repeated, outdated or from a phone no longer bound;
 * the sender isn't told which it was.
 */
const unauthorized = { ok: false, error: 'unauthorized' }

describe('activation', () => {
  test('a code binds one phone, and the same phone again after a lost answer', async () => {
    const [phone, other] = [await makeDeviceKey(), await makeDeviceKey()]
    const code = await codeFor()
    // Sent here with a blank after the fourth character and below without one; both must be taken
    // as the same code. The repeat has to return the same device_id, or a phone that lost the
    // first answer would end up with another identity.
    const first = await redeem(`${code.slice(0, 4)} ${code.slice(4)}`, phone.publicKeyB64)
    expect(first).toEqual({
      ok: true,
      device_id: expect.any(String),
      employee: expect.any(String),
      employee_name: 'Huda',
    })
    expect(await redeem(code, phone.publicKeyB64)).toEqual(first)
    expect(await redeem(code, other.publicKeyB64)).toMatchObject({ error: 'invalid_code' })
    expect(await rpc(owner, 'device_hr_generate_code', { p_employee_id: employee })).toMatchObject({
      error: 'device_active',
    })
  })

  test('somebody gets a code for his own phone by a password of the last minutes', async () => {
    const login = await staff(employee, [])
    // The login made just above is the newest session, so nobody else may sign in before this
    // query. Its age is then set in the database instead of waiting: 6 minutes is refused, 4 is
    // accepted.
    const { rows } = await backend.db.query<{ id: string }>(
      'select id from auth.sessions order by created_at desc limit 1',
    )
    const signedIn = (minutes: number) =>
      backend.db.query('update auth.sessions set created_at = now() - make_interval(mins => $1) where id = $2', [
        ...[minutes, rows[0].id],
      ])
    await signedIn(6)
    expect(await rpc(login, 'device_self_request_code')).toMatchObject({ error: 'reauth_required' })
    await signedIn(4)
    expect(await rpc(login, 'device_self_request_code')).toMatchObject({ ok: true })
  })

  test('five wrong tries lock the codes of that number in every company', async () => {
    const neighbour = await backend.owner()
    const { publicKeyB64 } = await makeDeviceKey()
    // Both employees have the same number in different companies. A redeeming phone names no
    // company, so its wrong tries count against both codes.
    const codes = [await codeFor(), await codeFor(await hire(neighbour, number), neighbour)]
    // Two codes can match two of these three guesses at most, so one is left that is wrong for
    // both.
    const wrong = ['00000000', '11111111', '22222222'].find(guess => !codes.includes(guess))!
    for (let tries = 0; tries < 5; tries++) {
      expect(await redeem(wrong, publicKeyB64)).toEqual({ ok: false, error: 'invalid_code' })
    }
    // These codes are the right ones. They are refused all the same, because the five tries are
    // used up.
    for (const code of codes) expect(await redeem(code, publicKeyB64)).toEqual({ ok: false, error: 'too_many' })
  })

  test('a stranger locks one code of a number, not those after it', async () => {
    const { publicKeyB64 } = await makeDeviceKey()
    // Uses fetch instead of `redeem`, since each request needs its own x-forwarded-for header.
    const from = (address: string, p_code: string) =>
      fetch(`${backend.url}/rest/v1/rpc/device_redeem_code`, {
        method: 'POST',
        headers: { apikey: backend.anonKey, 'Content-Type': 'application/json', 'x-forwarded-for': address },
        body: JSON.stringify({ p_employee_code: number, p_code, p_device_key: publicKeyB64 }),
      }).then(answer => answer.json())
    const guess = async (times: number) => {
      // Long addresses are many people's by the dozen; they count as one.
      for (let tries = 0; tries < times; tries++) await from(`2001:db8::${tries}`, 'no code')
    }
    const first = await codeFor()
    await guess(5)
    expect(await from('192.0.2.1', first)).toEqual({ ok: false, error: 'too_many' })
    const second = await codeFor()
    await guess(45)
    expect(await from('2001:db8::1', second)).toEqual({ ok: false, error: 'too_many' })
    expect(await from('192.0.2.1', second)).toMatchObject({ ok: true })
  })

  test('of two phones that send the code at once, one is bound', async () => {
    const code = await codeFor()
    const phones = [await makeDeviceKey(), await makeDeviceKey()]
    const answers = await Promise.all(phones.map(({ publicKeyB64 }) => redeem(code, publicKeyB64)))
    expect(answers.filter(({ ok }) => ok)).toHaveLength(1)
  })

  test('other companies and colleagues without the right neither issue codes nor unbind', async () => {
    const neighbour = await backend.owner()
    const theirs = { p_employee_id: employee, p_reason: 'lost phone' }
    // To another company the employee doesn't exist: the function raises an error instead of
    // answering, so the message is read from `error`.
    expect((await neighbour.rpc('device_hr_generate_code', { p_employee_id: employee })).error?.message).toBe(
      'employee_not_found',
    )
    expect((await neighbour.rpc('device_hr_revoke', theirs)).error?.message).toBe('employee_not_found')
    expect((await visitor.rpc('device_hr_revoke', theirs)).error).not.toBeNull()
    const colleague = await staff('colleague', ['hr'])
    // The colleague has the hr view but not the one for phones. 42501 is the Postgres code for
    // missing privileges, so each of these must fail on the right itself and not on its values.
    for (const [name, values] of [
      ['device_overview', {}],
      ['device_hr_generate_code', { p_employee_id: employee }],
      ['device_hr_revoke', theirs],
      ['device_stop_lift', theirs],
    ] as const) {
      expect((await colleague.rpc(name, values)).error?.code).toBe('42501')
    }
    // A code opens payslips, which the right to manage phones alone doesn't.
    const keeper = await staff('keeper', ['mobile_devices'])
    expect((await keeper.rpc('device_hr_generate_code', { p_employee_id: employee })).error?.code).toBe('42501')
    const supervises = { employee_id: employee, supervisor_id: 'colleague' }
    expect((await colleague.from('mobile_supervisors').insert(supervises)).error?.code).toBe('42501')
    // Not even the owner may call this one.
    expect((await owner.rpc('mobile_device_key', { p_device: 'x' })).error?.code).toBe('42501')
    expect((await rpc(neighbour, 'device_overview')).devices).toEqual([])
  })
})

describe('a signed call', () => {
  let phone: DeviceIdentity
  beforeEach(async () => {
    phone = await activate()
  })

  test('counts once', async () => {
    // Signed once and sent twice unchanged. The second is refused although its signature still
    // holds, so a call that was overheard or sent again can't check anybody in twice.
    const once = await signedCall(phone, 'check', { kind: 'in' })
    expect(await send(once)).toEqual({ ok: true, late_minutes: 0 })
    expect(await send(once)).toEqual(unauthorized)
  })

  test.each<[string, (call: SignedCall) => Partial<SignedCall>]>([
    ['the time', ({ ts }) => ({ ts: ts + 1 })],
    ['the text', () => ({ p: '{"kind":"out"}' })],
    ['the action', () => ({ action: 'left' })],
    ['the nonce', ({ nonce }) => ({ nonce: nonce.replace(/./g, '0') })],
    ['the phone', () => ({ device_id: 'another' })],
    ['the signature', () => ({ sig: toBase64(new Uint8Array(64)) })],
    ['the signature, to no base64', () => ({ sig: '#' })],
  ])('is worthless once somebody changes %s', async (_, change) => {
    const signed = await signedCall(phone, 'check', { kind: 'in' })
    // The change is spread last and replaces one field, while the rest, with the signature unless
    // that is what changes, stays as signed. The empty table shows that the refusal came before
    // anything was written.
    expect(await send({ ...signed, ...change(signed) })).toEqual(unauthorized)
    expect(await stored()).toEqual([])
  })

  test('is worthless once it is old, or for a phone that was unbound, stopped, or of somebody who left', async () => {
    // The clock is set back six minutes for the signing alone and restored before sending;
    // otherwise the calls further down would be old as well and refused for the wrong reason.
    const now = Date.now
    Date.now = () => now() - 6 * 60_000
    const old = await signedCall(phone, 'home')
    Date.now = now
    expect(await send(old)).toEqual(unauthorized)

    await owner.from('employees').update({ active: false }).eq('id', employee).throwOnError()
    expect(await call(phone, 'home')).toEqual(unauthorized)
    // Back in service, the same phone works again without a new code, so leaving doesn't unbind
    // it. The refusal at the end therefore comes from the revoking alone.
    await owner.from('employees').update({ active: true }).eq('id', employee).throwOnError()
    expect(await call(phone, 'home')).toMatchObject({ ok: true, name: 'Huda' })
    await rpc(owner, 'device_hr_revoke', { p_employee_id: employee, p_reason: 'lost' })
    expect(await call(phone, 'home')).toEqual(unauthorized)
  })

  test.each([
    ['no call', null],
    ['a list', []],
    ['a phone that is a number', { device_id: 1 }],
  ])('%s gets no further', async (_, body) => {
    expect(await send(body)).toEqual(unauthorized)
  })

  test('that asks for nothing known is refused as such', async () => {
    // Every JavaScript object inherits a `toString`, so looking the action up carelessly by name
    // would find something to run.
    expect(await call(phone, 'toString')).toEqual({ ok: false, error: 'bad_request' })
    expect(await call(phone, 'check', { kind: 'both' })).toEqual({ ok: false, error: 'bad_request' })
  })
})

test('a day is checked in and out once each, and the office reads who did', async () => {
  const phone = await activate()
  expect(await call(phone, 'check', { kind: 'out' })).toEqual({ ok: false, error: 'not_checked_in' })
  // Two check-ins at once may both be told ok, so only one success is demanded. What counts is the
  // single row that `stored` finds at the end.
  const twice = await Promise.all([1, 2].map(() => call(phone, 'check', { kind: 'in' })))
  expect(twice.filter(({ ok }) => ok).length).toBeGreaterThan(0)
  expect(await call(phone, 'check', { kind: 'in' })).toEqual({ ok: false, error: 'already_in' })
  expect(await call(phone, 'home')).toMatchObject({ check_in: expect.any(String), check_out: null })
  expect(await call(phone, 'check', { kind: 'out' })).toMatchObject({ ok: true, worked_minutes: expect.any(Number) })
  expect(await call(phone, 'check', { kind: 'out' })).toEqual({ ok: false, error: 'already_out' })
  expect(await stored()).toEqual([expect.objectContaining({ source: 'mobile', entered_by: 'Huda', auth_in: null })])

  const log = owner.from('device_audit_log').select('event, actor_label, details').eq('employee_id', employee)
  const { data: entries } = await log.throwOnError()
  const events = entries.map(({ event }) => event)
  expect(entries.filter(({ event }) => event === 'm_check_out').map(({ details }) => details)).toContainEqual({})
  expect(events).toEqual(expect.arrayContaining(['hr_code_issued', 'activation_ok', 'm_check_in', 'm_check_out']))
})

test('who drives from one site to another within his shift goes on with his day there', async () => {
  const company = await backend.owner()
  const { employee: driver, call } = await hirePhone(backend, company, { name: 'Omar' })
  // Characters 11 to 16 of the timestamp are the hour and minute. The shift runs from three hours
  // ago to six hours ahead, so the test falls within it at any time of day: at 22:00 it is 19:00
  // to 04:00, past midnight.
  const clock = (hours: number) => riyadhTimestamp(Date.now() + hours * 3_600_000).slice(11, 16)
  const shift = {
    id: 'rounds',
    name: 'Rounds',
    start_time: clock(-3),
    end_time: clock(6),
    work_days: [0, 1, 2, 3, 4, 5, 6],
  }
  await company.from('work_shifts').insert(shift).throwOnError()
  const assigned = { employee_id: driver, shift_id: shift.id, from_date: '2020-01-01' }
  await company.from('shift_assignments').insert(assigned).throwOnError()
  // A tenth of a degree of latitude is about 11 km, so the sites lie some 22 km apart, and 24.8,
  // where he is seen leaving, is far from both.
  const sites = [24.7, 24.9].map(lat => ({ name: `Site ${lat}`, lat, lng: 46.7 }))
  await company.from('work_sites').insert(sites).throwOnError()
  const at = (lat: number) => ({ lat, lng: 46.7, acc: 10 })

  expect(await call('check', { kind: 'in', ...at(24.7) })).toMatchObject({ ok: true })
  // Leaving sets a check_out but keeps the day underway. The check-in at the second site then
  // reopens the same row: check_out is empty again and the site is the new one. A check-out that
  // he presses himself is final, and the next check-in gets already_done.
  expect(await call('left', { left_at: Date.now(), ...at(24.8) })).toMatchObject({ ok: true })
  expect(await call('home')).toMatchObject({ underway: true, check_out: expect.any(String) })
  expect(await call('check', { kind: 'in', ...at(24.9) })).toMatchObject({ ok: true })
  const { data } = await company.from('attendance').select('check_out, site_name').throwOnError()
  expect(data).toEqual([{ check_out: null, site_name: 'Site 24.9' }])
  // Who presses himself has ended his day.
  expect(await call('check', { kind: 'out', ...at(24.9) })).toMatchObject({ ok: true })
  expect(await call('check', { kind: 'in', ...at(24.7) })).toEqual({ ok: false, error: 'already_done' })
})

const service = () => backend.client(backend.serviceKey)
/** The last day on which the company worked, two weeks ago at the latest; and a shift for everybody, every day. */
async function workEveryDay() {
  const shift = { name: 'Day', start_time: '00:01', end_time: '08:00', work_days: [0, 1, 2, 3, 4, 5, 6] }
  const { data } = await owner.from('work_shifts').insert(shift).select('id').single().throwOnError()
  await owner.from('shift_assignments').insert({ employee_id: employee, shift_id: data.id, from_date: '2020-01-01' })
}
/**
 * Writes a day with a check-in at 00:10 and no check-out, directly into the table with the service
 * key, because a phone can't check in for a past date.
 */
const came = async (date: string, source: string) =>
  service()
    .from('attendance')
    .insert({
      ...{ tenant_id: (await owner.auth.getUser()).data.user!.id, employee_id: employee, date, source },
      ...{ status: 'present', check_in: `${date}T00:10:00` },
    })
    .throwOnError()

test('a day that a phone forgot is closed by the server, also when the app is never opened again', async () => {
  await activate()
  await workEveryDay()
  const date = addDays(-9)
  await came(date, 'manual')
  // The request carries no signed call and no login, as nobody's phone takes part in the closing.
  const ask = () => fetch(`${backend.url}/functions/v1/mobile-api/open-days`, { method: 'POST' })
  expect(await (await ask()).json()).toEqual({ ok: true })
  // The day ends when the shift does, at 08:00, and not when the server got round to it, so no
  // overtime arises.
  expect(await stored()).toMatchObject([{ check_out: `${date}T08:00:00`, overtime_minutes: 0 }])
  // A select without columns is valid in Postgres and still returns a row for each match, which is
  // enough to count the job.
  const { rows } = await backend.db.query("select from cron.job where jobname = 'open-days'")
  expect(rows).toHaveLength(1)
})

test('at a computer somebody checks in by the server’s time, and no more', async () => {
  const clerk = await staff(employee, ['hr'])
  // For a status that isn't 2xx, `invoke` gives an error that holds the response in `context`, so
  // the refusal has to be read from its body. Either way one value comes back to compare.
  const punch = async (by: SupabaseClient, body: object) => {
    const { data, error } = await by.functions.invoke('attendance-desk', { body })
    return error ? (await error.context.json()).error : data
  }
  expect(await punch(clerk, { way: 'out' })).toBe('not_checked_in')
  // The time and overtime in the body are the caller's own claims. They must be ignored: the row
  // below has no overtime, and its 0.02 hours are one minute, 1/60 rounded to two places.
  expect(await punch(clerk, { way: 'in', check_in: '2020-01-01T00:00:00', overtime_minutes: 1200 })).toEqual({
    time: expect.stringMatching(/^\d\d:\d\d$/),
  })
  await punch(clerk, { way: 'out' })
  // In and out within a minute is a minute, not a day.
  expect(await stored()).toMatchObject([{ source: 'mobile', entered_by: 'Huda', overtime_minutes: 0, hours: 0.02 }])
  // Neither login belongs to an employee: the owner has no staff_id, and 'nobody' is no employee's
  // id.
  expect(await punch(owner, { way: 'in' })).toBe('not_allowed')
  expect(await punch(await staff('nobody', []), { way: 'in' })).toBe('not_allowed')
  // The function that stores the day is closed to the clerk himself, or he could hand in a day of
  // his own making.
  expect((await clerk.rpc('store_desk_day', { p_employee: employee, p_day: {} })).error?.code).toBe('42501')
})

test('at a shared screen only whoever gave his PIN there checks in', async () => {
  const body = { way: 'in', employee }
  const punch = async () => {
    const { data, error } = await owner.functions.invoke('attendance-desk', { body })
    return error ? (await error.context.json()).error : data
  }
  await owner.from('employees').update({ has_login: true, login_pin: '4071' }).eq('id', employee).throwOnError()
  // The same request is refused here and accepted two lines on; only the PIN given in between,
  // through the same owner's session, makes the difference.
  expect(await punch()).toBe('not_allowed')
  expect(await rpc(owner, 'staff_gate_verify_pin', { p_employee_id: employee, p_pin: '4071' })).toBe(true)
  expect(await punch()).toEqual({ time: expect.any(String) })
  expect(await stored()).toMatchObject([{ entered_by: 'Huda', check_out: null }])
})

/** A signature as key stores write it: two numbers in DER, each as short as it can be. */
function derOf(raw: ArrayBuffer): string {
  // Web Crypto returns the two numbers as 32 bytes each, one after the other. DER wants no
  // needless zeros in front, but one zero where the first byte is above 127, or the number would
  // read as negative. So 00 9c … loses its zero and gets it back, while 00 1c … shrinks to 31
  // bytes. Both parts take 70 bytes at most, so one byte is enough for the length.
  const numbers = [0, 32].flatMap(start => {
    const digits = [...new Uint8Array(raw, start, 32)]
    while (digits[0] === 0) digits.shift()
    if (digits[0] > 127) digits.unshift(0)
    return [2, digits.length, ...digits]
  })
  return toBase64(new Uint8Array([48, numbers.length, ...numbers]))
}

describe('a fingerprint that the company asks for', () => {
  const CURVE = { name: 'ECDSA', namedCurve: 'P-256' }
  const signed = async (key: CryptoKey, text: string) =>
    derOf(await crypto.subtle.sign({ name: 'ECDSA', hash: 'SHA-256' }, key, new TextEncoder().encode(text)))

  test('is proven by the key that the phone registered, once for each challenge', async () => {
    await owner
      .from('work_policies')
      .insert({ scope: 'employee', scope_key: employee, bio_required: true })
      .throwOnError()
    const phone = await activate()
    const finger = await crypto.subtle.generateKey(CURVE, false, ['sign'])
    const public_key = toBase64(await crypto.subtle.exportKey('spki', finger.publicKey))
    // Fetches a new challenge each time and signs its text. With another key the challenge is
    // still genuine, which leaves the signature as the only thing wrong.
    const answer = async (purpose: string, key = finger.privateKey) => {
      const { challenge } = await call(phone, 'bio_challenge', { purpose })
      return { challenge, native: true, signature: await signed(key, challenge) }
    }
    const check = (bio?: object) => call(phone, 'check', { kind: 'in', bio })

    expect(await check()).toEqual({ ok: false, error: 'bio_required' })
    expect(await call(phone, 'bio_challenge', { purpose: 'assert' })).toEqual({
      ...{ ok: false, error: 'bio_not_registered', required: true },
    })
    expect(await call(phone, 'bio_register', { ...(await answer('register')), public_key })).toEqual({ ok: true })
    const other = await crypto.subtle.generateKey(CURVE, false, ['sign'])
    const stolen = await answer('assert', other.privateKey)
    // A failed try uses up its challenge. The same answer is then refused as replayed, without a
    // second chance, and the next check-in needs a new one.
    expect(await check(stolen)).toEqual({ ok: false, error: 'bio_invalid' })
    expect(await check(stolen)).toEqual({ ok: false, error: 'bio_replayed' })
    expect(await check(await answer('assert'))).toMatchObject({ ok: true })
    expect(await stored()).toEqual([expect.objectContaining({ auth_in: 'biometric', auth_out: null })])
  })
})

describe("the phone's own authenticator", () => {
  const text = (value: string) => new TextEncoder().encode(value)
  const sha256 = async (bytes: Uint8Array<ArrayBuffer>) => [
    ...new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)),
  ]
  const base64url = (bytes: Iterable<number>) =>
    toBase64(new Uint8Array(bytes)).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
  /** CBOR: a head says what follows, and how long it is. */
  const bytes = (list: number[]) => [0x58, list.length, ...list]
  // The length sits in the head itself, which works up to 23 characters; 'authData' has 8 and
  // gives 0x68. `bytes` puts the length in a byte of its own and so holds up to 255; the longest
  // list here has 135.
  const word = (value: string) => [0x60 + value.length, ...text(value)]
  const clientData = (type: string, challenge: string, origin = 'https://app.test') =>
    text(JSON.stringify({ type, challenge: base64url(text(challenge)), origin }))

  async function authenticator() {
    const finger = await crypto.subtle.generateKey({ name: 'ECDSA', namedCurve: 'P-256' }, false, ['sign'])
    // A raw public key is one leading byte and then x and y with 32 bytes each; the leading byte
    // is dropped.
    const point = [...new Uint8Array(await crypto.subtle.exportKey('raw', finger.publicKey))].slice(1)
    const [x, y] = [point.slice(0, 32), point.slice(32)]
    const id = [1, 2, 3]
    // The layout that WebAuthn prescribes: the hash of the site's name, one byte of flags and a
    // counter of four bytes, the highest first. Only the last is filled, so `count` may go up to
    // 255.
    const data = async (flags: number, count: number) => [...(await sha256(text('app.test'))), flags, 0, 0, 0, count]
    return {
      keyInfo: toBase64(await crypto.subtle.exportKey('spki', finger.publicKey)),
      async register(challenge: string) {
        // The public key as a COSE map of five pairs: key type, algorithm, curve, x and y. It
        // follows the credential id without a separator, so the length before the id must be right
        // for the key to be found.
        const key = [0xa5, 1, 2, 3, 0x26, 0x20, 1, 0x21, ...bytes(x), 0x22, ...bytes(y)]
        const made = [...(await data(0b1000101, 0)), ...Array(16).fill(0), 0, id.length, ...id, ...key]
        const attestation = [0xa3, ...word('fmt'), ...word('none'), ...word('attStmt'), 0xa0, ...word('authData')]
        return {
          ...{ challenge, credential_id: base64url(id), attestation: base64url([...attestation, ...bytes(made)]) },
          client_data: base64url(clientData('webauthn.create', challenge)),
        }
      },
      async confirm(
        challenge: string,
        { flags = 0b101, count = 0, type = 'webauthn.get', origin = 'https://app.test' } = {},
      ) {
        const [shown, client] = [await data(flags, count), clientData(type, challenge, origin)]
        // What an authenticator signs is its own data followed by the hash of the client data.
        // Both are sent along just as they were signed, since a single changed byte would make the
        // signature fail.
        const signed = new Uint8Array([...shown, ...(await sha256(client))])
        const raw = await crypto.subtle.sign({ name: 'ECDSA', hash: 'SHA-256' }, finger.privateKey, signed)
        return {
          ...{ challenge, authenticator_data: base64url(shown), client_data: base64url(client) },
          signature: derOf(raw),
        }
      },
    }
  }

  test('proves who holds the phone, and a copy of its key falls behind', async () => {
    const policy = { scope: 'employee', scope_key: employee, bio_required: true }
    await owner.from('work_policies').insert(policy).throwOnError()
    const phone = await activate()
    const finger = await authenticator()
    const challenge = async (purpose: string) => (await call(phone, 'bio_challenge', { purpose })).challenge
    expect(await call(phone, 'bio_register', await finger.register(await challenge('register')))).toEqual({ ok: true })

    // Each try gets its own challenge, so a refusal comes from the one detail that `how` changes
    // and not from a used challenge. Flags 0b101 say present and verified, 0b001 only present.
    const check = async (kind: string, how: Parameters<typeof finger.confirm>[1]) =>
      call(phone, 'check', { kind, bio: await finger.confirm(await challenge('assert'), how) })
    expect(await check('in', { flags: 0b001 })).toMatchObject({ error: 'bio_not_verified' })
    expect(await check('in', { type: 'webauthn.create' })).toMatchObject({ error: 'bio_invalid' })
    expect(await check('in', { origin: 'https://other.app.test' })).toMatchObject({ error: 'bio_invalid' })
    expect(await check('in', { count: 5 })).toMatchObject({ ok: true })
    // The counter has to rise with each use. After 5 another 5 is refused, as a copied key would
    // send it, and 6 is accepted.
    expect(await check('out', { count: 5 })).toMatchObject({ error: 'bio_replayed' })
    // As keys were kept that phones registered before.
    await backend.db.query('update app.device_bio_keys set public_key = $1', [finger.keyInfo])
    expect(await check('out', { count: 6 })).toMatchObject({ ok: true })
  })
})

test('a stop is decided by somebody else than who asked, and ends the phone', async () => {
  const phone = await activate()
  const ask = { p_employee_id: employee, p_type: 'resigned', p_reason: 'left the company' }
  expect(await rpc(owner, 'device_stop_request', ask)).toEqual({ ok: true })
  expect(await rpc(owner, 'device_stop_request', ask)).toMatchObject({ error: 'stop_pending' })
  // The list covers the whole company with the stops of earlier tests, and the request just made
  // is taken to be its last.
  const { stops } = await rpc(owner, 'device_overview')
  const decide = { p_request_id: stops.at(-1).id, p_approve: true, p_note: null }
  const neighbour = await backend.owner()
  expect((await neighbour.rpc('device_stop_decide', decide)).error?.message).toBe('request_not_found')
  // The owner alone may also decide on his own.
  expect(await rpc(owner, 'device_stop_decide', decide)).toEqual({ ok: true })
  expect(await rpc(owner, 'device_stop_decide', decide)).toMatchObject({ error: 'not_pending' })
  expect(await call(phone, 'home')).toEqual(unauthorized)
  expect(await rpc(owner, 'device_hr_generate_code', { p_employee_id: employee })).toMatchObject({
    error: 'binding_stopped',
  })
})

test('a manager whose own phone is stopped does not undo it', async () => {
  // The login has every right that these steps need, but its staff_id is the employee whose phone
  // is at stake. The refusals thus come from that alone.
  const manager = await staff(employee, ['hr', 'mobile_devices', 'mobile_stop_approve'])
  const stop = { p_employee_id: employee, p_type: 'terminated', p_reason: 'dismissed today' }
  await rpc(owner, 'device_stop_request', stop)
  const p_request_id = (await rpc(owner, 'device_overview')).stops.at(-1).id
  const reject = { p_request_id, p_approve: false, p_note: 'not me' }
  // Rejecting and cancelling are tried while the request is pending, lifting only after the owner
  // has approved, so each meets the state it is meant for.
  expect((await manager.rpc('device_stop_decide', reject)).error?.code).toBe('42501')
  expect((await manager.rpc('device_stop_cancel', { p_request_id })).error?.code).toBe('42501')
  await rpc(owner, 'device_stop_decide', { p_request_id, p_approve: true })
  // An undefined value is left out of the JSON, so p_type isn't sent and only the employee and the
  // reason arrive.
  expect((await manager.rpc('device_stop_lift', { ...stop, p_type: undefined })).error?.code).toBe('42501')
})

test('whoever leaves has his phone stopped once somebody else approves, unless the case is called off', async () => {
  const clerk = await staff('clerk', ['hr', 'mobile_devices', 'mobile_stop_approve'])
  const leave = { employee_id: employee, reason: 'resignation', last_day: '2026-12-31' }
  // Nobody asks for a stop here. Recording the departure alone leaves a pending one, with
  // 'resignation' turned into 'resigned'.
  const { data: first } = await clerk.from('employee_offboardings').insert(leave).select('id').single().throwOnError()
  const stops = async () =>
    (await rpc(owner, 'device_overview')).stops.filter((stop: { employee_id: string }) => stop.employee_id === employee)
  const [asked] = await stops()
  expect(asked).toMatchObject({ status: 'pending', reason_type: 'resigned' })
  const decide = { p_request_id: asked.id, p_approve: true }
  // The clerk may approve stops, but he recorded the departure and so counts as the one who asked.
  // The request stays undecided, and cancelling the case then removes it.
  expect(await rpc(clerk, 'device_stop_decide', decide)).toEqual({ ok: false, error: 'self_approval' })
  await clerk.from('employee_offboardings').update({ status: 'cancelled' }).eq('id', first.id).throwOnError()
  expect(await stops()).toEqual([])
})
