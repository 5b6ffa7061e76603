import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'

let backend: TestBackend
let page: typeof import('../../../src/foundation/backend/client') & typeof import('../../../src/owner/readWholeTable')

beforeAll(async () => {
  backend = await testBackend()
  const { url, anonKey } = backend
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url, anonKey } })
  page = {
    ...(await import('../../../src/foundation/backend/client')),
    ...(await import('../../../src/owner/readWholeTable')),
  }
  const { data } = await page.supabase.auth.signUp({ email: 'boss@operator.test', password: 'correct horse' })
  await backend.db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [data.user!.id])
  await backend.db.exec(
    "insert into auth.users (email) select 'owner' || n || '@company.test' from generate_series(1, 2499) as n",
  )
})
afterAll(async () => {
  vi.restoreAllMocks()
  await page.supabase.auth.signOut()
  await backend.close()
})

test('a table of several pages is read whole, also while rows disappear, or not at all', async () => {
  expect(new Set((await page.readWholeTable('tenant_companies')).map(({ id }) => id)).size).toBe(2500)

  const answer = globalThis.fetch
  let pages = 0
  const between = vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    // The first ten, which were read by then.
    if (++pages === 2)
      await backend.db.exec(
        'delete from tenant_companies where id in (select id from tenant_companies order by id limit 10)',
      )
    return answer(...request)
  })
  expect(await page.readWholeTable('tenant_companies')).toHaveLength(2500)

  pages = 0
  between.mockImplementation(async (...request) =>
    ++pages === 2 ? Response.json({ message: 'too busy' }, { status: 500 }) : answer(...request),
  )
  await expect(page.readWholeTable('tenant_companies')).rejects.toMatchObject({ message: 'too busy' })
})
