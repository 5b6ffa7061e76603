/*
 * Plays a talk against a fake callMobileApi: loading a thread answers at once with an empty talk,
 * while any other call hangs until the test gives its reply. That gap lets the tests type while a
 * message is on its way. They compare the ids of messages sent again, and check what is left in
 * the field and that a hidden page asks for nothing.
 */
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { ChatThread } from './ChatThread'

/** What was asked for, and how the sending of a message ends. */
const asked: { action: string; id?: string; body?: string }[] = []
/**
 * Resolves the latest hanging call; it is set only once a message has been sent.
 */
let answer: (reply: { ok: boolean; error?: string }) => void
vi.mock('../callMobileApi', () => ({
  callMobileApi: (action: string, params: object) => {
    asked.push({ action, ...params })
    if (action === 'thread') return Promise.resolve({ ok: true, name: 'Omar', items: [] })
    return new Promise(done => {
      answer = done
    })
  },
}))
// The tests' page has no scrolling, and the thread scrolls as soon as it is shown.
Element.prototype.scrollIntoView = () => {}

beforeEach(() => {
  asked.length = 0
  localStorage.clear()
})

async function open() {
  const view = show(
    <ChatThread
      peer={{ peer_id: 'omar', name: 'Omar' }}
      onBack={() => {}}
      onAuthFail={() => {}}
      onChanged={() => {}}
    />,
  )
  // Lets the first load and its state changes finish.
  await act(async () => {})
  return view
}
/** Presses "send", and gives the id under which the message went. */
async function send(reply: Parameters<typeof answer>[0], meanwhile?: string) {
  click('chat-send')
  const { id } = asked.findLast(({ action }) => action === 'send') ?? {}
  // Typed before the answer arrives, as somebody would who goes on writing.
  if (meanwhile) type('chat-text', meanwhile)
  await act(async () => answer(reply))
  return id
}
const LOST = { ok: false, error: 'network' }

test('a message whose answer got lost is the same one until somebody types anew, also in the same words', async () => {
  const { unmount } = await open()
  type('chat-text', 'yes')
  const first = await send(LOST)
  unmount()
  await open()
  expect([typeof first, await send(LOST)]).toEqual(['string', first])
  // Emptying the field and typing the same word is a new message, so the id must differ.
  type('chat-text', '')
  type('chat-text', 'yes')
  const second = await send({ ok: true })
  type('chat-text', 'yes')
  expect(new Set([first, second, await send({ ok: true })]).size).toBe(3)
})

test.each([
  ['hello, and bye', ', and bye'],
  ['something else', 'something else'],
])('what is typed while a message is on its way stays: %s', async (typed, left) => {
  const { unmount } = await open()
  type('chat-text', 'hello')
  await send({ ok: true }, typed)
  expect(field('chat-text').value).toBe(left)
  // Opening it again shows that the rest was kept in the draft, not just in the field.
  unmount()
  await open()
  expect(field('chat-text').value).toBe(left)
})

test('a talk that nobody sees is not read', async () => {
  const isSeen = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  await open()
  expect(asked).toEqual([])
  isSeen.mockReturnValue('visible')
  // Coming back into view loads at once, without waiting for the timer.
  await act(async () => document.dispatchEvent(new Event('visibilitychange')))
  expect(asked).toMatchObject([{ action: 'thread' }])
  expect(screen.getByText('ابدأ المحادثة')).toBeTruthy()
  isSeen.mockRestore()
})
