import { join } from 'node:path'
import { build } from 'esbuild'
import type { Browser, Page } from 'playwright-core'
import type { Backend } from '../backend/server'

/** Opens a screen of tests/pages, which isn't part of the product, at the backend's own address. */
export async function openTestPage(
  browser: Browser,
  { url, anonKey }: Pick<Backend, 'url' | 'anonKey'>,
  name: string,
): Promise<Page> {
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, 'pages', name)],
    bundle: true,
    write: false,
    jsx: 'automatic',
    define: { 'import.meta.env': '{}' },
  })
  const page = await browser.newPage()
  await page.addInitScript(`window.__NAVO_BACKEND__ = ${JSON.stringify({ url, anonKey })}`)
  await page.route(`${url}/`, route => route.fulfill({ contentType: 'text/html', body: '<body></body>' }))
  await page.goto(url)
  // Modules run on their own time.
  await page.addScriptTag({ content: `${outputFiles[0].text}\ndocument.body.id = 'ready'`, type: 'module' })
  await page.locator('#ready').waitFor({ state: 'attached' })
  return page
}
