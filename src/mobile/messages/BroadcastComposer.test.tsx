/*
 * Drives the circular's form through the screen, with callOnce replaced by a fake that records
 * targets and ids and answers as the test has set. The tests follow the stored draft over
 * unmounting: which target it falls back to, when its id stays, and whether its text is kept.
 */
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { BroadcastComposer, type BroadcastScope } from './BroadcastComposer'

const sent: unknown[] = []
/**
 * Isn't emptied between tests, so read it from its end.
 */
const ids: unknown[] = []
let isAnswered = true
let reached: { recipients: number; no_phone?: number }
vi.mock('../callOnce', () => ({
  async callOnce(_: string, { target }: { target: string }, id: string) {
    sent.push(target)
    ids.push(id)
    return isAnswered ? { ok: true, ...reached } : { ok: false, error: 'network' }
  },
}))
beforeEach(() => {
  sent.length = 0
  isAnswered = true
  reached = { recipients: 3 }
  localStorage.clear()
})

const open = (scope: BroadcastScope['scope']) =>
  show(
    <BroadcastComposer
      scope={{ scope, department: 'Sales', departments: ['Sales', 'Stores'] }}
      onBack={() => {}}
      onAuthFail={() => {}}
    />,
  )
/**
 * Waits for the text about three employees, so it fits only the default reply.
 */
async function send() {
  type('cast-body', 'Closed tomorrow')
  click('cast-send')
  await act(async () => {})
  await screen.findByText('أُرسل التعميم إلى 3 موظفين.')
}

test('a circular goes to whom the screen names, and the next one to the own department first', async () => {
  const { unmount } = open('all')
  type('cast-target', 'all')
  await send()
  // Success has cleared the draft, and with it the choice of the whole company.
  expect(field('cast-target').value).toBe('dept')
  type('cast-target', 'Stores')
  unmount()
  // The office has narrowed the right meanwhile.
  open('dept')
  // The draft still names Stores, but with the narrower scope 'dept' is what goes out.
  await send()
  expect(sent).toEqual(['all', 'dept'])
})

test('a circular whose answer got lost is the same one after the page was gone, until it is changed', async () => {
  const { unmount } = open('all')
  isAnswered = false
  type('cast-body', 'Closed tomorrow')
  const press = async () => {
    click('cast-send')
    await act(async () => {})
    return ids.at(-1)
  }
  const first = await press()
  unmount()
  open('all')
  // The type is checked too, since two missing ids would also be equal.
  expect([typeof first, await press()]).toEqual(['string', first])
  type('cast-body', 'Closed on Monday')
  expect(await press()).not.toBe(first)
})

// The last case reached nobody and nobody is waiting, so the text stays in the field.
test.each([
  [{ recipients: 3, no_phone: 1 }, /3 موظفين\. لم يفعّل التطبيق بعد موظف واحد/, ''],
  [{ recipients: 0, no_phone: 2 }, /لم يصل التعميم إلى أحد بعد\. لم يفعّل التطبيق بعد موظفان اثنان/, ''],
  [{ recipients: 0 }, /لم يُرسل التعميم/, 'Closed tomorrow'],
])('a circular is said to have reached whom it did: %j', async (reply, text, left) => {
  reached = reply
  open('all')
  type('cast-body', 'Closed tomorrow')
  click('cast-send')
  await screen.findByText(text)
  expect(field('cast-body').value).toBe(left)
})
