import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, join } from 'node:path'
import { type Browser, type BrowserContext, chromium, type LaunchOptions } from 'playwright-core'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'chrome.exe']
const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

/** The browser that is installed, or the one that the tests fetched for themselves; CHROMIUM_PATH names another one. */
function chromiumPath(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const places = [...folders.flatMap(folder => NAMES.map(name => join(folder, name))), ...USUAL_PLACES]
  return process.env.CHROMIUM_PATH || [...places, chromium.executablePath()].find(place => existsSync(place))
}

/** Fetches a browser on machines that have none. */
export function ensureChromium(): void {
  if (chromiumPath()) return
  const installer = createRequire(import.meta.url).resolve('playwright-core/cli.js')
  execFileSync(process.execPath, [installer, 'install', 'chromium'], { stdio: 'inherit' })
}

export const launchChromium = (options?: LaunchOptions): Promise<Browser> =>
  chromium.launch({ executablePath: chromiumPath(), ...options })

/** A device that keeps its storage in a folder, also when its browser dies. */
export const launchDevice = (folder: string): Promise<BrowserContext> =>
  chromium.launchPersistentContext(folder, { executablePath: chromiumPath() })
