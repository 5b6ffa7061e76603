import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { printHtmlInFrame } from './printFrame'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('each document prints in a frame of its own, which goes away even when printing fails', () => {
  const printed: unknown[] = []
  const frames = () => [...document.querySelectorAll('iframe')]
  for (const label of ['first', 'second']) {
    printHtmlInFrame(`<p>${label}</p>`)
    const { contentWindow } = frames().at(-1)!
    contentWindow!.focus = () => {}
    contentWindow!.print = () => {
      printed.push(contentWindow!.document.body.textContent)
      throw new Error('blocked')
    }
  }
  expect(() => vi.advanceTimersByTime(300)).toThrow('blocked')
  expect(printed).toEqual(['first', 'second'])
  vi.advanceTimersByTime(9 * 60_000)
  expect(frames()).toHaveLength(2)
  vi.advanceTimersByTime(60_000)
  expect(frames()).toEqual([])
})
