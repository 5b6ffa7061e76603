/*
 * Prepares a browser profile with the till's service worker and a stored snapshot, closes the
 * browser, and times the till in a new one without a network. The profile's folder carries
 * everything from the first browser to the second, so it is removed only at the end.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { InventoryItem } from '../../src/foundation/backend/schema'
import { launchDevice } from '../../tests/chromium'
import { storeTillSnapshot } from '../../tests/tillSnapshots'
import { COMPANY } from './company/companyOfYears'
import { openCompanyApp } from './company/openCompany'
import { milliseconds, type Report } from './report'

/** What a cashier waits for when the shop opens without a network, on a device that was off. */
export default async function offlineTill(report: Report): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'till-device-'))
  const { app: service } = await openCompanyApp()
  const { backend } = service
  const { rows: items } = await backend.db.query<InventoryItem>(
    'select * from inventory where tenant_id = $1 order by code',
    [COMPANY],
  )

  let device = await launchDevice(folder)
  const app = await device.newPage()
  await app.goto(backend.url)
  // Without a network only an active service worker can answer for the page, so the device must
  // not be closed before there is one.
  await app.waitForFunction(async () => (await navigator.serviceWorker.getRegistration('/till'))?.active)
  const shift = { id: 'shift', number: 'SH-12345678', cashier_name: 'Sara' }
  await storeTillSnapshot(app, { tenant: COMPANY, user: 'Sara', shift, items })
  await device.close()

  device = await launchDevice(folder)
  await device.setOffline(true)
  for (const opening of ['The offline till opens after a restart', '  and once more']) {
    const page = await device.newPage()
    const started = performance.now()
    // Returns as soon as the navigation is committed; the wait for the item then decides when the
    // clock stops.
    await page.goto(`${backend.url}/till`, { waitUntil: 'commit' })
    await page.getByTestId('till-item-SKU-1').waitFor()
    report(opening, milliseconds(performance.now() - started), 'under 2 s')
  }
  await device.close()
  await service.close()
  await rm(folder, { recursive: true, force: true })
}
