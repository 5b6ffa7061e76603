import type { SupabaseClient } from '@supabase/supabase-js'
import type { BrowserContext, Page, Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'

const GATE = { latitude: 24.7136, longitude: 46.6753, accuracy: 10 }
/** Some 2 km away. */
const HOME = { ...GATE, latitude: 24.7316 }

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app.close())

interface Activated {
  phone: Page
  context: BrowserContext
  day: Day
  /** Of the company's owner. */
  client: SupabaseClient
}

/** A company with one zone, and a new phone on which an employee has typed the code from the office. */
async function activate(name: string, at: typeof GATE): Promise<Activated> {
  const { client } = await app.user(name)
  const { data: employee } = await client
    .from('employees')
    .insert({ name: 'Huda', employee_code: 'E-7', phone: '0501234567' })
    .select('id')
    .single()
    .throwOnError()
  await client.from('work_sites').insert({ name: 'Gate', lat: GATE.latitude, lng: GATE.longitude }).throwOnError()
  const { data: issued } = await client.rpc('device_hr_generate_code', { p_employee_id: employee.id }).throwOnError()

  const phone = await app.open({ lang: 'ar', width: 390 })
  const context = phone.context()
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation(at)
  await phone.goto(`${app.backend.url}/m/`)
  await phone.getByTestId('activation-employee').fill(' E-7 ')
  await phone.getByTestId('activation-code').fill('0000 0000')
  await phone.getByTestId('activation-submit').click()
  await phone.getByText('الرقم الوظيفي أو الكود غير صحيح').waitFor()
  // A service that is down says nothing of the code.
  await phone.route('**/rpc/device_redeem_code', route => route.fulfill({ status: 502, body: '<html>' }), { times: 1 })
  await phone.getByTestId('activation-code').fill(issued.code)
  await phone.getByTestId('activation-submit').click()
  await phone.getByText('حدث خطأ. حاول لاحقاً.').waitFor()
  // The first answer is lost on its way.
  const lose = async (route: Route) => {
    await route.fetch()
    await route.abort()
  }
  await phone.route('**/rpc/device_redeem_code', lose, { times: 1 })
  await phone.getByTestId('activation-submit').click()
  await phone.getByText('تعذّر الاتصال بالخادم').waitFor()
  await phone.getByTestId('activation-submit').click()
  await phone.getByTestId('check-note').waitFor()

  const day = async () =>
    (await client.from('attendance').select('check_in, check_out, source, site_name').throwOnError()).data
  return { phone, context, day, client }
}
type Day = () => Promise<{ check_in: string | null; check_out: string | null }[]>

test('an employee checks in and out at the gate, and sees his day without a network', async () => {
  const { phone, context, day } = await activate('gate', GATE)
  const button = phone.getByTestId('check-button')
  await phone.getByText('أنت داخل نطاق العمل').waitFor()
  // It is stored, and its answer is lost. The day tells that it was, and a second press is no check-out.
  await phone.route('**/mobile-api', async route => {
    if (!route.request().postData()?.includes('check')) return route.fallback()
    await route.fetch()
    await route.abort()
    await phone.unroute('**/mobile-api')
  })
  await button.click()
  await phone.getByText('تم تسجيل حضورك').waitFor()
  expect(await phone.getByTestId('status-message').count()).toBe(0)
  expect(await button.isDisabled()).toBe(true)
  expect(await day()).toMatchObject([{ check_out: null, source: 'mobile', site_name: 'Gate' }])

  const isKept = () => phone.evaluate(async () => Boolean(await caches.match('/m')))
  await expect.poll(isKept, { timeout: 30_000 }).toBe(true)
  await context.setOffline(true)
  await phone.goto(`${app.backend.url}/m/?voice=1`)
  await phone.getByTestId('offline').waitFor()
  await phone.getByTestId('voice-record').waitFor()
  await phone.getByTestId('tab-home').click()
  expect(await button.getAttribute('data-phase')).toBe('working')

  await context.setOffline(false)
  await phone.getByTestId('offline').waitFor({ state: 'detached' })
  // Nobody ends his day with one press.
  await button.click()
  await phone.getByTestId('end-early-no').click()
  expect((await day())[0].check_out).toBeNull()
  await button.click()
  await phone.getByTestId('end-early-sure').click()
  await phone.getByText('تم تسجيل انصرافك').waitFor()
  expect((await day())[0].check_out).toBeTruthy()
})

test('whoever walks out of the gate is checked out, also when the connection drops', async () => {
  const { phone, context, day, client } = await activate('walk', GATE)
  await phone.clock.install()
  await phone.reload()
  await phone.getByText('أنت داخل نطاق العمل').waitFor()
  await phone.getByTestId('check-button').click()
  await phone.locator('[data-phase=working]').waitFor()

  await context.setGeolocation(HOME)
  await phone.getByText('غادرت نطاق العمل').waitFor()
  // He may come back, or never have left.
  await phone.getByTestId('check-button').click()
  await phone.getByTestId('end-early-no').click()
  await context.setOffline(true)
  await phone.clock.fastForward('05:05')
  const isWaiting = () => phone.evaluate(() => Boolean(localStorage.getItem('navo-left')))
  await expect.poll(isWaiting).toBe(true)
  expect((await day())[0].check_out).toBeNull()

  // The phone's clock is right again; the server would refuse another one.
  await phone.clock.setSystemTime(new Date())
  await context.setOffline(false)
  await phone.locator('[data-phase=done]').waitFor()
  expect(await isWaiting()).toBe(false)
  expect((await day())[0].check_out).toBeTruthy()
  const left = client.from('device_audit_log').select('details').eq('event', 'm_check_out')
  expect((await left.throwOnError()).data).toEqual([{ details: { auto: 'left' } }])
})

test('nobody checks in from his bed', async () => {
  const { phone, day } = await activate('bed', HOME)
  await phone.getByText('أنت خارج نطاق Gate').waitFor()
  await phone.getByTestId('check-button').click()
  await phone.getByText(/أنت خارج نطاق موقع العمل.*المسموح 150 م/).waitFor()
  expect(await day()).toEqual([])
})
