/*
 * Works the scheduling form as a user would, with a fixed clock and with fetch replaced by an
 * answer chosen for each case. The table covers what the generate button leaves in the link field
 * and what the form then says; the last test covers which links are refused and what reaches
 * onSave.
 */
import { screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { MeetingScheduler } from './MeetingScheduler'

afterEach(() => vi.unstubAllGlobals())

/** By the service: the device's clock can be wrong. */
const NOW = '2026-10-01T10:00:20.000Z'

/**
 * The answer is a function, so each request gets a fresh Response, and a throw inside the async
 * mock becomes a rejected promise, as when the network is down.
 */
function open(answer: () => Response) {
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => answer()),
  )
  const onSave = vi.fn(async () => true)
  const me = { name: 'Huda', isAdmin: false, views: ['sales'] }
  show(<MeetingScheduler me={me} clock={() => Date.parse(NOW)} onSave={onSave} onClose={vi.fn()} />)
  return onSave
}
/**
 * The status is the same for each refusal, because the code in the body picks the message.
 */
const refuse = (error: string) => () => Response.json({ error }, { status: 429 })
const offline = () => {
  throw new TypeError('Failed to fetch')
}
const ROOM = /^https:\/\/meet\.jit\.si\/NAVO-[0-9a-f]{20}$/

// Jitsi falls back to a room of its own unless the daily limit is reached; Zoom has no fallback,
// so its field stays empty. The 'meet' case sends no request at all.
test.each([
  ['a made link', 'zoom', () => Response.json({ link: 'https://zoom.us/j/1' }), /^https:\/\/zoom\.us\/j\/1$/, ''],
  ['no connection, but a room needs none', 'jitsi', offline, ROOM, ''],
  ['a failure, but a room needs nobody', 'jitsi', refuse('failed'), ROOM, ''],
  ['too many for a day', 'jitsi', refuse('daily_limit'), /^$/, 'daily limit'],
  ['no account with Zoom', 'zoom', refuse('zoom_not_configured'), /^$/, 'not set up'],
  ['a failure of Zoom', 'zoom', refuse('failed'), /^$/, 'could not be generated'],
  ['a service that makes none', 'meet', offline, /^$/, 'paste its link here'],
])('the link of a meeting: %s', async (_, provider, answer, link, told) => {
  open(answer)
  type('mt-provider', provider)
  click('gen-link')
  // The button is disabled while a request runs, so its return marks the end of the attempt.
  await waitFor(() => expect(field('gen-link').disabled).toBe(false))
  expect(field('mt-link').value).toMatch(link)
  expect(screen.getByTestId('meeting-form').textContent).toContain(told)
})

test('a meeting is published with a link of a known service, for the rooms of whoever calls it', async () => {
  const onSave = open(offline)
  const audiences = [...field('mt-audience').querySelectorAll('option')].map(({ value }) => value)
  expect(audiences).toEqual(['all', 'dept:sales'])
  type('mt-title', ' Stock ')
  // An emergency starts at the clock's present, so the saved start keeps the 20 seconds that a
  // start field would drop.
  click('mt-emergency')
  for (const link of ['', 'javascript:alert(1)', 'https://zoom.us.evil.example/j/1']) {
    type('mt-link', link)
    click('mt-save')
    expect(field('mt-error').textContent).toContain('must be https')
  }
  type('mt-link', ' https://meet.google.com/abc ')
  click('mt-save')
  await waitFor(() => expect(onSave).toHaveBeenCalledOnce())
  expect(onSave.mock.lastCall).toMatchObject([
    {
      title: 'Stock',
      link: 'https://meet.google.com/abc',
      duration_min: 30,
      emergency: true,
      starts_at: NOW,
    },
  ])
})
