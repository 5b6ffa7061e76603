/*
 * Builds a small site in a temporary folder, opens it once with openPages and calls the returned
 * function with Request objects, so no port is needed. The dist folder is deleted before the first
 * test runs, so whatever the tests receive must come from memory. They share this one handler and
 * cover content types, redirects, the injected backend settings, refusals, packing and caching.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openPages } from './pages'

let folder: string
let pages: Awaited<ReturnType<typeof openPages>>

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'pages-'))
  // Lies beside dist and not in it, so an address that climbed out of the folder would find it.
  await writeFile(join(folder, 'secret.txt'), 'not a page')
  const files = {
    'index.html': '<html><head><title>App</title></head></html>',
    'owner.html': '<head></head>Owner',
    'm/index.html': '<head></head>Mobile',
    'assets/app-1a2b.js': 'run()',
    'assets/photo-3c4d.png': 'png',
  }
  for (const [name, content] of Object.entries(files)) {
    // The '..' cancels the file's own name, so 'm/index.html' creates dist/m.
    await mkdir(join(folder, 'dist', name, '..'), { recursive: true })
    await writeFile(join(folder, 'dist', name), content)
  }
  pages = await openPages(join(folder, 'dist'), 'the-key')
  // As a later build does to one that still runs.
  await rm(join(folder, 'dist'), { recursive: true })
})
afterAll(() => rm(folder, { recursive: true }))

const get = (path: string, headers?: HeadersInit) => pages(new Request(`http://localhost${path}`, { headers }))

test.each([
  ['/', 'text/html; charset=utf-8', 'App'],
  ['/m/', 'text/html; charset=utf-8', 'Mobile'],
  ['/owner.html?workspace=1', 'text/html; charset=utf-8', 'Owner'],
  ['/assets/app-1a2b.js', 'text/javascript; charset=utf-8', 'run()'],
])('%s opens as %s', async (path, type, content) => {
  const response = await get(path)
  expect([response.status, response.headers.get('content-type')]).toEqual([200, type])
  expect(await response.text()).toContain(content)
})

test('a folder is found without its slash', async () => {
  const response = await get('/m?to=team')
  expect([response.status, response.headers.get('location')]).toEqual([301, '/m/?to=team'])
})

test('a page learns of its backend before its own scripts run', async () => {
  expect(await (await get('/')).text()).toMatch(/<head><script>window.__NAVO_BACKEND__=.*"the-key".*<title>/)
})

// The URL parser turns '/../secret.txt' into '/secret.txt', but leaves %2f and %5c encoded, so
// those names reach the lookup as written. '/owner' fails because no ending is added to a name.
test.each([
  '/secret.txt',
  '/../secret.txt',
  '/..%2fsecret.txt',
  '/assets/..%5c..%5c..%5csecret.txt',
  '/assets',
  '/owner',
  '/x',
])('%s is no page', async path => {
  expect((await get(path)).status).toBe(404)
})

test('a file is loaded once, and small', async () => {
  const asset = await get('/assets/app-1a2b.js', { 'accept-encoding': 'gzip, br' })
  expect(asset.headers.get('content-encoding')).toBe('br')
  expect(asset.headers.get('cache-control')).toContain('immutable')
  // A png is not on the list of packed types, so it comes plain although the request accepts br.
  expect((await get('/assets/photo-3c4d.png', { 'accept-encoding': 'br' })).headers.has('content-encoding')).toBe(false)

  const page = await get('/')
  expect(page.headers.get('cache-control')).toBe('no-cache')
  expect((await get('/', { 'if-none-match': page.headers.get('etag')! })).status).toBe(304)
})
