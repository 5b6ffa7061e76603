import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, join } from 'node:path'
import { type Browser, type BrowserContext, chromium } from 'playwright-core'

/** The headless shell makes no windows, and a page costs it less than half. */
const NAMES = [
  ...['chromium-headless-shell', 'chromium', 'chromium-browser'],
  ...['google-chrome', 'google-chrome-stable', 'chrome', 'chrome.exe'],
]
const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

/** The browser that is installed, or the one that the tests fetched for themselves; CHROMIUM_PATH names another one. */
function chromiumPath(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const places = [...NAMES.flatMap(name => folders.map(folder => join(folder, name))), ...USUAL_PLACES]
  return process.env.CHROMIUM_PATH || [...places, chromium.executablePath()].find(place => existsSync(place))
}

/** Fetches a browser on machines that have none. */
export function ensureChromium(): void {
  if (chromiumPath()) return
  const installer = createRequire(import.meta.url).resolve('playwright-core/cli.js')
  execFileSync(process.execPath, [installer, 'install', 'chromium'], { stdio: 'inherit' })
}

declare global {
  /** Outlives the modules of the file that started it. */
  var runningChromium: Browser | undefined
}

/**
 * A browser. The test files of a process share one, which ends with it: what a file is given closes only what that file has
 * opened. One that died is started anew. Whoever wants scroll bars that take room, as on Windows, gets one of his own.
 */
export async function launchChromium({ scrollBars = false } = {}): Promise<Browser> {
  const ignoreDefaultArgs = scrollBars ? ['--hide-scrollbars'] : []
  const launch = () => chromium.launch({ executablePath: chromiumPath(), ignoreDefaultArgs })
  if (scrollBars || !process.env.VITEST) return launch()
  if (!globalThis.runningChromium?.isConnected()) globalThis.runningChromium = await launch()

  const running = globalThis.runningChromium
  const opened: BrowserContext[] = []
  const own: Browser = Object.create(running)
  own.newContext = async options => {
    const context = await running.newContext(options)
    opened.push(context)
    return context
  }
  own.close = async () => {
    await Promise.all(opened.map(context => context.close()))
  }
  return own
}

/** A device that keeps its storage in a folder, also when its browser dies. */
export const launchDevice = (folder: string): Promise<BrowserContext> =>
  chromium.launchPersistentContext(folder, { executablePath: chromiumPath() })
