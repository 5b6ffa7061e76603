import type { SupabaseClient } from '@supabase/supabase-js'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../backend/testing'
import { todayISO } from '../src/foundation/text/dates'
import { launchChromium } from './chromium'
import { openTestPage } from './testPage'

// A till that loses its network, its answers and its sign-in, against the running backend.

declare const signIn: (email: string, password: string) => Promise<unknown>
declare const openTill: (till: unknown) => void

let backend: TestBackend
let browser: Browser
let owner: SupabaseClient
let email: string
let page: Page
let shift: { id: string; number: string }

beforeAll(async () => {
  backend = await testBackend()
  browser = await launchChromium()
})
afterAll(async () => {
  await browser?.close()
  await backend?.close()
})

beforeEach(async () => {
  owner = await backend.owner()
  const { user } = (await owner.auth.getUser()).data
  email = user!.email!
  await owner.from('inventory').insert([
    { code: 'TEA', name: 'Tea', sale_price: 10, qty: 5 },
    { code: 'CUP', name: 'Cup', sale_price: 20, qty: 5 },
  ])
  shift = (await owner.rpc('pos_open_shift', { p_id: crypto.randomUUID(), p_cashier: 'Sara' })).data
  page = await openTestPage(browser, backend, 'tillOutbox.tsx')
  await page.evaluate(address => signIn(address, 'correct horse'), email)
  await open(user!.id)
})

/** Shows the till with the items as they are by now. */
async function open(tenant: string) {
  const { data: items } = await owner.from('inventory').select()
  await page.evaluate(till => openTill(till), { tenant, shift, items })
  await page.getByTestId('told').waitFor({ state: 'attached' })
}

const signOut = () =>
  page.evaluate(() => localStorage.removeItem(Object.keys(localStorage).find(key => key.startsWith('sb-'))!))
const sell = (code: string) => page.getByTestId(`sell-${code}`).dispatchEvent('click')
const shown = async (testId: string) => JSON.parse((await page.getByTestId(testId).textContent())!)
const told = () => shown('told')
const summary = () => shown('summary')
const inBooks = async () =>
  (await owner.from('pos_sales').select('total, provisional_no').order('created_at')).data!.map(sale => [
    sale.total,
    sale.provisional_no?.slice(-4) ?? null,
  ])

test('whatever gets lost on the way, a sale is in the books once', async () => {
  await sell('TEA')
  await expect.poll(told).toEqual(['booked INV-000001'])

  // The server has it, but the till never hears of it.
  const calls = '**/rpc/pos_checkout'
  await page.route(calls, async route => {
    await route.fetch()
    await route.abort()
  })
  await sell('CUP')
  await expect.poll(async () => (await told())[1]).toMatch(/^kept OFF-\w{7}-0001$/)
  await page.unroute(calls)
  await expect.poll(async () => (await told()).at(-1)?.done).toMatchObject([{ number: 'INV-000002', replayed: true }])

  // Without a sign-in the customer is served all the same, and the sale waits until somebody signs in.
  await signOut()
  await sell('TEA')
  await page.getByTestId('pos-sign-in').waitFor()
  expect(await summary()).toMatchObject({ pending: 1, attention: 0 })
  await page.evaluate(address => signIn(address, 'correct horse'), email)
  await page.getByTestId('pos-sign-in').waitFor({ state: 'detached' })

  expect(await summary()).toMatchObject({ count: 0 })
  expect(await inBooks()).toEqual([
    [11.5, null],
    [23, '0001'],
    [11.5, '0002'],
  ])
})

test('what a cashier leaves on a shared device waits there until he signs in again, and holds up no colleague', async () => {
  const tenant = (await owner.auth.getUser()).data.user!.id
  const cashiers = await Promise.all(
    ['Amal', 'Noor'].map(async name => {
      const client = await backend.owner()
      const { user } = (await client.auth.getUser()).data
      const login = {
        user_id: user!.id,
        company_id: tenant,
        staff_id: `${name} ${tenant}`,
        permissions: { views: ['pos'] },
      }
      await backend.client(backend.serviceKey).from('staff_logins').insert(login).throwOnError()
      const opened = await client.rpc('pos_open_shift', { p_id: crypto.randomUUID(), p_cashier: name }).throwOnError()
      return { address: user!.email!, shift: opened.data }
    }),
  )
  const take = async ({ address, shift: own }: (typeof cashiers)[number]) => {
    await page.evaluate(email => signIn(email, 'correct horse'), address)
    shift = own
    await open(tenant)
  }
  const [amal, noor] = cashiers
  await take(amal)
  await page.context().setOffline(true)
  await sell('TEA')
  await expect.poll(summary).toMatchObject({ pending: 1 })
  await signOut()
  await page.context().setOffline(false)
  await take(noor)
  await sell('CUP')
  await expect.poll(inBooks).toEqual([[23, null]])
  await expect.poll(async () => (await told()).at(-1)).toMatchObject({ waitingFor: ['Amal'], attention: 0 })
  await take(amal)
  await expect.poll(inBooks).toEqual([
    [23, null],
    [11.5, '0001'],
  ])
})

test('a manager books a refused sale for another item, and writes another one off', async () => {
  const tenant = (await owner.auth.getUser()).data.user!.id
  await page.context().setOffline(true)
  await sell('TEA')
  await sell('CUP')
  await expect.poll(summary).toMatchObject({ pending: 2 })
  const { data: gone } = await owner.from('inventory').select('id, qty').in('code', ['TEA', 'CUP'])
  await owner.rpc('inventory_apply', { p_changes: gone!.map(({ id, qty }) => ({ id, qty: -qty })) }).throwOnError()
  await owner.from('inventory').delete().in('code', ['TEA', 'CUP']).throwOnError()
  await owner.from('inventory').insert({ code: 'TEA-2', name: 'Tea', qty: 5, sale_price: 10 })
  await page.context().setOffline(false)
  await expect.poll(summary).toMatchObject({ pending: 0, attention: 2 })
  await open(tenant)

  const numbers = (await told()).slice(0, 2).map((text: string) => text.replace('kept ', ''))
  await page.getByTestId('review').dispatchEvent('click')
  await page.getByTestId(`pos-review-open-${numbers[0]}`).click()
  await page.getByTestId('pos-review-item-TEA').fill('TEA-2')
  await page.getByTestId('pos-review-reason').fill('New code')
  await page.getByTestId('pos-review-save').click()
  await expect.poll(summary).toMatchObject({ count: 1 })

  await page.getByTestId(`pos-review-open-${numbers[1]}`).click()
  await page.getByTestId('pos-review-write_off').click()
  await page.getByTestId('pos-review-reason').fill('xx')
  await page.getByTestId('pos-review-reason').blur()
  expect(await page.getByTestId('pos-review-save').isDisabled()).toBe(true)
  await page.getByTestId('pos-review-reason-err').waitFor()
  await page.getByTestId('pos-review-reason').fill('Never left the shop')
  await page.getByTestId('pos-review-save').click()
  await expect.poll(summary).toMatchObject({ count: 0 })

  expect(await inBooks()).toEqual([[11.5, '0001']])
  const { data } = await owner.from('audit_log').select('action, new_values').eq('table_name', 'pos_sales')
  expect(data).toContainEqual({
    action: 'DELETE',
    new_values: { review: 'Never left the shop', provisional_no: numbers[1] },
  })
  expect((await owner.from('inventory').select('code, qty')).data).toEqual([{ code: 'TEA-2', qty: 4 }])
})

test('a sale of a device whose clock was wrong is booked on the day that a manager gives it', async () => {
  await page.context().setOffline(true)
  await page.clock.setSystemTime(Date.now() - 10 * 86_400_000)
  await sell('TEA')
  await expect.poll(summary).toMatchObject({ pending: 1 })
  await page.context().setOffline(false)
  await expect.poll(summary).toMatchObject({ attention: 1 })

  await page.getByTestId('review').dispatchEvent('click')
  await page.getByTestId(/^pos-review-open-/).click()
  await page.getByTestId('pos-review-date').fill(todayISO())
  await page.getByTestId('pos-review-reason').fill('Wrong clock')
  await page.getByTestId('pos-review-save').click()
  await expect.poll(summary).toMatchObject({ count: 0 })
  expect((await owner.from('invoices').select('date')).data).toEqual([{ date: todayISO() }])
})
