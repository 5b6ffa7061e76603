import type { BrowserContext, Page } from 'playwright-core'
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

/** A company with one zone, and a new phone on which an employee has typed the code from the office. */
async function activate(name: string, at: typeof GATE): Promise<{ phone: Page; context: BrowserContext; day: Day }> {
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
  await phone.getByTestId('activation-code').fill(issued.code)
  await phone.getByTestId('activation-submit').click()
  await phone.getByTestId('check-note').waitFor()

  const day = async () =>
    (await client.from('attendance').select('check_in, check_out, source, site_name').throwOnError()).data
  return { phone, context, day }
}
type Day = () => Promise<{ check_in: string | null; check_out: string | null }[]>

test('an employee checks in and out at the gate, and sees his day without a network', async () => {
  const { phone, context, day } = await activate('gate', GATE)
  const button = phone.getByTestId('check-button')
  await phone.getByText('أنت داخل نطاق العمل').waitFor()
  await button.click()
  await phone.getByText('تم تسجيل حضورك').waitFor()
  expect(await day()).toMatchObject([{ check_out: null, source: 'mobile', site_name: 'Gate' }])

  const isKept = () => phone.evaluate(async () => Boolean(await caches.match('/m')))
  await expect.poll(isKept, { timeout: 30_000 }).toBe(true)
  await context.setOffline(true)
  await phone.goto(`${app.backend.url}/m/?voice=1`)
  await phone.getByTestId('offline').waitFor()
  expect(await button.getAttribute('data-phase')).toBe('working')

  await context.setOffline(false)
  await phone.getByTestId('offline').waitFor({ state: 'detached' })
  await button.click()
  await phone.getByText('تم تسجيل انصرافك').waitFor()
  expect((await day())[0].check_out).toBeTruthy()
})

test('nobody checks in from his bed', async () => {
  const { phone, day } = await activate('bed', HOME)
  await phone.getByText('أنت خارج نطاق Gate').waitFor()
  await phone.getByTestId('check-button').click()
  await phone.getByText(/أنت خارج نطاق موقع العمل.*المسموح 150 م/).waitFor()
  expect(await day()).toEqual([])
})
