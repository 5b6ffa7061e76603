import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { handleFunctions } from '../backend/functions'
import { type TestBackend, testBackend } from '../backend/testing'

const functionsDir = join(import.meta.dirname, 'functions')
const names = readdirSync(functionsDir, { withFileTypes: true })
  .filter(entry => entry.isDirectory() && !entry.name.startsWith('_'))
  .map(({ name }) => name)

let backend: TestBackend
let authorization: string
const jwtSecret = crypto.randomUUID()

beforeAll(async () => {
  backend = await testBackend({ secret: jwtSecret })
  const owner = await backend.owner()
  await backend.db.query("insert into platform_owners select id, 'primary' from auth.users")
  // Nobody asks the providers of rates.
  await backend.db.query(`insert into app.market_calls
    select kind, now() + interval '1 day' from unnest('{metals,currencies}'::text[]) as kind`)
  authorization = `Bearer ${(await owner.auth.getSession()).data.session?.access_token}`
})
afterAll(() => backend.close())

const context = () => ({
  ...{ functionsDir, jwtSecret, url: backend.url, anonKey: backend.anonKey, serviceKey: backend.serviceKey },
  log: console.error,
})

/** Where a function reads what it is sent. */
const PATHS: Record<string, string> = { 'ecom-api': '/orders', 'ecom-track': '/event' }

/** A call whose length no header says, which goes on for a megabyte if it is let. */
async function send(name: string, piece: string, ending = '') {
  let sent = 0
  const body = new ReadableStream({
    pull(stream) {
      if (sent >= 1_000_000) {
        stream.enqueue(new TextEncoder().encode(ending))
        return stream.close()
      }
      stream.enqueue(new TextEncoder().encode(piece))
      sent += piece.length
    },
  })
  const request = new Request(`${backend.url}/functions/v1/${name}${PATHS[name] ?? ''}`, {
    ...{ method: 'POST', headers: { authorization, origin: 'https://shop.example.com' }, body },
    ...{ duplex: 'half' },
  })
  const response = await handleFunctions(request, context())
  return { sent, response }
}

test('what functions ask by the secret key no user can ask', async () => {
  const files = readdirSync(functionsDir, { recursive: true, encoding: 'utf8' }).filter(file => file.endsWith('.ts'))
  const sources = files.map(file => readFileSync(join(functionsDir, file), 'utf8')).join('')
  // `caller` asks with the rights of whoever called.
  const words = sources.replace(/\bcaller\s*\.rpc\('\w+'/g, '').matchAll(/'(\w+)'/g)
  const { rows } = await backend.db.query<{ name: string; open: boolean }>(
    `select proname as name, has_function_privilege('authenticated', oid, 'execute') as open
     from pg_proc where pronamespace = 'public'::regnamespace and proname = any ($1)`,
    [[...words].map(([, word]) => word)],
  )
  expect(rows.length).toBeGreaterThan(40)
  // For a user it follows the market in his own company, and for the database in all of them.
  expect(rows.filter(({ open }) => open).map(({ name }) => name)).toEqual(['ecom_follow_market'])
})

test.each(names.filter(name => name !== 'market-rates'))('%s reads no more than it takes', async name => {
  const { sent, response } = await send(name, ' '.repeat(10_000), '{}')
  expect(sent).toBeLessThan(200_000)
  const answer = response.status < 400 ? await response.json() : {}
  expect(answer.error ?? response.status).toSatisfy(refusal => refusal === 'unauthorized' || refusal >= 400)
})

test.each([
  [
    'the new keys',
    { SUPABASE_SECRET_KEYS: '{"default": "sb_secret_1"}', SUPABASE_SERVICE_ROLE_KEY: 'old' },
    'sb_secret_1',
  ],
  ['the key of an older project', { SUPABASE_SERVICE_ROLE_KEY: 'old' }, 'old'],
])('functions work by %s', async (_, settings: Record<string, string>, key) => {
  vi.stubGlobal('Deno', {
    env: { get: (name: string) => ({ SUPABASE_URL: 'http://service.test', ...settings })[name] },
  })
  const fetched = vi.fn(async (..._call: Parameters<typeof fetch>) => Response.json([]))
  vi.stubGlobal('fetch', fetched)
  const { clientFor } = await import('./functions/_shared/serveUsers')
  await clientFor('secret').from('customers').select()
  vi.unstubAllGlobals()
  expect(new Headers(fetched.mock.calls[0][1]?.headers).get('apikey')).toBe(key)
})
