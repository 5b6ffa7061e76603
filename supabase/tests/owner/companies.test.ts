import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'

const OLD_PASSWORD = 'correct horse'
let backend: TestBackend
let service: SupabaseClient
let operator: SupabaseClient
let second: SupabaseClient
const told: string[] = []

beforeAll(async () => {
  backend = await testBackend({ log: line => told.push(line) })
  service = backend.client(backend.serviceKey)
  operator = await signUp('boss@operator.test')
  second = await signUp('backup@operator.test')
  await backend.db.exec(
    "insert into app.platform_owner_config (primary_email, recovery_email) values ('Boss@Operator.test ', 'backup@operator.test')",
  )
  await operator.rpc('claim_initial_platform_owner').throwOnError()
  await operator.rpc('enroll_recovery_owner').throwOnError()
})
afterAll(() => backend.close())

async function signUp(email: string, data = {}): Promise<SupabaseClient> {
  const client = backend.client()
  const { error } = await client.auth.signUp({ email, password: OLD_PASSWORD, options: { data } })
  if (error) throw error
  return client
}
const signsIn = async (email: string, password: string) =>
  (await backend.client().auth.signInWithPassword({ email, password })).data.user

/** What a function answers, or the code of its refusal. */
async function call(by: SupabaseClient, name: string, body: object) {
  const { data, error } = await by.functions.invoke(name, { body })
  return error ? (await error.context.json()).error : data
}
const reset = (by: SupabaseClient, email: unknown) =>
  call(by, 'owner-admin-actions', { action: 'reset-password', email })

async function staffOf(owner: SupabaseClient, email: string) {
  const { data } = await owner.from('employees').insert({ name: 'Huda' }).select('id').single().throwOnError()
  const permissions = { views: ['crm'], approvals: [] }
  const staff = { action: 'upsert', staff_id: data.id, email, password: OLD_PASSWORD, is_admin: false, permissions }
  return call(owner, 'staff-login-provision', staff)
}

test('a company owner who is locked out gets a password that opens the account once, and ends what the old one opened', async () => {
  const email = 'huda@najd.test'
  const owner = await signUp(email, { company_name: 'Najd' })
  const { temp_password } = await reset(operator, ` ${email.toUpperCase()}`)
  expect(temp_password).toMatch(/^(\w{4}-){3}\w{4}$/)

  expect(await signsIn(email, OLD_PASSWORD)).toBeNull()
  expect((await owner.auth.refreshSession()).error).not.toBeNull()
  const user = await signsIn(email, temp_password)
  expect(user!.user_metadata).toMatchObject({ must_change_password: true, company_name: 'Najd' })

  const { rows } = await backend.db.query<{ name: string }>(
    `select oid::regclass::text as name from pg_class
     where relkind = 'r' and relnamespace::regnamespace::text in ('public', 'app', 'auth', 'storage')`,
  )
  for (const { name } of rows) {
    const found = await backend.db.query(`select from ${name} as stored where strpos(stored::text, $1) > 0`, [
      temp_password,
    ])
    expect([name, found.rows.length]).toEqual([name, 0])
  }
  expect(told.join('\n')).not.toContain(temp_password)
})

test('nobody else gets one, and nobody for an account that holds a seat or may take it', async () => {
  const owner = await signUp('ali@hijaz.test')
  expect(await staffOf(owner, 'clerk@hijaz.test')).toEqual({})
  expect(await reset(owner, 'ali@hijaz.test')).toBe('not_authorized')
  expect(await reset(backend.client(), 'ali@hijaz.test')).toBe('invalid_or_expired_token')
  expect(await reset(operator, 'clerk@hijaz.test')).toBe('login_account_not_found')
  expect(await reset(operator, 'nobody@hijaz.test')).toBe('login_account_not_found')
  expect(await reset(second, 'boss@operator.test')).toBe('login_account_not_found')
  expect(await reset(operator, 'hijaz')).toBe('invalid_email')
  expect(await reset(operator, ['ali@hijaz.test'])).toBe('missing_fields')
  expect(await signsIn('boss@operator.test', OLD_PASSWORD)).not.toBeNull()
  // Whoever chose its password would take the seat of a lost account.
  await backend.db.exec("update app.platform_owner_config set recovery_email = 'Ali@hijaz.test'")
  expect(await reset(operator, 'ali@hijaz.test')).toBe('login_account_not_found')
  // Whose account an address is, is nobody's business.
  expect((await owner.rpc('company_owner_of_address', { p_email: 'huda@najd.test' })).error).not.toBeNull()
})

test('no employer makes a login for an address of the operators, whether or not it has an account', async () => {
  const owner = await signUp('sara@asir.test')
  expect(await staffOf(owner, 'BACKUP@operator.test')).toBe('email_in_use')
  await backend.db.exec("update app.platform_owner_config set recovery_email = 'new@operator.test'")
  expect(await staffOf(owner, 'new@operator.test')).toBe('email_in_use')
})

test('the list says what companies are called today, and leaves staff logins out', async () => {
  const phone = '+966512345678'
  const owner = await signUp('omar@tabuk.test', { company_name: 'Tabuk', full_name: 'Omar', owner_phone: phone })
  await staffOf(owner, 'clerk@tabuk.test')
  const find = async (p_q: string) =>
    (await operator.rpc('tenant_companies_page', { p_q }).throwOnError()).data.rows.map(
      (company: { company_name: string }) => company.company_name,
    )
  expect(await find('tabuk')).toEqual(['Tabuk'])

  const { id } = (await owner.auth.getUser()).data.user!
  await owner.from('settings').update({ company_name: 'Tabuk Farms' }).eq('tenant_id', id).throwOnError()
  for (const typed of ['farms', '0512345678', '00966512345678', '٥١٢٣٤٥٦٧٨', 'OMAR@']) {
    expect([typed, await find(typed)]).toEqual([typed, ['Tabuk Farms']])
  }
  await service.auth.admin.updateUserById(id, { email: 'omar@farms.test' })
  expect(await find('omar@farms.test')).toEqual(['Tabuk Farms'])

  expect((await owner.from('tenant_companies').select()).data).toEqual([])
  expect((await owner.rpc('tenant_companies_page')).error?.message).toBe('not_authorized')
})
