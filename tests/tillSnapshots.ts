import { join } from 'node:path'
import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import type * as snapshots from '../src/pos/offlineOutbox/tillSnapshot'

declare const till: typeof snapshots

type Known = Parameters<typeof snapshots.buildTillSnapshot>[0]

/** Stores on a page's device what the offline till sells from, as the cashier's screen does. */
export async function storeTillSnapshot(page: Page, known: Known): Promise<void> {
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, '../src/pos/offlineOutbox/tillSnapshot.ts')],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'till',
  })
  await page.evaluate(outputFiles[0].text.replace('var till =', 'window.till ='))
  await page.evaluate(async what => {
    till.setTillTenant(what.tenant)
    await till.saveTillSnapshot(till.buildTillSnapshot(what))
  }, known)
}
