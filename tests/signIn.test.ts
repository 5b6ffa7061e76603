import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { latestMail } from '../backend/testing'
import { signToken } from '../backend/tokens'
import { newGradientDesign, newTextElement } from '../src/foundation/ads/starters'
import { type TextKey, translate } from '../src/foundation/text/dictionary'
import type { Lang } from '../src/foundation/text/language'
import { LEGAL_TITLES } from '../src/shell/legal/legalTitles'
import { type App, PASSWORD, startApp, tryAgain } from './app'

let app: App
beforeAll(async () => {
  app = await startApp({ confirmEmail: true })
})
afterAll(() => app?.close())

const languages: Lang[] = ['ar', 'en']

const workspace = (page: Page) => page.getByTestId('sidebar')

/** Waits until a part of the page says the text of a key. */
const says = (page: Page, testId: string, lang: Lang, key: TextKey) =>
  page.getByTestId(testId).getByText(translate(lang, key), { exact: true }).waitFor()

async function openMailedLink(page: Page, email: string): Promise<string> {
  const mail = await latestMail(app.backend.dataDir, email)
  await page.goto(mail!.link)
  return mail!.link
}

async function setPassword(page: Page, first: string, second = first) {
  await page.getByTestId('reset-pw').fill(first)
  await page.getByTestId('reset-pw2').fill(second)
  await page.getByTestId('reset-submit').click()
}

test.each(languages)('a new owner signs up, confirms, forgets the password and sets a new one (%s)', async lang => {
  const page = await app.open({ lang })
  const email = `owner.${lang}@bakery.test`
  // Its tabs share the form's width.
  const widthOf = (testId: string) => page.getByTestId(testId).evaluate(({ clientWidth }) => clientWidth)
  await expect.poll(() => widthOf('tab-signup')).toBeGreaterThan((await widthOf('signin-submit')) / 3)
  await page.getByTestId('tab-signup').click()
  for (const [field, value] of Object.entries({
    'reg-fullname': 'سارة العتيبي',
    'reg-company': 'مخبز الحي',
    'reg-field': 'مخابز',
    'reg-email': email,
    'reg-phone': '512345678',
    'reg-password': PASSWORD,
  })) {
    await page.getByTestId(field).fill(value)
  }
  await page.getByTestId('reg-terms').check()
  await page.getByTestId('reg-submit').click()
  await page.getByTestId('reg-back-signin').click()
  await page.getByTestId('signin-password').fill(PASSWORD)
  await page.getByTestId('signin-submit').click()
  await says(page, 'signin-error', lang, 'email_not_confirmed')

  const confirmation = await openMailedLink(page, email)
  await workspace(page).waitFor()
  await page.getByTestId('logout-btn').click()
  await page.goto(confirmation)
  await says(page, 'signin-error', lang, 'recovery_link_expired')
  expect(page.url()).toBe(`${app.backend.url}/`)

  await page.getByTestId('signin-email').fill(email)
  await page.getByTestId('forgot-link').click()
  await page.getByTestId('forgot-send').click()
  await page.getByTestId('forgot-sent').waitFor()
  // The link opens a tab of its own, and a phone loads that anew while its owner looks for a pen.
  const linked = await page.context().newPage()
  await openMailedLink(linked, email)
  await linked.getByTestId('reset-pw').waitFor()
  await linked.reload()
  await workspace(page).waitFor()
  await setPassword(linked, 'second password')
  await workspace(linked).waitFor()
  await linked.reload()
  await workspace(linked).waitFor()
  expect(await workspace(page).isVisible()).toBe(true)

  const elsewhere = await app.open({ lang })
  await app.signIn(elsewhere, email)
  await elsewhere.getByTestId('signin-error').waitFor()
  await app.signIn(elsewhere, email, 'second password')
  await workspace(elsewhere).waitFor()
})

test.each(languages)('a shared till asks who is standing there (%s)', async lang => {
  const { email, client } = await app.user(`till.${lang}`)
  const { error } = await client.from('employees').insert([
    { name: 'سارة', job_title: 'Cashier', login_pin: '4821', permissions: { ver: 2, views: ['pos'] } },
    { name: 'عمر', active: false, login_pin: '1111' },
  ])
  expect(error).toBeNull()

  const page = await app.open({ lang })
  await app.signIn(page, email)
  const names = page.getByTestId('gate-employee')
  await names.waitFor()
  expect(await names.locator('option').allTextContents()).toEqual([translate(lang, 'choose_employee'), 'سارة'])
  await page.getByTestId('gate-submit').click()
  await says(page, 'gate-error', lang, 'select_employee_first')
  await names.selectOption('سارة')
  await page.getByTestId('gate-pin').pressSequentially('a٤٨-20')
  await page.getByTestId('gate-submit').click()
  await says(page, 'gate-error', lang, 'wrong_pin')
  await page.getByTestId('gate-pin').fill('4821')
  await page.getByTestId('gate-submit').click()
  await page.getByTestId('sidebar-section-navgrp_pos').waitFor()
  expect(await page.getByTestId('sidebar-section-navgrp_hr').count()).toBe(0)

  await page.reload()
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill('wrong password')
  await page.getByTestId('gate-admin-submit').click()
  await says(page, 'gate-error', lang, 'wrong_account_password')
  await page.getByTestId('gate-admin-password').fill(PASSWORD)
  await page.getByTestId('gate-admin-submit').click()
  await page.getByTestId('sidebar-section-navgrp_hr').waitFor()
})

test.each(languages)('a login of their own shows employees what was granted, until it is disabled (%s)', async lang => {
  const employer = await app.user(`employer.${lang}`)
  const staff = await app.user(`staff.${lang}`)
  const service = app.backend.client(app.backend.serviceKey)
  const login = { user_id: staff.id, company_id: employer.id, permissions: { ver: 2, views: ['crm'] } }
  expect((await service.from('staff_logins').insert(login)).error).toBeNull()
  await employer.client.from('customers').insert({ name: 'عميل' })

  const page = await app.open({ lang })
  await app.signIn(page, staff.email)
  await page.getByTestId('sidebar-section-navgrp_crm').waitFor()
  expect(await page.getByTestId('sidebar-section-navgrp_hr').count()).toBe(0)
  expect((await staff.client.from('customers').select('name')).data).toEqual([{ name: 'عميل' }])

  await service.from('staff_logins').update({ active: false }).eq('user_id', staff.id)
  await page.reload()
  await page.getByText(translate(lang, 'login_disabled_title')).waitFor()
  expect(await page.getByRole('textbox').count()).toBe(0)
  expect((await staff.client.from('customers').select('name')).data).toEqual([])
  expect((await staff.client.from('customers').insert({ name: 'own' })).error).not.toBeNull()
  await page.getByTestId('disabled-logout').click()
  await page.getByTestId('signin-email').waitFor()
})

const UNREAD = [
  ['the employees', /rest\/v1\/(employees|rpc\/staff_gate_roster)/, 'gate_roster_failed'],
  ['what kind of login it is', /rest\/v1\/staff_logins/, 'checking_session'],
] as const

test.each(UNREAD.flatMap(([what, reads, key]) => languages.map(lang => [what, lang, reads, key] as const)))(
  'nobody gets in while %s cannot be read (%s)',
  async (_, lang, reads, key) => {
    const { email, client } = await app.user(`${key}.${lang}`)
    await client.from('employees').insert({ name: 'سارة', login_pin: '4821' })
    const page = await app.open({ lang })
    await page.route(reads, route => route.fulfill({ status: 500 }))
    await app.signIn(page, email)
    await page.getByText(translate(lang, key)).waitFor()
    expect(await workspace(page).count()).toBe(0)

    const retry = page.getByTestId(/^(gate|checking)-retry$/)
    await retry.waitFor()
    await page.unroute(reads)
    await tryAgain(retry)
    await page.getByTestId('gate-employee').waitFor()
  },
)

test.each([
  ['ar', 'support', 'force_change_note'],
  ['en', null, 'own_password_note'],
] as const)('whoever holds a temporary password chooses a new one first (%s)', async (lang, password_from, note) => {
  const { email, id } = await app.user(`temporary.${lang}`)
  const { admin } = app.backend.client(app.backend.serviceKey).auth
  await admin.updateUserById(id, { user_metadata: { must_change_password: true, password_from } })
  const page = await app.open({ lang })
  await app.signIn(page, email)
  await page.getByText(translate(lang, note)).waitFor()
  await setPassword(page, 'my own password', 'my own passwort')
  await says(page, 'reset-error', lang, 'reset_mismatch')
  await setPassword(page, PASSWORD)
  await says(page, 'reset-error', lang, 'reset_same')
  await setPassword(page, 'my own password')
  await workspace(page).waitFor()
  await page.reload()
  await workspace(page).waitFor()
})

test.each(languages)("a visitor sees the operator's ads turn, and reads what to agree to (%s)", async lang => {
  const design = (ar: string, en: string) => newGradientDesign({ dur: 5, els: [newTextElement({ ar, en })] })
  const ads = [
    { id: 'launch', design: design('عرض الإطلاق', 'Launch offer'), link_kind: 'offers' },
    { id: 'eid', design: { ...design('خصم العيد', 'Eid offer'), layout: 'background' }, link_kind: 'none' },
  ]
  const { error } = await app.backend
    .client(app.backend.serviceKey)
    .from('ads')
    .upsert(ads.map((ad, sort) => ({ ...ad, sort, placement: 'login', title: ad.id })))
  expect(error).toBeNull()

  const page = await app.open({ lang })
  const offer = page.getByRole('button', { name: { ar: 'عرض الإطلاق', en: 'Launch offer' }[lang] })
  await offer.waitFor()
  await page.clock.install()
  await page.getByTestId('ad-pause').click()
  await page.clock.runFor(5000)
  await page.getByTestId('ad-background').getByText({ ar: 'خصم العيد', en: 'Eid offer' }[lang]).waitFor()
  await page.clock.runFor(5000)
  await offer.click()

  const opened = page.waitForEvent('popup')
  await page.getByRole('link', { name: translate(lang, 'legal_terms') }).click()
  const legal = await opened
  const title = legal.getByTestId('legal-title')
  await title.getByText(LEGAL_TITLES.terms[lang]).waitFor()
  await legal.evaluate(() => window.scrollTo(0, 900))
  await legal.getByTestId('legal-tab-about').click()
  await title.getByText(LEGAL_TITLES.about[lang]).waitFor()
  expect(await legal.evaluate(() => window.scrollY)).toBe(0)
})

test('the operator chooses his password by mail, at first and whenever he forgets it, and then comes to his console', async () => {
  const { db, url, client } = app.backend
  const email = 'boss@operator.test'
  await db.query('insert into app.platform_owner_config (primary_email) values ($1)', [email])
  // Perhaps it wasn't he who signed up.
  await client().auth.signUp({ email, password: PASSWORD })
  const page = await app.open()
  await openMailedLink(page, email)
  await setPassword(page, 'his own password')
  await workspace(page).waitFor()
  await page.goto(`${url}/owner.html`)
  await page.getByTestId('claim-submit').click()
  await page.getByTestId('signout').click()
  await page.getByTestId('login-email').waitFor()

  await page.goto(url)
  await page.getByTestId('signin-email').fill(email)
  await page.getByTestId('forgot-link').click()
  await page.getByTestId('forgot-send').click()
  await page.getByTestId('forgot-sent').waitFor()
  await openMailedLink(page, email)
  await setPassword(page, 'another password')
  await page.waitForURL('**/owner.html')
  await page.getByTestId('owner-content').waitFor()
})

test.each([
  ['is renewed while the service knows it', {}, 'sidebar'],
  ['ends on this device when the service began anew', { refresh_token: 'forgotten' }, 'signin-email'],
])('a session that is refused %s', async (_, changes, shown) => {
  const { email } = await app.user('refused')
  const page = await app.openAs(email)
  await page.evaluate(
    changed => {
      for (const [key, session] of Object.entries(localStorage)) {
        if (/^sb-.+-auth-token$/.test(key)) localStorage[key] = JSON.stringify({ ...JSON.parse(session), ...changed })
      }
    },
    { access_token: signToken('the secret of before', { role: 'authenticated' }), ...changes },
  )
  await page.reload()
  await page.getByTestId(shown).waitFor()
})

/** Opens a page an hour later, when its session has to be renewed. */
async function openLater(page: Page) {
  await page.evaluate(() => {
    for (const [key, session] of Object.entries(localStorage)) {
      if (/^sb-.+-auth-token$/.test(key)) localStorage[key] = JSON.stringify({ ...JSON.parse(session), expires_at: 1 })
    }
  })
  await page.reload()
  await workspace(page).or(page.getByTestId('signin-email')).waitFor()
}

test('signing out on one device leaves the others signed in', async () => {
  const { email } = await app.user('shared')
  const [till, office] = [await app.openAs(email), await app.openAs(email)]
  await till.getByTestId('logout-btn').click()
  await till.getByTestId('signin-email').waitFor()
  expect(await till.getByTestId('signin-notice').count()).toBe(0)
  await openLater(office)
  expect(await workspace(office).isVisible()).toBe(true)
})

test.each(languages)('a device that a new password signed out says why, until somebody signs in (%s)', async lang => {
  const { email, client } = await app.user(`renewed.${lang}`)
  const office = await app.openAs(email, { lang })
  await client.auth.updateUser({ password: 'second password' })
  await client.auth.signOut({ scope: 'others' })
  await openLater(office)
  await says(office, 'signin-notice', lang, 'signed_out_elsewhere')
  await app.signIn(office, email, 'second password')
  await workspace(office).waitFor()
  await office.getByTestId('logout-btn').click()
  await office.getByTestId('signin-email').waitFor()
  expect(await office.getByTestId('signin-notice').count()).toBe(0)
})
