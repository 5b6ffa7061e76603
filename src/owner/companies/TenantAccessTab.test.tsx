/*
 * Checks how long a temporary password stays on screen, with a fake clock and a server call that
 * answers at once with a fixed password. Each test starts from a freshly shown tab whose hiding is
 * switched on.
 */
import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import { callFunction } from '../../foundation/backend/callFunction'
import { TenantAccessTab } from './TenantAccessTab'

vi.mock('../../foundation/backend/callFunction', () => ({ callFunction: vi.fn() }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(callFunction).mockResolvedValue({ answer: { temp_password: 'k7mq-4xnp' } })
  show(<TenantAccessTab email="huda@najd.test" />)
})
afterEach(() => vi.useRealTimers())

async function generate() {
  click('reset-start')
  // The awaited act lets the mocked answer arrive and the password be drawn before the test goes
  // on.
  await act(async () => click('reset-go'))
}
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000))
const shown = () => screen.queryByTestId('temp-pw')?.textContent ?? null

// 5 seconds leave 15, the 60 paused ones take none, 14 more leave 1, and the last one wipes it.
test('the password leaves the screen after 20 seconds, which stop while it is to stay', async () => {
  await generate()
  await pass(5)
  click('reveal20')
  await pass(60)
  expect(shown()).toBe('k7mq-4xnp')
  click('reveal20')
  await pass(14)
  expect(shown()).toBe('k7mq-4xnp')
  await pass(1)
  expect([shown(), screen.queryByTestId('temp-wiped')]).toEqual([null, expect.anything()])
})

// A password made while hiding is off starts with 0 seconds, so switching it on wipes it
// immediately.
test('one that was to stay is gone by a press, or at once when it is to hide by itself', async () => {
  click('reveal20')
  await generate()
  click('temp-hide')
  expect([shown(), screen.queryByTestId('temp-wiped')]).toEqual([null, null])
  await generate()
  click('reveal20')
  expect([shown(), screen.queryByTestId('temp-wiped')]).toEqual([null, expect.anything()])
})
