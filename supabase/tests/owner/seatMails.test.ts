import { afterAll, beforeAll, expect, test } from 'vitest'
import { latestMail, type TestBackend, testBackend } from '../../../backend/testing'

const email = 'boss@operator.test'
let backend: TestBackend
beforeAll(async () => {
  backend = await testBackend({ confirmEmail: true, log: () => {} })
  await backend.db.query('insert into app.platform_owner_config (primary_email) values ($1)', [email])
})
afterAll(() => backend.close())

test('whoever signed up with the operator’s address before him gets in nowhere, once he opens the mail', async () => {
  const password = 'known to a stranger'
  const signIn = (typed: string) => backend.client().auth.signInWithPassword({ email, password: typed })
  await backend.client().auth.signUp({ email, password, options: { data: { company_name: 'Najd' } } })

  const { link } = (await latestMail(backend.dataDir, email))!
  const opened = await fetch(link, { redirect: 'manual' })
  const tokens = new URLSearchParams(new URL(opened.headers.get('location')!).hash.slice(1))
  expect((await signIn(password)).error?.code).toBe('invalid_credentials')

  // He is asked for a password of his own, and has the seat.
  const operator = backend.client()
  const session = { access_token: tokens.get('access_token')!, refresh_token: tokens.get('refresh_token')! }
  const { data } = await operator.auth.setSession(session)
  expect(data.user!.user_metadata).toEqual({ company_name: 'Najd', must_change_password: true })
  await operator.auth.updateUser({ password: 'his own password', data: { must_change_password: false } })
  const { data: signedIn } = await signIn('his own password')
  expect(signedIn.user!.user_metadata).toMatchObject({ must_change_password: false })
  expect((await operator.rpc('claim_initial_platform_owner')).data).toEqual({ status: 'claimed' })
})

test('an account that is moved to the operator’s address brings neither its password nor its sessions along', async () => {
  const password = 'known to a stranger'
  const second = 'second@operator.test'
  await backend.db.query('update app.platform_owner_config set recovery_email = $1', [second])
  const { admin } = backend.client(backend.serviceKey).auth
  const { data } = await admin.createUser({ email: 'stranger@najd.test', password, email_confirm: true })
  const stranger = backend.client()
  await stranger.auth.signInWithPassword({ email: 'stranger@najd.test', password })
  await admin.updateUserById(data.user!.id, { email: second })
  expect((await stranger.auth.refreshSession()).error).not.toBeNull()
  expect((await stranger.auth.signInWithPassword({ email: second, password })).error?.code).toBe('invalid_credentials')
})
