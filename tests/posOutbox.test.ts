import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'esbuild'
import type { BrowserContext, Page } from 'playwright-core'
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PosCheckoutPayload } from '../src/pos/offlineOutbox/posInvoice'
import { launchDevice } from './chromium'

// The sales that a device keeps, in the real storage of a browser: what no page of it may lose.

type Outbox = typeof import('../src/pos/offlineOutbox/outbox') &
  typeof import('../src/pos/offlineOutbox/syncOutbox') &
  typeof import('../src/pos/offlineOutbox/tillSnapshot')
declare const outbox: Outbox
/** Sells on the server of these tests; false when the answer gets lost. */
declare const book: (key: string) => Promise<boolean>
declare const sale: (key: string) => PosCheckoutPayload

let script: string
let folder: string
let device: BrowserContext
let books: string[]
/** How many answers get lost from now on, after the server has booked. */
let lostAnswers: number

beforeAll(async () => {
  const library = join(import.meta.dirname, '../src/pos/offlineOutbox')
  const contents = `
    import * as kept from './outbox'
    import * as sync from './syncOutbox'
    import * as snapshot from './tillSnapshot'
    window.outbox = { ...kept, ...sync, ...snapshot }
    window.sale = key => ({ idem_key: key, shift_id: 's', invoice: { total: 10, items: [] }, receipt: { number: '' } })`
  const { outputFiles } = await build({
    stdin: { contents, resolveDir: library },
    bundle: true,
    write: false,
    define: { 'import.meta.env': '{}' },
  })
  script = outputFiles[0].text
})

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'till-'))
  books = []
  lostAnswers = 0
  device = await startDevice()
})
afterEach(async () => {
  await device.close()
  await rm(folder, { recursive: true, force: true })
})

async function startDevice(): Promise<BrowserContext> {
  const started = await launchDevice(folder)
  await started.route('https://till.test/', route => route.fulfill({ contentType: 'text/html', body: '' }))
  await started.exposeFunction('book', async (key: string) => {
    if (!books.includes(key)) books.push(key)
    return lostAnswers-- <= 0
  })
  return started
}

async function openTill(): Promise<Page> {
  const page = await device.newPage()
  await page.goto('https://till.test/')
  await page.addScriptTag({ content: script })
  return page
}

const keep = (page: Page, key: string) =>
  page.evaluate(one => outbox.enqueueSale('t', sale(one), outbox.nextProvisionalNumber('t')), key)

const waiting = (page: Page) => page.evaluate(() => outbox.readOutbox('t').map(entry => entry.key))

/** A pass as a screen runs it. */
const upload = (page: Page) =>
  page.evaluate(async () => {
    const receipts: unknown[] = []
    await outbox.recoverOutbox('t', receipt => receipts.push(receipt))
    const result = await outbox.syncOutbox('t', async ({ idem_key }) => {
      const arrived = await book(idem_key)
      const data = { invoice: { number: idem_key }, replayed: false } as never
      return arrived ? { data } : { error: { message: 'Failed to fetch' } }
    })
    return { ...result, receipts }
  })

test('two pages sell while both upload and answers get lost: each sale is booked once, and none is left', async () => {
  const pages = [await openTill(), await openTill()]
  const keys = Array.from({ length: 60 }, (_, place) => `sale-${place}`)
  lostAnswers = 5
  await Promise.all(
    pages.map(async (page, half) => {
      for (const key of keys.filter((_, place) => place % 2 === half)) {
        expect(await keep(page, key)).toBe(true)
        if (Number(key.slice(5)) % 7 === 0) await upload(page)
      }
    }),
  )
  await upload(pages[0])
  await expect.poll(() => waiting(pages[1])).toEqual([])
  expect(books.toSorted()).toEqual(keys.toSorted())
})

test('a sale whose receipt is printed outlives a power cut, and its number isn’t given again', async () => {
  const page = await openTill()
  expect(await keep(page, 'sale')).toBe(true)
  const shift = { id: 's', number: 'SH-1', cashier_name: 'Sara' }
  const snapshot = { tenant: 't', user: 'Sara', shift }
  await page.evaluate(known => outbox.saveTillSnapshot(outbox.buildTillSnapshot(known)), snapshot)
  const [first] = await page.evaluate(() => outbox.readOutbox('t').map(entry => entry.provisional_no))
  const name = await page.evaluate(() => localStorage.getItem('navo_pos_device_id'))
  const browser = await device.browser()!.newBrowserCDPSession()
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo')
  const died = new Promise(resolve => device.once('close', resolve))
  // The one that writes to the disk first, before it can.
  for (const { id } of processInfo.toSorted((a, b) => b.type.localeCompare(a.type))) process.kill(id, 'SIGKILL')
  await died

  device = await startDevice()
  const again = await openTill()
  // It has borne its name for long, which the disk holds by now.
  await again.evaluate(kept => localStorage.setItem('navo_pos_device_id', `${kept}`), name)
  expect(await again.evaluate(() => outbox.loadTillSnapshot('t'))).toMatchObject(snapshot)
  await again.evaluate(() => outbox.recoverOutbox('t', () => {}))
  expect(await waiting(again)).toEqual(['sale'])
  expect(await again.evaluate(() => outbox.nextProvisionalNumber('t'))).not.toBe(first)
  await upload(again)
  expect(books).toEqual(['sale'])
})

test('a page that dies while it sells leaves the sale to the next one, with a receipt', async () => {
  const [page, other] = [await openTill(), await openTill()]
  page
    .evaluate(() =>
      outbox.whileSending('t', sale('sale'), async () => {
        await book('sale')
        return new Promise(() => {})
      }),
    )
    .catch(() => {})
  await expect.poll(() => books).toEqual(['sale'])
  // It still waits for its answer.
  expect((await upload(other)).receipts).toEqual([])

  await page.close()
  let brought = await upload(other)
  // The browser lets go of what a closed page held a moment later.
  while (brought.receipts.length === 0) brought = await upload(other)
  expect(brought.receipts).toEqual([{ number: expect.stringMatching(/^OFF-D\w{6}-0001$/), provisional: true }])
  expect(brought.done.map(({ key }) => key)).toEqual(['sale'])
  expect((await upload(other)).receipts).toEqual([])
  expect(books).toEqual(['sale'])
})

test('a device without room says so before goods are handed over', async () => {
  const page = await openTill()
  await keep(page, 'sale-1')
  await page.evaluate(() => {
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`full-${size}`, 'x'.repeat(size))
      } catch {}
    }
  })
  expect(await keep(page, 'sale-2')).toBe(false)
  await upload(page)
  expect(books).toEqual(['sale-1'])
})
