import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'

let backend: TestBackend
let owner: SupabaseClient
let service: SupabaseClient
let company: string
let count = 0

beforeAll(async () => {
  backend = await testBackend()
  service = backend.client(backend.serviceKey)
  owner = await backend.owner()
  company = (await owner.auth.getUser()).data.user!.id
})
afterAll(() => backend.close())

const FIRST = 'first password'
const address = () => `${++count}@staff.test`

async function newEmployee(row: Record<string, unknown> = {}, of = owner): Promise<string> {
  const { data } = await of
    .from('employees')
    .insert({ name: 'Huda', ...row })
    .select('id')
    .single()
    .throwOnError()
  return data.id
}

interface Sent {
  action?: string
  email?: string
  password?: string
  is_admin?: boolean
  opens?: boolean
  permissions?: unknown
}

/** What the card sends; gives the code of a refusal. */
async function send(staff_id: string, sent: Sent, by = owner): Promise<string | undefined> {
  const body = { action: 'upsert', is_admin: false, permissions: { views: ['crm'], approvals: [] }, staff_id, ...sent }
  const { data, error } = await by.functions.invoke('staff-login-provision', { body })
  return error ? (await error.context.json()).error : data.error
}

async function signIn(email: string, password: string): Promise<SupabaseClient | null> {
  const client = backend.client()
  return (await client.auth.signInWithPassword({ email, password })).error ? null : client
}

const loginOf = async (staff: SupabaseClient | null) =>
  (await staff!.from('staff_logins').select('staff_id, company_id, is_admin, permissions, active').single()).data

/** The customers that a client sees tell for whom it works. */
const works = async (staff: SupabaseClient | null) => (await staff!.from('customers').select('name')).data?.length === 1

beforeAll(async () => {
  await owner.from('customers').insert({ name: 'Asir Trading' }).throwOnError()
})

test('an employee gets a sign-in whose password is changed first, with the rights of the card and of the register', async () => {
  const granted = { ver: 2, views: ['hr'], approvals: ['hr'], grants: ['requests.oversight'], branches: ['b1'] }
  const employee = await newEmployee({ permissions: granted, has_login: false })
  const email = address()
  expect(await send(employee, { email: ` ${email.toUpperCase()} `, password: FIRST })).toBeUndefined()

  const staff = await signIn(email, FIRST)
  expect((await staff!.auth.getUser()).data.user!.user_metadata).toMatchObject({ must_change_password: true })
  const permissions = { ...granted, views: ['crm'], approvals: [] }
  const login = { staff_id: employee, company_id: company, is_admin: false, permissions, active: true }
  expect(await loginOf(staff)).toEqual(login)
  expect(await works(staff)).toBe(true)
  const { data } = await owner
    .from('employees')
    .select('permissions, has_login, login_email')
    .eq('id', employee)
    .single()
  expect(data).toEqual({ permissions, has_login: true, login_email: email })

  // Without a password the account keeps its own, and stays signed in.
  expect(await send(employee, { email, is_admin: true })).toBeUndefined()
  expect(await loginOf(staff)).toEqual({ ...login, is_admin: true })
  // No right in the register tells of it.
  const { data: logged } = await owner.from('audit_log').select('changed_fields, new_values').eq('row_id', employee)
  expect(logged).toContainEqual({ changed_fields: ['is_admin'], new_values: { is_admin: true } })
  expect(await signIn(email, FIRST)).toBeTruthy()
})

describe('an address that belongs to somebody else is never taken over', () => {
  const taken = 'taken password'

  test.each<[string, string, () => Promise<string>]>([
    ["the owner's own", 'create_failed', async () => (await owner.auth.getUser()).data.user!.email!],
    [
      "a colleague's",
      'email_of_colleague',
      async () => {
        const email = address()
        await send(await newEmployee(), { email, password: taken })
        return email
      },
    ],
    [
      "another company's owner's",
      'email_in_use',
      async () => (await (await backend.owner()).auth.getUser()).data.user!.email!,
    ],
    [
      "another company's employee's",
      'email_in_use',
      async () => {
        const email = address()
        const neighbour = await backend.owner()
        await send(await newEmployee({}, neighbour), { email, password: taken }, neighbour)
        return email
      },
    ],
  ])('%s', async (_, refusal, holder) => {
    const email = await holder()
    const [before] = (await backend.db.query('select * from auth.users where email = $1', [email])).rows
    const own = address()
    const employee = await newEmployee()
    expect(await send(employee, { email, password: FIRST })).toBe(refusal)
    expect(await send(employee, { email: own, password: FIRST })).toBeUndefined()
    expect(await send(employee, { email, password: 'stolen password' })).toBe(refusal)
    expect((await backend.db.query('select * from auth.users where email = $1', [email])).rows).toEqual([before])
    expect(await works(await signIn(own, FIRST))).toBe(true)
  })
})

test('a new address takes the place of the old one, and ends what was opened by it', async () => {
  const employee = await newEmployee()
  const [old, current] = [address(), address()]
  await send(employee, { email: old, password: FIRST })
  const before = await signIn(old, FIRST)
  expect(await send(employee, { email: current })).toBeUndefined()
  expect(await signIn(old, FIRST)).toBeNull()
  expect((await before!.auth.refreshSession()).error).toBeTruthy()
  expect(await works(await signIn(current, FIRST))).toBe(true)
  const { data } = await service.from('staff_logins').select('user_id').eq('staff_id', employee)
  expect(data).toHaveLength(1)
})

test('the address of whoever left goes to his successor, and a new password takes no rights away', async () => {
  const email = address()
  const [leaver, successor] = [await newEmployee(), await newEmployee({ name: 'Sami' })]
  await send(leaver, { email, password: FIRST, is_admin: true })
  await send(leaver, { email, password: 'second password', is_admin: undefined })
  expect(await loginOf(await signIn(email, 'second password'))).toMatchObject({ is_admin: true })
  const states = async () =>
    (await owner.rpc('staff_login_states').throwOnError()).data.filter(({ staff_id }: { staff_id: string }) =>
      [leaver, successor].includes(staff_id),
    )
  expect(await states()).toEqual([{ staff_id: leaver, is_admin: true, active: true }])

  await owner.from('employees').update({ active: false }).eq('id', leaver).throwOnError()
  // A refusal leaves all as it was.
  expect(await send(successor, { email })).toBe('weak_password')
  expect(await states()).toEqual([{ staff_id: leaver, is_admin: true, active: false }])
  expect(await send(successor, { email, password: FIRST, is_admin: undefined })).toBeUndefined()
  expect(await signIn(email, 'second password')).toBeNull()
  expect(await loginOf(await signIn(email, FIRST))).toMatchObject({ staff_id: successor, is_admin: false })
  expect(await states()).toEqual([{ staff_id: successor, is_admin: false, active: true }])
  const { data } = await owner.from('employees').select('has_login, login_email').eq('id', leaver).single()
  expect(data).toEqual({ has_login: false, login_email: null })
  // His colleagues' rights are nobody else's business.
  expect((await (await signIn(email, FIRST))!.rpc('staff_login_states')).error).toMatchObject({ code: '42501' })
})

test('a call that broke off half-way gave no access, and can be sent again', async () => {
  const employee = await newEmployee()
  const email = address()
  const account = { email, password: 'lost password', app_metadata: { company_id: company, staff_id: employee } }
  expect((await service.auth.admin.createUser({ ...account, email_confirm: true })).error).toBeNull()
  const early = await signIn(email, 'lost password')
  expect(await loginOf(early)).toMatchObject({ active: false, company_id: company })
  expect((await early!.from('companies').select()).data).toEqual([])
  expect(await works(early)).toBe(false)

  expect(await send(employee, { email, password: FIRST })).toBeUndefined()
  expect(await works(await signIn(email, FIRST))).toBe(true)
})

test('what is sent twice at the same moment makes one login', async () => {
  const employee = await newEmployee()
  const email = address()
  const sent = { email, password: FIRST }
  expect(await Promise.all([1, 2, 3].map(() => send(employee, sent)))).toEqual([undefined, undefined, undefined])
  expect(await works(await signIn(email, FIRST))).toBe(true)
})

describe('refused', () => {
  const good = { email: 'good@staff.test', password: FIRST }

  test.each<[string, Sent]>([
    ['bad_email', { ...good, email: 'nobody@here' }],
    ['weak_password', { ...good, password: 'too short' }],
    ['weak_password', { email: good.email }], // of a new account
    ['bad_request', { ...good, permissions: { views: [{ view: 'crm' }] } }],
    ['bad_request', { ...good, action: 'promote' }],
    ['no_login', { action: 'disable' }],
  ])('%s', async (refusal, sent) => {
    expect(await send(await newEmployee(), sent)).toBe(refusal)
  })

  test('whoever does not own the company, an administrator too', async () => {
    const email = address()
    const administrator = await newEmployee()
    await send(administrator, { email, password: FIRST, is_admin: true })
    const staff = await signIn(email, FIRST)
    expect(await send(administrator, good, staff!)).toBe('owner_only')
    expect(await send(administrator, good, backend.client())).toBe('unauthorized')
    for (const [name, values] of [
      [
        'save_staff_login',
        { p_employee: administrator, p_email: email, p_is_admin: true, p_views: [], p_approvals: [] },
      ],
      ['disable_staff_login', { p_employee: administrator }],
      ['account_of_address', { p_email: email }],
    ] as const) {
      expect((await staff!.rpc(name, values)).error, name).toMatchObject({ code: '42501' })
    }
    expect((await owner.rpc('account_of_address', { p_email: email })).error).toMatchObject({ code: '42501' })
  })

  test("another company's employee", async () => {
    const neighbour = await backend.owner()
    const employee = await newEmployee()
    expect(await send(employee, good, neighbour)).toBe('no_employee')
    expect((await neighbour.rpc('disable_staff_login', { p_employee: employee })).error?.message).toBe('no_login')
  })
})

describe('a login follows its employee', () => {
  let employee: string
  let email: string
  let staff: SupabaseClient | null
  const change = (values: Record<string, unknown>) =>
    owner.from('employees').update(values).eq('id', employee).throwOnError()
  const views = async () => (await loginOf(staff))?.permissions.views

  beforeEach(async () => {
    employee = await newEmployee()
    email = address()
    await send(employee, { email, password: FIRST })
    staff = await signIn(email, FIRST)
  })

  test('it has the rights that were saved last, and none while the employee is away', async () => {
    await change({ permissions: { ver: 2, views: ['crm', 'sales'] } })
    expect(await views()).toEqual(['crm', 'sales'])
    for (const name of ['active', 'has_login']) {
      await change({ [name]: false })
      expect([await works(staff), (await loginOf(staff))?.active]).toEqual([false, false])
      await change({ [name]: true })
      expect([await works(staff), (await loginOf(staff))?.active]).toEqual([true, true])
    }
  })

  test('disabled by hand it stays so until it is saved again', async () => {
    expect(await send(employee, { action: 'disable', email, password: FIRST })).toBeUndefined()
    expect((await staff!.auth.refreshSession()).error).toBeTruthy()
    await change({ active: false, permissions: { ver: 2, views: ['hr'] } })
    await change({ active: true })
    expect(await works(staff)).toBe(false)
    // Nor does it open for whoever corrects its address, also once more after a lost answer, or changes what it may do.
    email = address()
    expect(await send(employee, { email })).toBeUndefined()
    expect(await send(employee, { email })).toBeUndefined()
    expect(await send(employee, { email, is_admin: true })).toBeUndefined()
    staff = await signIn(email, FIRST)
    expect([await works(staff), await loginOf(staff)]).toMatchObject([false, { active: false, is_admin: true }])

    expect(await send(employee, { email, opens: true })).toBeUndefined()
    expect(await works(await signIn(email, FIRST))).toBe(true)
  })

  test('who is away gets no access by a saved login, and has it on coming back', async () => {
    await change({ active: false })
    expect(await send(employee, { email })).toBeUndefined()
    expect(await works(staff)).toBe(false)
    await change({ active: true })
    expect(await works(staff)).toBe(true)
  })

  test('a deleted employee has none, nor has anybody of the same id; the address is free again', async () => {
    await send(employee, { email, is_admin: true })
    await owner.from('employees').delete().eq('id', employee).throwOnError()
    expect(await works(staff)).toBe(false)
    await newEmployee({ id: employee })
    await change({ active: true, permissions: { ver: 2, views: ['hr'] } })
    expect(await works(staff)).toBe(false)

    expect(await send(await newEmployee(), { email, password: 'another password' })).toBeUndefined()
    expect(await signIn(email, FIRST)).toBeNull()
    expect(await loginOf(await signIn(email, 'another password'))).toMatchObject({ is_admin: false, active: true })
  })
})
