import { readFile } from 'node:fs/promises'
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'
import { openPhone } from './phonePages'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app.close())

/** A photo of 12 megapixels: a sheet of paper on a dark table. */
async function photoOfPaper(page: Page) {
  const bytes = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(4000, 3000)
    const context = canvas.getContext('2d')!
    context.fillStyle = '#3b2f2a'
    context.fillRect(0, 0, 4000, 3000)
    context.fillStyle = '#d8d4c8'
    context.fillRect(200, 150, 3600, 2700)
    context.fillStyle = '#333'
    context.font = '120px sans-serif'
    for (let line = 1; line < 15; line++)
      context.fillText('Delivery note 4711 – pallets 12, cartons 48', 400, 170 * line + 150)
    const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
    return [...new Uint8Array(await blob.arrayBuffer())]
  })
  return { name: 'paper.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(bytes) }
}

const openTile = async (phone: Page, key: string) => {
  await phone.getByTestId('tab-svc').click()
  await phone.getByTestId(`tile-${key}`).click()
}

test('notes, scans and memos are made without a network, and survive a killed page', async () => {
  const { client } = await app.user('desk')
  const { phone } = await openPhone(app, client, { name: 'Huda' })
  const context = phone.context()
  const address = `${app.backend.url}/m/`
  // Browsers of tests have no microphone.
  await context.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      const sound = new AudioContext()
      const out = sound.createMediaStreamDestination()
      const tone = sound.createOscillator()
      tone.connect(out)
      tone.start()
      return out.stream
    }
  })
  const isKept = () => phone.evaluate(async () => Boolean(await caches.match('/m')))
  await expect.poll(isKept).toBe(true)
  const photo = await photoOfPaper(phone)
  await context.setOffline(true)
  await phone.goto(address)
  await phone.getByTestId('offline').waitFor()

  await openTile(phone, 'notes')
  await phone.getByTestId('note-text').fill('اتصل بالمورد غدا الساعة 9 صباحا')
  await phone.getByTestId('note-guess').getByText('09:00').waitFor()
  await phone.getByTestId('note-add').click()
  await phone.getByTestId('note-item').waitFor()

  await openTile(phone, 'scan')
  await phone.getByTestId('scan-gallery').setInputFiles([photo])
  const corner = phone.getByRole('button', { name: 'أسفل اليمين' })
  const held = (await corner.boundingBox())!
  await corner.hover()
  await phone.mouse.down()
  await phone.mouse.move(held.x - 50, held.y - 50, { steps: 3 })
  await phone.mouse.up()
  expect((await corner.boundingBox())!.x).toBeLessThan(held.x - 50)
  await phone.getByTestId('scan-cut').click()
  await phone.getByTestId('scan-add').click()
  await phone.getByTestId('scan-page').waitFor()
  await phone.getByTestId('back').click()
  await phone.getByTestId('scan-unsaved').waitFor()
  await phone.getByTestId('scan-name').fill('سند / تسليم')
  // Writing it down takes a moment. Then the page is loaded anew, as for a newer app.
  await phone.waitForTimeout(500)
  await phone.reload()
  await openTile(phone, 'scan')
  await phone.getByTestId('scan-page').waitFor()
  await phone.getByTestId('scan-save').click()
  await phone.getByText('حُفظ المستند داخل التطبيق').waitFor()

  // There is a newer app, whose button would cut a memo off.
  await context.route('**/m/version.json*', route => route.fulfill({ json: { build: 'newer' } }))
  await phone.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  const banner = phone.getByTestId('update-banner')
  await banner.waitFor()
  await context.unrouteAll()
  await openTile(phone, 'voice')
  await phone.getByTestId('voice-record').click()
  await phone.getByText('إيقاف وحفظ — 0:01').waitFor()
  expect(await banner.count()).toBe(0)
  await phone.getByTestId('voice-record').click()
  await phone.getByTestId('voice-item').waitFor()
  expect(await banner.count()).toBe(1)

  await phone.close({ runBeforeUnload: false })
  const again = await context.newPage()
  await again.goto(address)
  await again.getByTestId('next-reminders').getByText('اتصل بالمورد').waitFor()
  await openTile(again, 'voice')
  await again.getByTestId('voice-item').waitFor()
  await openTile(again, 'scan')
  await again.getByTestId('scan-item').click()
  const [download] = await Promise.all([again.waitForEvent('download'), again.getByTestId('export-pdf').click()])
  expect(download.suggestedFilename()).toBe('سند - تسليم.pdf')

  // A reader that isn't ours finds the page, and an image that it can decode.
  const pdf = await getDocument({ data: new Uint8Array(await readFile(await download.path())) }).promise
  expect(pdf.numPages).toBe(1)
  const page = await pdf.getPage(1)
  expect(page.view).toEqual([0, 0, 595, 446])
  const { fnArray, argsArray } = await page.getOperatorList()
  const [, width, height] = argsArray[fnArray.indexOf(OPS.paintImageXObject)]
  expect([width, height]).toEqual([1656, 1242])
})
