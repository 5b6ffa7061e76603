/*
 * Runs the app lock against the platform's real hashing and storage, with a clock the tests set by
 * hand. The PIN tests drive setAppPin and checkAppPin and read the counters in between. The
 * biometric test puts a fake native plugin in place, and the last one renders useAppLock and plays
 * the app going away and coming back. State passes between calls through localStorage, so it is
 * emptied after each test.
 */
import { webcrypto } from 'node:crypto'
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playWrapper } from '../native/falseWrapper'
import {
  checkAppPin,
  clearAppLock,
  enableLockBiometric,
  lockSecondsLeft,
  lockStatus,
  pinAttemptsLeft,
  setAppPin,
  unlockWithBiometric,
} from './appLock'
import { useAppLock } from './useAppLock'

beforeEach(() => {
  // Only Date is faked. Starting at 0 makes a wait end at exactly 300_000.
  vi.useFakeTimers({ toFake: ['Date'], now: 0 })
  // The tests' page has none that hashes.
  vi.stubGlobal('crypto', webcrypto)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('five wrong PINs cost five minutes, in which even the right one is not looked at; ten the binding', async () => {
  expect(await setAppPin('123')).toBe(false)
  // The refused PIN stored nothing, and without a lock whatever is typed passes.
  expect(await checkAppPin('anything')).toBe('ok')
  await setAppPin('2468')
  const tryWrong = async () => [await checkAppPin('1111'), pinAttemptsLeft()]
  for (const left of [4, 3, 2, 1]) expect(await tryWrong()).toEqual(['bad', left])
  expect(await checkAppPin('1111')).toBe('wait')
  expect(lockSecondsLeft()).toBe(300)
  expect(await checkAppPin('2468')).toBe('wait')

  // The wait is over at its very last millisecond, but the five failures still count: the next
  // wrong PIN is the sixth, which again leaves four.
  vi.setSystemTime(300_000)
  for (const left of [4, 3, 2, 1]) expect(await tryWrong()).toEqual(['bad', left])
  expect(await checkAppPin('1111')).toBe('wiped')
})

test('the right PIN forgives the wrong ones, and one that is set anew does so too', async () => {
  await setAppPin('2468')
  await checkAppPin('1111')
  expect(await checkAppPin('2468')).toBe('ok')
  expect(pinAttemptsLeft()).toBe(5)
  await checkAppPin('1111')
  await setAppPin('135790')
  expect(pinAttemptsLeft()).toBe(5)
  expect(await checkAppPin('2468')).toBe('bad')
  clearAppLock()
  expect(lockStatus()).toEqual({ enabled: false, bio: false })
})

test("the phone's own check opens the app during a wait, if it holds", async () => {
  const confirm = vi.fn(async () => {})
  const endWrapper = playWrapper({ NavoBio: { confirm } })
  expect(await enableLockBiometric()).toBe(false)
  await setAppPin('2468')
  expect(await enableLockBiometric()).toBe(true)
  for (let tries = 0; tries < 5; tries++) await checkAppPin('1111')
  // Rejects one call; the next falls back to the function above, which resolves.
  confirm.mockRejectedValueOnce(new Error('cancelled'))
  expect(await unlockWithBiometric()).toBe(false)
  expect(lockSecondsLeft()).toBe(300)
  expect(await unlockWithBiometric()).toBe(true)
  expect(lockSecondsLeft()).toBe(0)
  endWrapper()
})

test.each([
  ['a minute', 60_000, false],
  ['longer', 61_000, true],
])('an app that was put aside for %s', async (_, away, expected) => {
  await setAppPin('2468')
  const { result } = renderHook(useAppLock)
  expect(result.current[0]).toBe(true)
  act(() => result.current[1]())

  const turn = (hidden: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    act(() => void document.dispatchEvent(new Event('visibilitychange')))
  }
  // Hidden at 0 and back at 60_000 is exactly the limit and stays open; 61_000 is past it.
  turn(true)
  vi.setSystemTime(away)
  turn(false)
  expect(result.current[0]).toBe(expected)
})
