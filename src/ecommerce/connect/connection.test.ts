/*
 * Pins the exact output of the code samples, the connection checklist and the developer brief. The
 * tests pass in small literals and compare whole strings or ordered lists, so a moved line break
 * or a reordered step fails here. The first two tests call pure functions, while the brief has to
 * be imported after a global is stubbed.
 */
import { expect, test, vi } from 'vitest'
import { apiCodeSample } from './apiCodeSample'
import { connectionChecklist } from './connectionChecklist'

test('samples are calls that can be pasted', () => {
  const base = 'https://x.test/ecom-api'
  // Without a fourth argument the sample carries the placeholder YOUR_KEY.
  expect(apiCodeSample('ping', 'curl', base)).toBe(`curl "${base}/ping" \\\n  -H "x-api-key: YOUR_KEY"`)
  expect(apiCodeSample('status', 'python', base, 'secret').split('\n')).toEqual([
    'import os, requests',
    `r = requests.post("${base}/order-status",`,
    '  headers={"x-api-key": os.environ["NAVO_KEY"]},',
    '  json={',
    '    "external_id": "W-1001",',
    '    "payment": { "status": "paid", "method": "card", "gateway": "tap", "amount": 1150, "reference": "ch_123", "fee": 25 }',
    '  })',
    'print(r.status_code, r.json())',
  ])
  // 'toString' is a name that plain objects inherit, so a bare lookup by language would find a
  // function there. Joining both results checks the unknown sample and the unknown language at
  // once.
  expect(apiCodeSample('refund', 'curl', base) + apiCodeSample('ping', 'toString', base)).toBe('')
})

test('the steps of a connection tick by what its calls left behind', () => {
  const now = new Date('2026-05-01T12:00:00Z')
  const store = { id: 's', status: 'active', track_enabled: false, env: 'test' } as const
  const key = { store_id: 's', active: true, expires_at: null, last_used_at: '2026-05-01' }
  const call = (store_id: string, action: string, outcome: 'ok' | 'duplicate' | 'rejected') => ({
    ...{ store_id, action, outcome },
  })
  // The parameter types are those of connectionChecklist without the store, so they follow its
  // signature. The store and the clock stay fixed, and the ticked keys come back in step order.
  const done = (
    ...[keys, listings, log]: Parameters<typeof connectionChecklist> extends [unknown, ...infer R] ? R : never
  ) =>
    connectionChecklist(store, keys, listings, log, now)
      .steps.filter(step => step.done)
      .map(step => step.key)

  // The key ran out at 11:00 and now is 12:00, so neither 'key' nor 'ping' ticks, although
  // last_used_at is set.
  expect(done([{ ...key, expires_at: '2026-05-01T11:00:00Z' }], [], [])).toEqual(['store'])
  expect(done([{ ...key, store_id: 'other' }], [{ store_id: 's', published: false }], [])).toEqual(['store'])
  // The accepted order belongs to another store, so 'order' ticks through the duplicate alone; the
  // rejected status leaves 'payment' open.
  const log = [call('other', 'order', 'ok'), call('s', 'order', 'duplicate'), call('s', 'order_status', 'rejected')]
  expect(done([key], [{ store_id: 's', published: true }], log)).toEqual(['store', 'key', 'products', 'ping', 'order'])
})

test('the brief tells of the tracking line only once there is one', async () => {
  // Has to come before the import below: storeBrief loads trackingLine, which builds its addresses
  // from backendAddress while it loads.
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url: '' } })
  const { storeBrief } = await import('./storeBrief')
  const store = { name: 'Cups', base: 'https://x.test' }
  const plain = storeBrief(store, 'en').split('\n')
  expect(plain.slice(0, 3)).toEqual(['Connect the store "Cups" to NAVO', '', 'Base address: https://x.test'])
  const tracked = storeBrief({ ...store, script: 'https://x.test/t.js', token: 'abc' }, 'ar').split('\n')
  expect(tracked).toContain('<script src="https://x.test/t.js" data-token="abc" defer></script>')
  // The tracking part adds three entries: its heading, the script line and the separator after
  // them.
  expect(tracked.length).toBe(plain.length + 3)
  vi.unstubAllGlobals()
})
