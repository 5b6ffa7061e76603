/*
 * Checks that an accepted Jitsi link calls the room callback, that another accepted link opens
 * trimmed in a new tab, and that other links do neither.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { joinMeeting } from './joinMeeting'

afterEach(() => vi.restoreAllMocks())

// The last column is 'room' for the callback, an address for window.open, or null for neither.
test.each([
  ['jitsi', 'https://meet.jit.si/NAVO-1', 'room'],
  ['zoom', ' https://zoom.us/j/1 ', 'https://zoom.us/j/1'],
  ['jitsi', 'https://meet.jit.si.evil.example/NAVO-1', null],
  ['manual', 'javascript:alert(1)', null],
  ['meet', null, null],
] as const)('joining a %s meeting at %s opens %s', (provider, link, opened) => {
  const beside = vi.spyOn(window, 'open').mockReturnValue(null)
  const room = vi.fn()
  joinMeeting({ provider, link }, room)
  expect(room).toHaveBeenCalledTimes(opened === 'room' ? 1 : 0)
  expect(beside.mock.calls).toEqual(opened?.startsWith('https') ? [[opened, '_blank', 'noopener,noreferrer']] : [])
})
