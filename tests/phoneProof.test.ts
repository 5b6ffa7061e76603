import { generateKeyPairSync, sign } from 'node:crypto'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'

const GATE = { latitude: 24.7, longitude: 46.7, accuracy: 10 }

let app: App
let office: Awaited<ReturnType<App['user']>>['client']
beforeAll(async () => {
  app = await startApp()
  office = (await app.user('office')).client
  await office.from('work_sites').insert({ name: 'Gate', lat: GATE.latitude, lng: GATE.longitude }).throwOnError()
})
afterAll(() => app.close())

/** An employee who has to prove each check, and the code for his phone. */
async function hire(employee_code: string) {
  const { data } = await office
    .from('employees')
    .insert({ name: 'Huda', employee_code })
    .select('id')
    .single()
    .throwOnError()
  await office
    .from('work_policies')
    .insert({ scope: 'employee', scope_key: data.id, bio_required: true })
    .throwOnError()
  const { code } = (await office.rpc('device_hr_generate_code', { p_employee_id: data.id }).throwOnError()).data
  return { id: data.id, employee_code, code }
}

/** A phone before it opens the page. */
async function phone(): Promise<Page> {
  const page = await app.open({ lang: 'ar', width: 390 })
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation(GATE)
  return page
}

/** Authenticators know hosts by their names only. */
const openPage = (page: Page) => page.goto(`${app.backend.url.replace('127.0.0.1', 'localhost')}/m/`)

async function activate(page: Page, { employee_code, code }: { employee_code: string; code: string }) {
  await page.getByTestId('activation-employee').fill(employee_code)
  await page.getByTestId('activation-code').fill(code)
  await page.getByTestId('activation-submit').click()
  await page.getByTestId('check-button').waitFor()
}

const proofs = async (employee: string) =>
  (await office.from('attendance').select('auth_in, auth_out').eq('employee_id', employee).throwOnError()).data

test("a browser's owner proves by the phone's own authenticator that he was there", async () => {
  const employee = await hire('E-1')
  const page = await phone()
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('WebAuthn.enable')
  const options = { protocol: 'ctap2', transport: 'internal', hasUserVerification: true, isUserVerified: true } as const
  const { authenticatorId } = await devTools.send('WebAuthn.addVirtualAuthenticator', { options })
  await openPage(page)
  await activate(page, employee)
  const { credentials } = await devTools.send('WebAuthn.getCredentials', { authenticatorId })
  expect(credentials).toHaveLength(1)

  // Somebody else's finger.
  await devTools.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false })
  await page.getByTestId('check-button').click()
  await page.getByText('لم يتم إثبات البصمة، لم يُسجَّل شيء.').waitFor()
  expect(await proofs(employee.id)).toEqual([])

  await devTools.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: true })
  await page.getByTestId('check-button').click()
  await expect.poll(() => proofs(employee.id)).toEqual([{ auth_in: 'biometric', auth_out: null }])
  await page.context().close()
})

/** The Android app around the page: a key store that needs the owner's finger, and positions with the screen off. */
async function playAndroid(page: Page) {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  await page.exposeFunction('askOwner', (challenge: string) => ({
    publicKey: publicKey.export({ type: 'spki', format: 'der' }).toString('base64'),
    signature: sign('sha256', Buffer.from(challenge), privateKey).toString('base64'),
  }))
  await page.addInitScript(() => {
    const { askOwner } = window as unknown as { askOwner(challenge: string): Promise<object> }
    const ask = ({ challenge }: { challenge: string }) => askOwner(challenge)
    const NavoBio = { available: async () => ({ available: true }), register: ask, sign: ask }
    const BackgroundGeolocation = {
      addWatcher: async (_: object, moved: (position: object) => void) => {
        window.addEventListener('moved', event => moved((event as CustomEvent).detail))
        return 'watcher'
      },
      removeWatcher: async () => {},
    }
    Object.assign(window, { Capacitor: { isNativePlatform: () => true, Plugins: { NavoBio, BackgroundGeolocation } } })
  })
  return (position: object) =>
    page.evaluate(detail => window.dispatchEvent(new CustomEvent('moved', { detail })), position)
}

test("in the Android app, the phone's key store proves it, and who walks away is checked out", async () => {
  const employee = await hire('E-2')
  const page = await phone()
  const move = await playAndroid(page)
  await openPage(page)
  await activate(page, employee)
  await page.getByTestId('check-button').click()
  await page.getByTestId('bgloc-accept').click()
  expect(await proofs(employee.id)).toEqual([{ auth_in: 'biometric', auth_out: null }])

  const away = { ...GATE, latitude: GATE.latitude + 0.02 }
  const left = Date.now()
  await page.clock.setFixedTime(left)
  await move(away)
  await page.clock.setFixedTime(left + 5 * 60_000)
  await move(away)
  const checkedOut = async () =>
    (await office.from('attendance').select('check_out').eq('employee_id', employee.id).single()).data?.check_out
  await expect.poll(checkedOut).toBeTruthy()
  await page.context().close()
})

test('the update button renews the page, and leaves the till on the same device alone', async () => {
  const page = await phone()
  await page.context().route('**/m/version.json*', route => route.fulfill({ json: { build: 'newer' } }))
  await openPage(page)
  const kept = () => page.evaluate(() => caches.keys())
  await expect.poll(kept).toContainEqual(expect.stringMatching(/^navo-m-/))
  const old = (await kept()).find(name => name.startsWith('navo-m-'))
  await page.evaluate(() => caches.open('navo-till-1'))

  await page.getByTestId('update-banner').click()
  await expect.poll(() => kept().catch(() => [old])).not.toContain(old)
  // It opens without a network afterwards, too.
  await expect.poll(() => kept().catch(() => [])).toContainEqual(expect.stringMatching(/^navo-m-/))
  expect(await kept()).toContain('navo-till-1')
  await page.context().close()
})
