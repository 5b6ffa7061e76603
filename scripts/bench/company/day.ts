import { chromium } from 'playwright-core'

/**
 * It is noon of this day whenever something is measured: lists begin with this month or year, and early in it they would hold
 * next to nothing.
 */
const NOON = '2026-12-30T12:00+03:00'

/**
 * Has this process live at another time, or a page. That gets the text alone, so no arrow function in it has a name: tsx would
 * add a helper.
 */
function shiftClock(by: number): void {
  const { now } = Date
  globalThis.Date = class extends Date {
    constructor(...parts: ConstructorParameters<typeof Date>) {
      super(...((parts.length ? parts : [new.target.now()]) as typeof parts))
    }
    static override now() {
      return now() + by
    }
  } as typeof Date
}

const shift = Date.parse(NOON) - Date.now()
shiftClock(shift)

const { launch, launchPersistentContext } = chromium
chromium.launch = async (...how) =>
  (await launch.apply(chromium, how)).on('context', context => context.addInitScript(shiftClock, shift))
chromium.launchPersistentContext = async (...how) => {
  const device = await launchPersistentContext.apply(chromium, how)
  await device.addInitScript(shiftClock, shift)
  return device
}
