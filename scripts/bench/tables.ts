/*
 * Compares reading through the client with the same SQL run directly, then measures whole tables
 * in a browser page, and last many small requests at once. The page must sign in before it reads,
 * and the inventory is read once in full before the changes, so that the later reads can be held
 * against it.
 */
import { asCaller } from '../../backend/database'
import { launchChromium } from '../../tests/chromium'
import { openTestPage } from '../../tests/testPage'
import { COMPANY, login, OWNER } from './company/companyOfYears'
import { openCompany } from './company/openCompany'
import { median, milliseconds, type Report, timesOf } from './report'

interface Reading {
  rows: number
  ms: number
  bytes: number
}

/** Reading tables through the client, of a company with many invoices. */
export default async function tables(report: Report): Promise<void> {
  const { backend, client } = await openCompany()

  for (const [page, target] of [
    [0, 'at most 2 times'],
    [89, 'at most 1.2 times'],
  ] as const) {
    // Page 89 starts at offset 89,000 and is reported as page 90. The id settles the order of
    // invoices with the same created_at. The client's range below includes both ends, 89,000 to
    // 89,999, which is the same 1,000 rows.
    const sql = `select * from invoices where tenant_id = $1 order by created_at desc, id limit 1000 offset ${page * 1000}`
    const inside = median(await timesOf(() => asCaller(backend.db, OWNER, tx => tx.query(sql, [COMPANY]))))
    const asked = () =>
      client
        .from('invoices')
        .select('*')
        .eq('tenant_id', COMPANY)
        .order('created_at', { ascending: false })
        .order('id')
        .range(page * 1000, page * 1000 + 999)
        .throwOnError()
    const through = median(await timesOf(async () => asked()))
    report(
      `Page ${page + 1} of 200,000 invoices`,
      `${(through / inside).toFixed(2)} times the same SQL (${milliseconds(through)}, ${milliseconds(inside)})`,
      target,
    )
  }

  const browser = await launchChromium()
  const page = await openTestPage(browser, backend, 'wholeTables.ts')
  const answer = (call: string) => page.evaluate<Reading>(call)
  await answer(`signIn(${JSON.stringify(login.email)}, ${JSON.stringify(login.password)})`)
  const invoices = await answer("read('invoices')")
  report(`All ${invoices.rows} invoices by a table source`, milliseconds(invoices.ms), 'under 8 s')
  const inspector = await page.context().newCDPSession(page)
  // Garbage goes first, so that the figure counts what the page still holds and not what reading
  // left behind.
  await inspector.send('HeapProfiler.collectGarbage')
  const { usedSize } = await inspector.send('Runtime.getHeapUsage')
  report('  memory of the page that holds them', `${Math.round(usedSize / 1e6)} MB`)

  const cost = ({ ms, bytes }: Reading) => `${milliseconds(ms)}, ${(bytes / 1000).toFixed(1)} kB`
  report('All 50,000 items', cost(await answer("read('inventory')")))
  for (const [change, sql, target] of [
    ['nothing changed', 'select 1', 'under 100 ms'],
    ['one was sold', "update inventory set qty = 1 where id = 'item7'", 'under 100 ms'],
    ['one was deleted', "delete from inventory where id = 'item9'", undefined],
  ] as const) {
    // Changes go straight into the database and not through the page. They add up: the last read
    // comes after both the sale and the deletion.
    await backend.db.exec(sql)
    report(`  again, when ${change}`, cost(await answer("read('inventory', true)")), target)
  }
  await browser.close()

  const times: number[] = []
  let left = 500
  const started = performance.now()
  const ask = async () => {
    // The eight loops share one counter. Nothing is awaited between the test and the decrement, so
    // exactly 500 requests go out, whichever loop is quicker.
    while (left-- > 0) {
      const asked = performance.now()
      await client.from('customers').select('id').limit(1).throwOnError()
      times.push(performance.now() - asked)
    }
  }
  await Promise.all(Array.from({ length: 8 }, ask))
  const perSecond = Math.round((times.length / (performance.now() - started)) * 1000)
  // With 500 times the index is 475, and the 25 slowest stand from there to the end.
  const slow = times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)]
  report(
    '500 small requests of 8 clients at once',
    `${perSecond} a second, the slowest twentieth over ${milliseconds(slow)}`,
  )
  await backend.close()
}
