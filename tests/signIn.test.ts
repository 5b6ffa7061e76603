import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { builtPages } from '../backend/buildPages'
import { latestMail } from '../backend/mails'
import { type TestBackend, testBackend } from '../backend/testing'
import { translate } from '../src/foundation/text/dictionary'
import type { Lang } from '../src/foundation/text/language'
import { launchChromium } from './chromium'

let backend: TestBackend
let browser: Browser
beforeAll(async () => {
  backend = await testBackend({ confirmEmail: true, pagesDir: await builtPages(), log: () => {} })
  browser = await launchChromium()
})
afterAll(async () => {
  await browser?.close()
  await backend?.close()
})

const PASSWORD = 'first password'

/** The app on a device of its own, in a language. */
async function openApp(lang: Lang): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, reducedMotion: 'reduce' })
  await context.addInitScript(chosen => localStorage.setItem('erp_lang', chosen), lang)
  const page = await context.newPage()
  await page.goto(backend.url)
  return page
}

async function signIn(page: Page, email: string, password = PASSWORD) {
  await page.getByTestId('signin-email').fill(email)
  await page.getByTestId('signin-password').fill(password)
  await page.getByTestId('signin-submit').click()
}

async function openMailedLink(page: Page, email: string): Promise<string> {
  const mail = await latestMail(backend.dataDir, email)
  await page.goto(mail!.link)
  return mail!.link
}

const workspace = (page: Page) => page.getByTestId('sidebar')

/** Waits until a part of the page says the text of a key. */
const says = (page: Page, testId: string, lang: Lang, key: string) =>
  page.getByTestId(testId).getByText(translate(lang, key), { exact: true }).waitFor()

/** A company that has already been confirmed, and the client of its owner. */
async function company(name: string) {
  const email = `${name}@company.test`
  await backend.client(backend.serviceKey).auth.admin.createUser({ email, password: PASSWORD, email_confirm: true })
  const owner = backend.client()
  const { data } = await owner.auth.signInWithPassword({ email, password: PASSWORD })
  return { email, owner, id: data.user!.id }
}

const languages: Lang[] = ['ar', 'en']

test.each(languages)('a new owner signs up, confirms, forgets the password and sets a new one (%s)', async lang => {
  const page = await openApp(lang)
  const email = `owner.${lang}@bakery.test`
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
  expect(page.url()).toBe(`${backend.url}/`)

  await page.getByTestId('signin-email').fill(email)
  await page.getByTestId('forgot-link').click()
  await page.getByTestId('forgot-send').click()
  await page.getByTestId('forgot-sent').waitFor()
  await openMailedLink(page, email)
  await page.getByTestId('reset-pw').fill('second password')
  await page.getByTestId('reset-pw2').fill('second password')
  await page.getByTestId('reset-submit').click()
  await workspace(page).waitFor()

  const elsewhere = await openApp(lang)
  await signIn(elsewhere, email)
  await elsewhere.getByTestId('signin-error').waitFor()
  await signIn(elsewhere, email, 'second password')
  await workspace(elsewhere).waitFor()
})

test.each(languages)('a shared till asks who is standing there (%s)', async lang => {
  const { email, owner } = await company(`till.${lang}`)
  const { error } = await owner.from('employees').insert([
    { name: 'سارة', job_title: 'Cashier', login_pin: '4821', permissions: { ver: 2, views: ['pos'] } },
    { name: 'عمر', active: false, login_pin: '1111' },
  ])
  expect(error).toBeNull()

  const page = await openApp(lang)
  await signIn(page, email)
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
  const employer = await company(`employer.${lang}`)
  const staff = await company(`staff.${lang}`)
  const service = backend.client(backend.serviceKey)
  const login = { user_id: staff.id, company_id: employer.id, permissions: { ver: 2, views: ['crm'] } }
  expect((await service.from('staff_logins').insert(login)).error).toBeNull()
  await employer.owner.from('customers').insert({ name: 'عميل' })

  const page = await openApp(lang)
  await signIn(page, staff.email)
  await page.getByTestId('sidebar-section-navgrp_crm').waitFor()
  expect(await page.getByTestId('sidebar-section-navgrp_hr').count()).toBe(0)
  expect((await staff.owner.from('customers').select('name')).data).toEqual([{ name: 'عميل' }])

  await service.from('staff_logins').update({ active: false }).eq('user_id', staff.id)
  await page.reload()
  await page.getByText(translate(lang, 'login_disabled_title')).waitFor()
  expect(await page.getByRole('textbox').count()).toBe(0)
  expect((await staff.owner.from('customers').select('name')).data).toEqual([])
  expect((await staff.owner.from('customers').insert({ name: 'own' })).error).not.toBeNull()
  await page.getByTestId('disabled-logout').click()
  await page.getByTestId('signin-email').waitFor()
})

test.each([
  ['the employees', /rest\/v1\/(employees|rpc\/staff_gate_roster)/, 'gate_roster_failed'],
  ['what kind of login it is', /rest\/v1\/staff_logins/, 'checking_session'],
])('nobody gets in while %s cannot be read', async (_, reads, key) => {
  const { email, owner } = await company(key)
  await owner.from('employees').insert({ name: 'سارة', login_pin: '4821' })
  const page = await openApp('en')
  await page.route(reads, route => route.abort())
  await signIn(page, email)
  await page.getByText(translate('en', key)).waitFor()
  expect(await workspace(page).count()).toBe(0)

  await page.unroute(reads)
  const retry = page.getByTestId('gate-retry')
  if (await retry.isVisible()) await retry.click()
  await page.getByTestId('gate-employee').waitFor()
})

test('whoever holds a temporary password chooses a new one first', async () => {
  const { email, id } = await company('temporary')
  const { admin } = backend.client(backend.serviceKey).auth
  await admin.updateUserById(id, { user_metadata: { must_change_password: true } })
  const page = await openApp('en')
  await signIn(page, email)
  await page.getByText(translate('en', 'force_change_note')).waitFor()
  const save = async (first: string, second: string) => {
    await page.getByTestId('reset-pw').fill(first)
    await page.getByTestId('reset-pw2').fill(second)
    await page.getByTestId('reset-submit').click()
  }
  await save('my own password', 'my own passwort')
  await says(page, 'reset-error', 'en', 'reset_mismatch')
  await save(PASSWORD, PASSWORD)
  await says(page, 'reset-error', 'en', 'reset_same')
  await save('my own password', 'my own password')
  await workspace(page).waitFor()
  await page.reload()
  await workspace(page).waitFor()
})
