/*
 * Checks that the settings hook asks again after an outage and then stores the answer.
 */
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { publisherStore } from './publisher'
import { usePlatformSettings } from './usePlatformSettings'

/**
 * Hoisted because the mock below is moved above the imports. Each request takes one answer: first
 * a failed fetch, then the record.
 */
const answers = vi.hoisted(() => [
  { data: null, error: { message: 'TypeError: Failed to fetch', code: '' } },
  { data: { publisher_info: { vat_effective: '2026-06-15' } }, error: null },
])
vi.mock('../backend/client', () => ({
  supabase: { rpc: () => ({ maybeSingle: async () => answers.shift() }) },
}))

test('the day since which VAT is charged is asked for until it is known', async () => {
  vi.useFakeTimers()
  renderHook(() => usePlatformSettings('visitor'))
  // Long enough for the retry, which comes 5000 ms after the failure.
  await vi.advanceTimersByTimeAsync(10_000)
  expect([publisherStore.get().currentPublisherInfo.vat_effective, answers.length]).toEqual(['2026-06-15', 0])
  vi.useRealTimers()
})
