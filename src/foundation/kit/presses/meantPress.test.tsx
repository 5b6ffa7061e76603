import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { beginStep, isMeant } from './meantPress'

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML = '<button id="approve"></button><button id="next"></button>'
})
afterEach(() => vi.useRealTimers())

const fire = (type: string, clientX: number, clientY: number, on = 'approve') =>
  document.getElementById(on)?.dispatchEvent(new MouseEvent(type, { clientX, clientY, bubbles: true }))
const press = (clientX: number, clientY: number, detail = 1, timeStamp = performance.now()) =>
  isMeant({ detail, isTrusted: true, clientX, clientY, timeStamp })

/** Somebody presses a button at 100, 100, and its step takes a while. */
function step(milliseconds: number) {
  fire('mousemove', 100, 100)
  fire('mousedown', 100, 100)
  const end = beginStep()
  vi.advanceTimersByTime(milliseconds)
  end()
}

test.each([
  ['the second press of a double click', 900, () => press(100, 100, 2), false],
  ['an impatient press of what has just taken the place of a slow step', 300, () => press(104, 98), false],
  ['one that a busy page hears late', 900, () => press(100, 100, 1, performance.now() - 800), false],
  ['a press there that had time to look', 600, () => press(100, 100), true],
  ['a quick press of another record', 100, () => press(100, 140), true],
  ['a key right after the step', 0, () => press(0, 0, 0), true],
])('%s', (_, wait, pressed, meant) => {
  step(2000)
  vi.advanceTimersByTime(wait)
  expect(pressed()).toBe(meant)
})

test('a record that moves under the resting pointer isn’t meant, one that the pointer goes to is', () => {
  step(200)
  fire('mousemove', 100, 140)
  vi.advanceTimersByTime(400)
  // The list closes up, and the pointer stays where it is.
  fire('mouseover', 100, 140, 'next')
  vi.advanceTimersByTime(200)
  expect(press(100, 140)).toBe(false)
  fire('mouseover', 100, 180)
  fire('mousemove', 100, 180)
  expect(press(100, 180)).toBe(true)
})
