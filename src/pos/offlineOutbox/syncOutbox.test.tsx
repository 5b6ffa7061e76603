import { beforeEach, expect, test, vi } from 'vitest'
import { emptyCart } from './cart'
import { uploadMessages } from './messages'
import {
  enqueueSale,
  nextProvisionalNumber,
  offlineStockShortfall,
  outboxSummary,
  posDeviceId,
  readOutbox,
} from './outbox'
import type { PosCheckoutPayload } from './posInvoice'
import { type CheckoutAnswer, type CheckoutError, isTransientError, syncOutbox } from './syncOutbox'

// In a browser without a database of its own and without locks.

const items = [{ item_code: 'A', qty: 2 }]
const sale = (key: string, shift_id = 's') =>
  ({
    idem_key: key,
    shift_id,
    invoice: { total: 10.1, items },
    receipt: { cashier: 'Noor' },
  }) as unknown as PosCheckoutPayload
const keep = (key: string, shift?: string) => enqueueSale('t', sale(key, shift), nextProvisionalNumber('t'))

/** Sends all that waits to a server that gives these answers, by the key of the sale; any other sale it books. */
const upload = (answers: Record<string, CheckoutError> = {}) =>
  syncOutbox('t', async ({ idem_key }): Promise<CheckoutAnswer> => {
    const error = answers[idem_key]
    return error ? { error } : { data: { invoice: { number: `INV-${idem_key}` }, replayed: idem_key === 'b' } as never }
  })

beforeEach(() => {
  localStorage.clear()
})

test.each<[CheckoutError | null, boolean]>([
  [null, false],
  [{ message: 'Failed to fetch' }, true],
  [{ message: 'Bad gateway', status: 502 }, true],
  [{ message: 'odd', status: 400 }, false],
  [{ message: 'pos_checkout:bad_line', status: 503 }, false],
  [{ message: 'odd', code: 'P0001', status: 500 }, false],
  [{ message: 'null value', code: '23502', status: 400 }, false],
  [{ message: 'Could not find the function', code: 'PGRST202', status: 404 }, false],
  // None of these says anything about the sale.
  [{ message: 'JWT expired', code: 'PGRST301', status: 401 }, true],
  [{ message: 'permission denied for function pos_checkout', code: '42501', status: 401 }, true],
  [{ message: 'no connection to the database', code: 'PGRST000', status: 503 }, true],
  [{ message: 'no schema cache', code: 'PGRST002', status: 503 }, true],
  [{ message: 'deadlock detected', code: '40P01', status: 500 }, true],
  [{ message: 'could not serialize access', code: '40001', status: 500 }, true],
])('%j is worth trying again: %j', (error, expected) => {
  expect(isTransientError(error)).toBe(expected)
})

test('a sale that is kept twice waits once', async () => {
  expect([await keep('a'), await keep('a')]).toEqual([true, true])
  expect(readOutbox('t')).toMatchObject([
    { key: 'a', provisional_no: `OFF-${posDeviceId()}-0001`, status: 'pending', payload: { offline: true } },
  ])
})

test('without a network the rest waits in its order', async () => {
  for (const key of ['a', 'b', 'c']) await keep(key)
  const result = await upload({ b: { message: 'Failed to fetch' } })
  expect(result).toMatchObject({ done: [{ key: 'a', number: 'INV-a' }], stopped: true, signedOut: false, left: 2 })
  expect(readOutbox('t').map(({ key, tries }) => [key, tries])).toEqual([
    ['b', 1],
    ['c', 0],
  ])
  const rest = await upload()
  expect(rest.done.map(({ key, replayed }) => [key, replayed])).toEqual([
    ['b', true],
    ['c', false],
  ])
  expect(uploadMessages(rest, 'en')).toEqual([
    { kind: 'success', text: '2 sales uploaded; stock and accounts updated.' },
  ])
})

test('a refused sale is set aside and the others go on; one that was given up is forgotten', async () => {
  for (const key of ['a', 'b', 'c', 'd']) await keep(key, key)
  const result = await upload({
    b: { message: 'pos_checkout:unknown_item', code: 'P0001' },
    d: { message: 'pos_checkout:written_off', code: 'P0001' },
  })
  expect(result).toMatchObject({ stopped: false, attention: 1, left: 1 })
  expect(readOutbox('t')).toMatchObject([{ key: 'b', status: 'attention', last_error: 'unknown_item', tries: 1 }])
  expect(outboxSummary('t', 'b')).toEqual({ count: 1, pending: 0, attention: 1, total: 10.1 })
  expect(outboxSummary('t', 'a').count).toBe(0)
  // It isn't sent again by itself.
  expect(await upload()).toMatchObject({ done: [], attention: 1, left: 1 })
})

test('a sale at which the server breaks every time doesn’t hold up the others for good', async () => {
  for (const key of ['a', 'b']) await keep(key)
  const broken = { message: 'internal error', code: 'XX000', status: 500 }
  const passes: number[] = []
  do passes.push((await upload({ a: broken })).left)
  while (passes.at(-1) === 2 && passes.length < 100)
  expect(passes.length).toBeGreaterThan(10)
  expect(readOutbox('t')).toMatchObject([{ key: 'a', status: 'attention' }])
})

test.each([
  ['nobody is signed in', { message: 'JWT expired', code: 'PGRST301', status: 401 }],
  ['somebody from another office is', { message: 'not_allowed', code: '42501', status: 403 }],
])('while %s, all sales wait', async (_, error) => {
  for (const key of ['a', 'b']) await keep(key)
  expect(await upload({ a: error })).toMatchObject({ done: [], stopped: true, signedOut: true, attention: 0, left: 2 })
  expect(readOutbox('t')[0].status).toBe('pending')
})

test.each(['other_cashier', 'shift_long_closed'])('sales for somebody else (%s) hold up nobody', async code => {
  for (const key of ['a', 'b', 'c']) await keep(key, key === 'c' ? 'mine' : 'of Noor')
  const asked: string[] = []
  const result = await syncOutbox('t', async ({ idem_key, shift_id }) => {
    asked.push(idem_key)
    if (shift_id !== 'mine') return { error: { message: `pos_checkout:${code}`, code: 'P0001', status: 400 } }
    return { data: { invoice: { number: 'INV-c' } } as never }
  })
  expect(asked).toEqual(['a', 'c'])
  expect(readOutbox('t').map(({ status, tries, last_error }) => [status, tries, last_error])).toEqual([
    ['pending', 0, code],
    ['pending', 0, ''],
  ])
  expect(uploadMessages(result, 'en').map(({ kind }) => kind)).toEqual(['success'])
  expect(uploadMessages(result, 'en', true)[1].text).toMatch(/Sales of .*Noor.* wait on this device/)
})

test('what this device has sold is gone from its stock', async () => {
  await keep('a')
  const item = { id: '', code: 'A', name: '', barcode: '', sale_price: 1, qty: 3, tracking: null, asset_category: null }
  const cart = { ...emptyCart(), lines: [{ item_code: 'A', qty: 2 } as never] }
  expect(offlineStockShortfall('t', cart, [item])).toEqual([{ code: 'A', q: 2, have: 1 }])
  // A coffee never lay there.
  expect(offlineStockShortfall('t', cart, [{ ...item, qty: -3 }])).toEqual([])
})

test('storage that refuses is told', async () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(await keep('a')).toBe(false)
  vi.restoreAllMocks()
})
