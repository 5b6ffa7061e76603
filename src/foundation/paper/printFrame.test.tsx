import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { printHtmlInFrame } from './printFrame'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('each document prints in a frame of its own, which keeps neither place nor keys even when printing fails', () => {
  const field = document.createElement('input')
  document.body.append(field)
  field.focus()
  vi.spyOn(window, 'focus').mockImplementation(() => {})
  const printed: unknown[] = []
  const frames = () => [...document.querySelectorAll('iframe')]
  for (const label of ['first', 'second']) {
    printHtmlInFrame(`<p>${label}</p>`)
    const frame = frames().at(-1)!
    const { contentWindow } = frame
    contentWindow!.focus = () => frame.focus()
    contentWindow!.print = () => {
      expect(document.activeElement).toBe(frame)
      printed.push(contentWindow!.document.body.textContent)
      throw new Error('blocked')
    }
  }
  expect(() => vi.advanceTimersByTime(300)).toThrow('blocked')
  expect(printed).toEqual(['first', 'second'])
  expect(document.activeElement).toBe(field)
  vi.advanceTimersByTime(9 * 60_000)
  expect(frames()).toHaveLength(2)
  vi.advanceTimersByTime(60_000)
  expect(frames()).toEqual([])
})
