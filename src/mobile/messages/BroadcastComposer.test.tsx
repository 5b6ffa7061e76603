import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { BroadcastComposer, type BroadcastScope } from './BroadcastComposer'

const sent: unknown[] = []
const ids: unknown[] = []
let isAnswered = true
vi.mock('../callOnce', () => ({
  async callOnce(_: string, { target }: { target: string }, id: string) {
    sent.push(target)
    ids.push(id)
    return isAnswered ? { ok: true, recipients: 3 } : { ok: false, error: 'network' }
  },
}))
beforeEach(() => {
  sent.length = 0
  isAnswered = true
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
  expect(field('cast-target').value).toBe('dept')
  type('cast-target', 'Stores')
  unmount()
  // The office has narrowed the right meanwhile.
  open('dept')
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
  expect([typeof first, await press()]).toEqual(['string', first])
  type('cast-body', 'Closed on Monday')
  expect(await press()).not.toBe(first)
})
