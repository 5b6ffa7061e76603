/*
 * Checks from which number of invoices on the server pages the list, and how its filter becomes
 * arguments. Stored values that aren't above zero fall back to 1000, as does x, which turns into
 * NaN.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { pageFilterParams, SERVER_PAGE_SIZE, serverPageThreshold } from './invoicePaging'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['200', 200],
  ['0', 1000],
  ['-5', 1000],
  ['x', 1000],
  [null, 1000],
])('with %j stored, the server pages from %s invoices on', (stored, threshold) => {
  // Stands in for the browser's storage until afterEach removes it.
  vi.stubGlobal('localStorage', { getItem: () => stored })
  expect(serverPageThreshold()).toBe(threshold)
})

test('empty filters are sent as null, and the caller adds its own', () => {
  const filter = { range: { from: '2026-01-01', to: '' }, party: '', q: 'x', status: '', method: null }
  expect(pageFilterParams(filter, { p_limit: SERVER_PAGE_SIZE })).toEqual({
    p_from: '2026-01-01',
    p_to: null,
    p_party: null,
    p_q: 'x',
    p_status: null,
    p_method: null,
    p_limit: 50,
  })
})
