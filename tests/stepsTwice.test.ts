import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'
import { everyTab, viewsBut } from './everyTab'
import { fullCompany } from './fullCompany'

/** One step of these writes many times. */
const WRITES_MANY = ['recon-backfill', 'rec-review-all', 'req-suggest-all']
/** They are everywhere, and open something. */
const OPENS = ['edit', 'print']

/** Whoever presses again after half a second can mean it. A busy machine passes on the second press so late by itself. */
const HURRIED_MS = 400

/** How many pages share the views: most of the time each waits. */
const PAGES = 3

let app: App
beforeAll(async () => {
  app = await startApp({ db: await fullCompany() })
})
afterAll(() => app?.close())

test('a double click takes one step, with every button that takes one', async () => {
  const { rows } = await app.backend.db.query<{ proname: string }>(
    "select proname from pg_proc where pronamespace = 'public'::regnamespace and provolatile = 'v'",
  )
  const writing = new Set(rows.map(({ proname }) => proname))
  const faults: string[] = []
  let pressed = 0
  // Each page takes the next view that is left. The last ones have the most steps, and would keep one page busy at the end.
  const views = viewsBut(['guide', 'settings']).reverse().values()
  await Promise.all(Array.from({ length: PAGES }, pressViews))
  expect(faults).toEqual([])
  expect(pressed).toBeGreaterThan(90)

  async function pressViews() {
    const page = await app.open({ width: 1440, hurried: true })
    const tabs = await everyTab(app, page)
    await page.evaluate(() => {
      const presses: number[] = []
      Object.assign(window, { presses })
      addEventListener('pointerdown', ({ timeStamp }) => presses.push(timeStamp), true)
    })
    let writes: string[] = []
    page.on('request', request => {
      const [, rpc, name] = /\/v1\/(rpc\/)?([\w-]+)/.exec(request.url()) ?? []
      if (rpc ? writing.has(name) : name && !/GET|HEAD/.test(request.method())) writes.push(name)
    })
    await tabs.open(views, pressAll)

    /** Presses one button of each kind, and those of the dialog that it opens. */
    async function pressAll(path: string, within = 'main'): Promise<void> {
      const done = [...OPENS]
      for (;;) {
        const next = await nextStep(page, within, done)
        if (!next) return
        const { kind, x, y } = next
        done.push(kind)
        pressed++
        // What has come there by the last step isn't pressed at once.
        if (writes.length > 0) await page.waitForTimeout(500)
        writes = []
        await page.mouse.click(x, y)
        await page.waitForTimeout(200)
        await page.mouse.click(x, y, { clickCount: 2 })
        await tabs.settled()
        const [first, second] = await page.evaluate(() => (Reflect.get(window, 'presses') as number[]).slice(-3))
        const isHurried = second - first < HURRIED_MS
        if (writes.length > 1 && isHurried && !WRITES_MANY.includes(kind))
          faults.push(`${path} ${kind}: ${writes.join(', ')}`)
        if (within === 'main') {
          if (await page.getByRole('dialog').count()) await pressAll(`${path} ${kind}`, '[role=dialog]')
          while (await page.getByRole('dialog').count()) {
            await page.keyboard.press('Escape')
            await tabs.settled()
          }
        }
      }
    }
  }
}, 600_000)

/** A button that takes a step of a kind that wasn't pressed yet, and where it lies. Records of a list have the same ones. */
const nextStep = (page: Page, within: string, pressed: string[]) =>
  page.evaluate(
    ([root, done]) => {
      for (const button of document.querySelectorAll<HTMLButtonElement>(`${root} [data-step], ${root} [type=submit]`)) {
        const kind = button.name || (button.dataset.testid ?? button.title).replace(/[-_]?[\d-]*$/, '')
        if (button.disabled || !button.checkVisibility() || done.includes(kind)) continue
        button.scrollIntoView({ block: 'center' })
        const { x, y, width, height } = button.getBoundingClientRect()
        return { kind, x: x + width / 2, y: y + height / 2 }
      }
      return null
    },
    [within, pressed] as const,
  )
