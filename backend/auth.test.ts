/*
 * Drives the sign-in service through its client and over plain HTTP, and checks what callers get
 * back. One backend that demands confirmed addresses serves the whole suite, so accounts pile up
 * from test to test and each test works with addresses of its own. Accounts come either from a
 * public sign-up or from the service key, which needs no mail. Mailed links are looked up in the
 * backend's data directory and opened by hand. Expiry is tested by shifting timestamps in the
 * database instead of waiting.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { latestMail, type TestBackend, testBackend } from './testing'

let backend: TestBackend
beforeAll(async () => {
  backend = await testBackend({ confirmEmail: true, log: () => {} })
})
afterAll(() => backend.close())

const PASSWORD = 'first password'

/**
 * The service key confirms the address at creation, so the sign-in that follows passes although
 * this backend demands confirmation. A failed creation shows up as a failed sign-in.
 */
async function signedUp(email: string) {
  const admin = backend.client(backend.serviceKey)
  await admin.auth.admin.createUser({ email, password: PASSWORD, email_confirm: true })
  return signedIn(email, PASSWORD)
}

/**
 * Takes a fresh client on each call, so two calls for one address give two separate sessions. The
 * check inside makes a bare call serve as an assertion that the password works.
 */
async function signedIn(email: string, password: string) {
  const client = backend.client()
  const { error } = await client.auth.signInWithPassword({ email, password })
  expect(error).toBeNull()
  return client
}

/** Opens the link of the newest mail, and gives the page that it leads to with what the page is told. */
async function openMailedLink(email: string) {
  const { link } = (await latestMail(backend.dataDir, email))!
  // Following the redirect would request the page itself and lose the answer whose location header
  // carries the tokens or the error.
  const response = await fetch(link, { redirect: 'manual' })
  const page = new URL(response.headers.get('location')!)
  return {
    link,
    address: page.origin + page.pathname,
    told: Object.fromEntries(new URLSearchParams(page.hash.slice(1))),
  }
}

test('a new owner opens the mailed link once, then signs in', async () => {
  const email = 'owner@example.com'
  const client = backend.client()
  // The capitals in the address are deliberate: it is stored and answered in lower case, which the
  // next check relies on.
  const signUp = await client.auth.signUp({
    email: 'Owner@example.com',
    password: PASSWORD,
    options: { data: { company_name: 'شركة' }, emailRedirectTo: `${backend.url}/m/`, captchaToken: 'any' },
  })
  expect(signUp.data).toMatchObject({ session: null, user: { email, user_metadata: { company_name: 'شركة' } } })

  // The password is right here. The refusal comes from the missing confirmation, which is looked
  // at after the password.
  const early = await client.auth.signInWithPassword({ email, password: PASSWORD })
  expect(early.error).toMatchObject({ code: 'email_not_confirmed', message: 'Email not confirmed' })
  // The sign-up has just mailed a link, and a new one replaces it only after 60 seconds. The
  // refused request keeps no mail, so the link opened below is still the one from the sign-up.
  const again = await client.auth.resend({ type: 'signup', email })
  expect(again.error).toMatchObject({ code: 'over_email_send_rate_limit', status: 429 })

  const opened = await openMailedLink(email)
  expect(opened).toMatchObject({ address: `${backend.url}/m/`, told: { type: 'signup', token_type: 'bearer' } })
  const { access_token, refresh_token } = opened.told
  expect((await client.auth.setSession({ access_token, refresh_token })).data.user?.email).toBe(email)

  // This is the same mail as before. Opening it deleted its token, so the second visit finds none
  // and gets the same answer as an expired link.
  expect((await openMailedLink(email)).told).toMatchObject({ error: 'access_denied', error_code: 'otp_expired' })
  await signedIn(email, PASSWORD)
})

test('a sign-up with a known address looks like any other and changes nothing', async () => {
  await signedUp('known@example.com')
  // The insert runs into the known address and writes nothing, and the answer carries a made-up
  // id. That the old password still works below proves that the new one was not stored.
  const { data, error } = await backend.client().auth.signUp({ email: 'known@example.com', password: 'another one' })
  expect(error).toBeNull()
  expect(data).toMatchObject({ session: null, user: { email: 'known@example.com' } })
  await signedIn('known@example.com', PASSWORD)
})

test('without confirmation the new owner is signed in at once, and a second sign-up is told', async () => {
  // A second service on the same database, this time without asking for confirmation. The tests
  // below go on using the database, so closing this service must leave it open.
  const open = await testBackend({ db: backend.db })
  const owner = { email: 'unconfirmed@example.com', password: PASSWORD }
  const first = await open.client().auth.signUp(owner)
  expect(first.data.session?.access_token).toBeTruthy()
  const second = await open.client().auth.signUp(owner)
  expect(second.error).toMatchObject({ code: 'user_already_exists', status: 422 })
  await open.close()
})

test('a recovery link sets a new password and ends the other sessions', async () => {
  const email = 'forgetful@example.com'
  const elsewhere = await signedUp(email)
  const client = backend.client()
  // The link must not carry tokens to a foreign page: an address that is not on this machine gives
  // way to the backend's own, as the check of the address shows.
  await client.auth.resetPasswordForEmail(email, { redirectTo: 'https://example.com/steal' })
  const { address, told } = await openMailedLink(email)
  expect(address).toBe(`${backend.url}/`)
  expect(told.type).toBe('recovery')
  await client.auth.setSession({ access_token: told.access_token, refresh_token: told.refresh_token })

  const same = await client.auth.updateUser({ password: PASSWORD })
  expect(same.error).toMatchObject({
    code: 'same_password',
    message: expect.stringContaining('different from the old'),
  })
  const short = await client.auth.updateUser({ password: 'short' })
  expect(short.error).toMatchObject({ code: 'weak_password', status: 422 })

  // The session that changes the password stays, while the one opened elsewhere ends. The next two
  // checks hold both halves of that rule.
  const changed = await client.auth.updateUser({ password: 'second password', data: { must_change_password: false } })
  expect(changed.data.user?.user_metadata).toEqual({ must_change_password: false })
  expect((await client.auth.getUser()).error).toBeNull()
  expect((await elsewhere.auth.getUser()).error?.name).toBe('AuthSessionMissingError')
  await signedIn(email, 'second password')
})

test('a link is dead after an hour', async () => {
  const email = 'late@example.com'
  await signedUp(email)
  await backend.client().auth.resetPasswordForEmail(email)
  // A link lasts 60 minutes, so 61 put it just past the limit. The update has no condition and
  // ages each token still waiting in the table.
  await backend.db.exec("update auth.one_time_tokens set created_at = now() - interval '61 minutes'")
  expect((await openMailedLink(email)).told.error_code).toBe('otp_expired')
})

// The two booleans say whether the session that signs out and the other one can still be refreshed
// afterwards.
test.each([
  ['others', true, false],
  ['local', false, true],
  ['global', false, false],
] as const)('signing out with scope %s', async (scope, ownLasts, otherLasts) => {
  const email = `${scope}@example.com`
  const own = await signedUp(email)
  const other = await signedIn(email, PASSWORD)
  // The tokens are read before signing out, because the client drops its own session then. Fresh
  // clients try them below, so the result shows what the server still accepts.
  const sessions = await Promise.all([own, other].map(async client => (await client.auth.getSession()).data.session!))
  expect((await own.auth.signOut({ scope })).error).toBeNull()
  const lasting = sessions.map(async ({ refresh_token }) => {
    return !(await backend.client().auth.refreshSession({ refresh_token })).error
  })
  expect(await Promise.all(lasting)).toEqual([ownLasts, otherLasts])
})

test('a refresh token used again much later ends its session, unless its answer was lost', async () => {
  const client = await signedUp('stolen@example.com')
  const { refresh_token } = (await client.auth.getSession()).data.session!
  expect((await client.auth.refreshSession()).error).toBeNull()
  // A second tab may send the same token at the same moment.
  expect((await backend.client().auth.refreshSession({ refresh_token })).error).toBeNull()

  // Ages the use of the old token by a minute, so that its next use no longer passes as a second
  // tab at the same moment.
  await backend.db.exec("update auth.refresh_tokens set used_at = used_at - interval '1 minute'")
  const again = () => backend.client().auth.refreshSession({ refresh_token })
  // Still accepted, because nothing has yet shown that the answer to the first use arrived. The
  // client's refresh on the next line uses the newer token and so proves it; after that the old
  // token counts as used twice.
  expect((await again()).error).toBeNull()
  expect((await client.auth.refreshSession()).error).toBeNull()
  const late = await again()
  expect(late.error).toMatchObject({ code: 'refresh_token_already_used' })
  // The late reuse ended the whole session, so the client's own latest token is gone as well.
  expect((await client.auth.refreshSession()).error).toMatchObject({ code: 'refresh_token_not_found' })
})

test('guessing a password ends in 429, for the right one too', async () => {
  const email = 'guessed@example.com'
  await signedUp(email)
  const codes = []
  // Twelve attempts: the first ten are checked and found wrong, the eleventh and the twelfth are
  // refused before the password is looked at. Attempts 4 to 10 are held back by 200 to 500 ms,
  // about 2.5 seconds together.
  for (const password of [...Array(11).fill('wrong password'), PASSWORD]) {
    codes.push((await backend.client().auth.signInWithPassword({ email, password })).error?.code)
  }
  expect(new Set(codes.slice(0, 10))).toEqual(new Set(['invalid_credentials']))
  expect(codes.slice(10)).toEqual(['over_request_rate_limit', 'over_request_rate_limit'])
})

test('the service key makes, changes, shuts and deletes a staff login; nobody else does', async () => {
  const { admin } = backend.client(backend.serviceKey).auth
  const email = 'staff@example.com'
  const account = { email, password: PASSWORD, email_confirm: true, user_metadata: { must_change_password: true } }
  const created = await admin.createUser(account)
  expect((await admin.createUser(account)).error).toMatchObject({ code: 'email_exists', status: 422 })
  const { id } = created.data.user!

  const staff = await signedIn(email, PASSWORD)
  const token = (await staff.auth.getSession()).data.session!.access_token
  // The staff member's own access token stands in for the service key. It is a valid token, but
  // its role is not that of the service.
  const foreign = await backend.client(token).auth.admin.updateUserById(id, { password: 'taken over' })
  expect(foreign.error).toMatchObject({ code: 'not_admin', status: 403 })

  await admin.updateUserById(id, { password: 'second password' })
  // A password set by the service key ends the account's sessions, as there is no session of its
  // own to spare.
  expect((await staff.auth.refreshSession()).error).toBeTruthy()
  const back = await signedIn(email, 'second password')
  // 876000 hours are 100 years of 365 days. The number has six digits, within the seven that the
  // field allows.
  await admin.updateUserById(id, { ban_duration: '876000h' })
  expect((await back.auth.refreshSession()).error).toMatchObject({ code: 'user_banned' })
  await admin.updateUserById(id, { ban_duration: 'none' })
  await signedIn(email, 'second password')

  expect((await admin.deleteUser(id)).error).toBeNull()
  const gone = await backend.client().auth.signInWithPassword({ email, password: 'second password' })
  expect(gone.error).toMatchObject({ code: 'invalid_credentials' })
})

test('the service key reads accounts, and confirms an address without a mail', async () => {
  const { admin } = backend.client(backend.serviceKey).auth
  const email = 'read@example.com'
  // Made without `email_confirm`, so the right password is not enough until the update below
  // confirms the address.
  const { id } = (await admin.createUser({ email, password: PASSWORD, app_metadata: { staff: 'x' } })).data.user!
  const signIn = async () => (await backend.client().auth.signInWithPassword({ email, password: PASSWORD })).error?.code
  expect(await signIn()).toBe('email_not_confirmed')
  await admin.updateUserById(id, { email_confirm: true })
  expect(await signIn()).toBeUndefined()

  const found = await admin.getUserById(id)
  // The provider written at creation must survive next to the metadata given by the caller.
  expect(found.data.user).toMatchObject({ id, email, app_metadata: { provider: 'email', staff: 'x' } })
  expect((await admin.getUserById(crypto.randomUUID())).error).toMatchObject({ code: 'user_not_found', status: 404 })

  const pages = []
  // The client takes the next page from the link header, which names none on the last page; that
  // ends the loop.
  for (let page: number | null = 1; page; ) {
    const { data } = await admin.listUsers({ page, perPage: 2 })
    pages.push(data.users.map(user => user.id))
    page = 'nextPage' in data ? data.nextPage : null
  }
  // Accounts of earlier tests are in the list too, so it is compared with the table instead of a
  // fixed number. Those accounts also fill the first page. Both sides are sorted because the
  // listing has an order of its own.
  const { rows } = await backend.db.query<{ id: string }>('select id from auth.users')
  expect(pages[0]).toHaveLength(2)
  expect(pages.flat().sort()).toEqual(rows.map(row => row.id).sort())
  expect((await backend.client().auth.admin.listUsers()).error).toMatchObject({ code: 'not_admin', status: 403 })
})

// The cases fail at different depths: wrong types at the field checks, null characters only in the
// database, a missing session at `PUT user`. The last path is shortened to `user` before it is
// sent, and no route takes a POST there.
test.each([
  ['POST', 'signup', '{"email": {"a": 1}, "password": "12345678"}'],
  ['POST', 'signup', '{"email": "a@b.sa", "password": "12345678", "data": "text"}'],
  ['POST', 'signup', '{"email": "a@b.sa", "password": "12345678", "data": {"company_name": "\\u0000"}}'],
  ['POST', 'recover', '{"email": "a\\u0000@b.sa"}'],
  ['POST', 'token?grant_type=password', 'no json'],
  ['POST', 'token?grant_type=refresh_token', '{"refresh_token": ["x"]}'],
  ['PUT', 'user', '{}'],
  ['POST', 'admin/users/../user', '{}'],
])('odd input is refused: %s %s %s', async (method, path, body) => {
  const response = await fetch(`${backend.url}/auth/v1/${path}`, { method, body })
  expect(response.status).toBeGreaterThanOrEqual(400)
  // A status of 500 or more would mean that an error got past the refusals.
  expect(response.status).toBeLessThan(500)
})
