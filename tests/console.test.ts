import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'
import { ownSeller, signConsole } from './console'

let app: App
beforeAll(async () => {
  app = await startApp()
  await app.user('operator')
  await app.user('second')
  await ownSeller(app)
  await app.backend.db.exec(
    "insert into app.platform_owner_config (primary_email, recovery_email) values ('operator@company.test', 'second@company.test')",
  )
})
afterAll(() => app?.close())

async function openConsole(email: string) {
  const page = await app.open()
  await page.clock.install()
  await page.goto(`${app.backend.url}/owner.html`)
  await signConsole(page, email)
  return page
}

test('the operator takes his seat, gives his second account one, and lets a company owner in again', async () => {
  const { email, client } = await app.user('huda')
  await client.from('settings').insert({ company_name: 'Najd Trading' }).throwOnError()

  const page = await openConsole('operator@company.test')
  await page.getByTestId('claim-submit').click()
  await page.getByTestId('recovery-open').click()
  await page.getByTestId('recovery-submit').click()
  await page.getByTestId('recovery').waitFor({ state: 'detached' })

  await page.getByTestId('nav-zatca').click()
  await page.getByTestId('zatca-search').fill('najd')
  await expect.poll(() => page.getByTestId(/^zrow/).count()).toBe(1)
  await page.getByTestId(/^zopen/).click()
  await page.getByTestId('tab-access').click()
  await page.getByTestId('reveal20').uncheck()
  await page.getByTestId('reset-start').click()
  await page.getByTestId('reset-go').click()
  const password = await page.getByTestId('temp-pw').innerText()
  const kept = await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }, location.href]))
  expect(kept).not.toContain(password)

  const phone = await app.open()
  await app.signIn(phone, email, password)
  await phone.getByTestId('reset-pw').fill('a new password')
  await phone.getByTestId('reset-pw2').fill('a new password')
  await phone.getByTestId('reset-submit').click()
  await phone.getByTestId('sidebar').waitFor({ state: 'attached' })

  // What is open ends with the seat, and with the session.
  await app.backend.db.exec("delete from platform_owners where role = 'primary'")
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByTestId('not-owner-signout').click()
  await page.getByTestId('login-email').waitFor()
  // The second account is there for that day.
  await signConsole(page, 'second@company.test')
  await page.getByTestId('nav-zatca').click()
  await page.getByTestId(/^zrow/).first().waitFor()
  expect(await page.getByTestId('tenant-drawer').count()).toBe(0)
})

test('what he says of himself and his VAT is stored, and nothing else of his settings changes', async () => {
  const { db } = app.backend
  await db.exec("update platform_settings set support_phone = '+966112345678'")
  const page = await openConsole('second@company.test')
  await page.getByTestId('nav-requests').click()
  await page.getByTestId('publisher-name_en').fill(' Navo Holding ')
  await page.getByTestId('publisher-save').click()
  await page.getByTestId('vat-rate').fill('101')
  await page.getByTestId('vat-rate-save').click()
  await page.getByTestId('vat-rate-error').waitFor()
  await page.getByTestId('vat-rate').fill('5')
  await page.getByTestId('vat-rate-save').click()
  const stored = async () =>
    (
      await db.query(
        `select support_phone, vat_percent::int, publisher_info ->> 'name_en' as name from platform_settings`,
      )
    ).rows
  await expect.poll(stored).toEqual([{ support_phone: '+966112345678', vat_percent: 5, name: 'Navo Holding' }])
})

test('a list that stays open shows what companies are called by now, and moves none of them', async () => {
  const { client } = await app.user('omar')
  await client.from('settings').insert({ company_name: 'Tabuk' }).throwOnError()
  const page = await openConsole('second@company.test')
  await page.getByTestId('nav-zatca').click()
  const first = page.getByTestId(/^zrow/).first()
  await expect.poll(() => first.innerText()).toContain('Tabuk')

  await app.user('newcomer')
  const { data } = await client.from('settings').select('id').single().throwOnError()
  await client.from('settings').update({ company_name: 'Tabuk Farms' }).eq('id', data.id).throwOnError()
  await page.clock.fastForward(60_000)
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await expect.poll(() => first.innerText()).toContain('Tabuk Farms')
})

test('nobody sees the console before the server knows him, and a forged answer opens it without a company in it', async () => {
  const { email } = await app.user('ali')
  const page = await openConsole(email)
  await page.getByTestId('not-owner').waitFor()
  expect(await page.getByTestId('claim-panel').count()).toBe(0)

  let answer = () => {}
  const asked = new Promise<void>(resolve => {
    page.route('**/rpc/is_platform_owner', async route => {
      resolve()
      await new Promise<void>(go => {
        answer = go
      })
      await route.fulfill({ json: true })
    })
  })
  await page.reload()
  await asked
  expect(await page.getByTestId('checking').count()).toBe(1)
  expect(await page.getByTestId(/^(owner-content|not-owner)$/).count()).toBe(0)

  answer()
  await page.getByTestId('nav-zatca').click()
  await page.getByTestId('zatca-retry').waitFor()
  expect(await page.getByTestId(/^zrow/).count()).toBe(0)
})

test('an operator whose network fails is asked to try again, not told that he is none', async () => {
  const page = await app.open()
  await page.clock.install()
  await page.route('**/rpc/is_platform_owner', route => route.abort())
  await page.goto(`${app.backend.url}/owner.html`)
  const failed = page.waitForEvent('requestfailed')
  await signConsole(page, 'second@company.test')
  await failed
  await page.clock.fastForward(7000)
  await page.getByTestId('checking-retry').waitFor()
  await page.unroute('**/rpc/is_platform_owner')
  await page.getByTestId('checking-retry').click()
  await page.getByTestId('owner-content').waitFor()
})
