/*
 * Signs in to the ten-year company in a browser, then times one reload until the executive strip
 * is no longer busy and counts the service requests made meanwhile. The first visit has to go
 * quiet before the listener and the clock start, or the sign-in would be counted too.
 */
import { login } from './company/companyOfYears'
import { openCompanyApp } from './company/openCompany'
import { milliseconds, type Report } from './report'

/** What administrators wait for at every start, in a company of ten years. */
export default async function home(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  const figures = page.locator('[data-testid=executive-strip][aria-busy=false]')
  await figures.waitFor()
  await page.waitForLoadState('networkidle')

  const asked: string[] = []
  page.on('request', request => {
    if (/\/(rest|auth|functions|storage)\/v1\//.test(request.url())) asked.push(request.url())
  })
  const started = performance.now()
  await page.reload()
  await figures.waitFor()
  const ready = performance.now() - started
  // The time is already taken; this wait only lets requests that start late be counted as well.
  await page.waitForLoadState('networkidle')
  report('Home of a company of ten years, from the reload on', milliseconds(ready), 'within 0.4 s')
  report('  questions to the service', `${asked.length}`)
  await app.close()
}
