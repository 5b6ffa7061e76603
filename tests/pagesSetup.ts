import { builtPages } from '../backend/buildPages'
import { ensureChromium } from './chromium'

/** Builds the pages once for all journeys, and sees to a browser. */
export default async function setUpPages(): Promise<void> {
  ensureChromium()
  await builtPages(console.log)
}
