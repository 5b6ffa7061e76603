import type { Page, Route } from 'playwright-core'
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
/** What has come under the pointer isn't pressed at once. */
const SEEN_MS = 600

/** How many pages share the views: most of the time each waits, and longer where nothing answers. */
const PAGES = 3
const LOST_PAGES = 5

interface Step {
  kind: string
  x: number
  y: number
}

let app: App
let writing: Set<string>
beforeAll(async () => {
  app = await startApp({ db: await fullCompany() })
  const { rows } = await app.backend.db.query<{ proname: string }>(
    "select proname from pg_proc where pronamespace = 'public'::regnamespace and provolatile = 'v'",
  )
  writing = new Set(rows.map(({ proname }) => proname))
})
afterAll(() => app?.close())

/** What a request writes into, if it does. */
function writtenBy(method: string, url: string): string | undefined {
  const [, rpc, name] = /\/v1\/(rpc\/)?([\w-]+)/.exec(url) ?? []
  return (rpc ? writing.has(name) : !/GET|HEAD/.test(method)) ? name : undefined
}

/**
 * Opens every tab, and has each kind of button there pressed that takes a step, also in the dialogs that they open.
 * `press` makes a page ready, and gives what presses there.
 */
async function takeSteps(
  pages: number,
  press: (page: Page, settled: () => Promise<void>) => Promise<(step: Step, path: string) => unknown>,
) {
  let pressed = 0
  // Each page takes the next view that is left. The last ones have the most steps, and would keep one page busy at the end.
  const views = viewsBut(['guide', 'settings']).reverse().values()
  await Promise.all(
    Array.from({ length: pages }, async () => {
      const page = await app.open({ width: 1440, hurried: true })
      const tabs = await everyTab(app, page)
      const pressStep = await press(page, tabs.settled)
      await tabs.open(views, pressAll)
      await page.context().close()

      /** Presses one button of each kind, and those of the dialog that it opens. */
      async function pressAll(path: string, within = 'main'): Promise<void> {
        const done = [...OPENS]
        for (;;) {
          const next = await nextStep(page, within, done)
          if (!next) return
          done.push(next.kind)
          pressed++
          await pressStep(next, path)
          if (within === 'main') {
            if (await page.getByRole('dialog').count()) await pressAll(`${path} ${next.kind}`, '[role=dialog]')
            while (await page.getByRole('dialog').count()) {
              await page.keyboard.press('Escape')
              await tabs.settled()
            }
          }
        }
      }
    }),
  )
  return pressed
}

test('a double click takes one step, with every button that takes one', async () => {
  const faults: string[] = []
  const pressed = await takeSteps(PAGES, async (page, settled) => {
    await page.evaluate(() => {
      const presses: number[] = []
      Object.assign(window, { presses })
      addEventListener('pointerdown', ({ timeStamp }) => presses.push(timeStamp), true)
    })
    let writes: string[] = []
    page.on('request', request => {
      const name = writtenBy(request.method(), request.url())
      if (name) writes.push(name)
    })
    return async ({ kind, x, y }, path) => {
      if (writes.length > 0) await page.waitForTimeout(SEEN_MS)
      writes = []
      await page.mouse.click(x, y)
      await page.waitForTimeout(200)
      await page.mouse.click(x, y, { clickCount: 2 })
      await settled()
      const [first, second] = await page.evaluate(() => (Reflect.get(window, 'presses') as number[]).slice(-3))
      const isHurried = second - first < HURRIED_MS
      if (writes.length > 1 && isHurried && !WRITES_MANY.includes(kind))
        faults.push(`${path} ${kind}: ${writes.join(', ')}`)
    }
  })
  expect(faults).toEqual([])
  expect(pressed).toBeGreaterThan(90)
}, 600_000)

test('who hears nothing of a step and presses there again asks for the same, and hears that it is done', async () => {
  await app.close()
  app = await startApp({ db: await fullCompany() })
  const faults: string[] = []
  let lost = 0
  await takeSteps(LOST_PAGES, async (page, settled) => {
    await page.clock.install()
    let losing = false
    let calls: { what: string; isDone: boolean }[] = []
    await page.route(/\/rest\/v1\//, async (route: Route) => {
      const request = route.request()
      const name = writtenBy(request.method(), request.url())
      if (!name) return route.continue()
      const answer = await route.fetch()
      // At another moment the same is written with another time.
      const body = request.postData()?.replace(/"\w+_at":"[^"]*"/g, '')
      calls.push({ what: `${name}${new URL(request.url()).search} ${body}`, isDone: answer.ok() })
      await (losing ? route.abort() : route.fulfill({ response: answer }))
    })
    return async ({ kind, x, y }, path) => {
      await page.evaluate(() => {
        for (const close of document.querySelectorAll<HTMLElement>('[data-testid=toast-close]')) close.click()
      })
      if (calls.length > 0) await page.waitForTimeout(SEEN_MS)
      calls = []
      losing = true
      // Its own place, also once the same button stands there for another record.
      const below = () =>
        page.evaluateHandle(([left, top]) => document.elementFromPoint(left, top)?.closest('button'), [x, y])
      const pressed = await below()
      await page.mouse.click(x, y)
      await settled()
      if (calls.length > 0) {
        const [first] = calls
        const told = page.locator('[data-toast=error], :text("No connection")').first()
        await told.waitFor({ timeout: 10_000 }).catch(() => faults.push(`${path} ${kind}: says nothing`))
        losing = false
        lost++
        // He looks for the connection in another window, and comes back to lists that were read a while ago.
        await page.clock.fastForward(31_000)
        await page.evaluate(() => dispatchEvent(new Event('focus')))
        await settled()
        // A menu is closed by then.
        const isThere = await pressed.evaluate(
          (button, now) => button === now || Boolean(button?.closest('[popover]')),
          await below(),
        )
        if (!isThere) faults.push(`${path} ${kind}: something else lies there`)
        await page.waitForTimeout(SEEN_MS)
        await page.mouse.click(x, y)
        await settled()
        const isOther = ({ what, isDone }: typeof first) => what !== first.what || isDone !== first.isDone
        const others = calls.filter(isOther).map(({ what }) => what)
        if (others.length > 0 && !WRITES_MANY.includes(kind)) faults.push(`${path} ${kind}: ${first.what} → ${others}`)
      }
      losing = false
    }
  })
  expect(faults).toEqual([])
  expect(lost).toBeGreaterThan(60)
}, 600_000)

/** A button that takes a step of a kind that wasn't pressed yet, and where it lies. Records of a list have the same ones. */
const nextStep = (page: Page, within: string, pressed: string[]): Promise<Step | null> =>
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
