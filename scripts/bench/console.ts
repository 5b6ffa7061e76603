import { startApp } from '../../tests/app'
import { signConsole } from '../../tests/console'
import { countScripts, kilobytes } from './frame'
import { milliseconds, type Report, timesOf, usualAndLongest } from './report'

const COMPANIES = 20_000
const SEARCH_PAUSE_MS = 300

/** The operator finds one company among all of the service. */
export default async function operatorsConsole(report: Report): Promise<void> {
  const app = await startApp()
  const { db, url } = app.backend
  await db.exec(`
    insert into auth.users (email, created_at, raw_user_meta_data)
    select 'owner' || n || '@company' || n || '.test', now() - n * interval '1 hour', jsonb_build_object(
      'company_name', (array['شركة الأفق للتجارة', 'Najd Trading', 'مؤسسة الواحة', 'Hijaz Contracting'])[1 + n % 4] || ' ' || n,
      'full_name', 'Owner ' || n, 'owner_phone', '+9665' || (10000000 + n), 'business_field', 'Retail')
    from generate_series(1, ${COMPANIES}) as n;
    update tenant_companies set zatca_status = 'csid_active' where hashtext(id) % 3 = 0;
    analyze;`)
  const { client, id, email } = await app.user('operator')
  await db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [id])

  const ask = (p_q: string | null) => async () => {
    await client.rpc('tenant_companies_page', { p_q, p_sums: false }).throwOnError()
  }
  report(`The first page of ${COMPANIES} companies`, usualAndLongest(await timesOf(ask(null))))
  for (const typed of ['الواحه 19', '0510012345', 'nothing']) {
    report(`  that hold “${typed}”`, usualAndLongest(await timesOf(ask(typed))), 'under 300 ms')
  }
  const { data } = await client.rpc('tenant_companies_page').throwOnError()
  const ids = data.rows.map((company: { id: string }) => company.id)
  const renew = async () => {
    await client.from('tenant_companies').select('id, company_name, email, zatca_status').in('id', ids).throwOnError()
  }
  report('  kept up to date, every 20 s', usualAndLongest(await timesOf(renew)), 'under 20 ms')

  const page = await app.open()
  const scripts = countScripts(page)
  await page.goto(`${url}/owner.html`)
  await signConsole(page, email)
  await page.getByTestId('nav-zatca').click()
  const rows = page.getByTestId(/^zrow/)
  await rows.nth(20).waitFor()
  await page.waitForLoadState('networkidle')
  report('Script of the console with that list, gzipped', kilobytes(await scripts()), 'under 250 kB')

  await page.getByTestId('nav-unlocks').click()
  const started = performance.now()
  await page.getByTestId('nav-zatca').click()
  await rows.first().waitFor()
  report('  opened again', milliseconds(performance.now() - started), 'under 300 ms')

  // The pause after typing isn't the list's.
  const search = async (owner: number) => {
    await page.getByTestId('zatca-search').fill(`owner${owner}@`)
    const asked = performance.now()
    await page.waitForFunction(
      address => document.querySelector('[data-testid^=zrow]')?.textContent?.includes(address),
      `owner${owner}@`,
      { polling: 'raf' },
    )
    return performance.now() - asked - SEARCH_PAUSE_MS
  }
  const times: number[] = []
  for (const owner of [7001, 7002, 7003, 7004, 7005]) times.push(await search(owner))
  report('  with a search, after the pause in typing', usualAndLongest(times.sort((a, b) => a - b)), 'under 300 ms')
  await app.close()
}
