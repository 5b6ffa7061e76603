import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { type Browser, chromium, type LaunchOptions } from 'playwright-core'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'chrome.exe']
const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

/** The installed browser; CHROMIUM_PATH names another one. */
function chromiumPath(): string {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const places = [...folders.flatMap(folder => NAMES.map(name => join(folder, name))), ...USUAL_PLACES]
  const found = process.env.CHROMIUM_PATH || places.find(place => existsSync(place))
  if (!found) throw new Error('Chromium is missing: install it, or set CHROMIUM_PATH to its program file')
  return found
}

export const launchChromium = (options?: LaunchOptions): Promise<Browser> =>
  chromium.launch({ executablePath: chromiumPath(), ...options })
