import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { BroadcastComposer, type BroadcastScope } from './BroadcastComposer'

const sent: unknown[] = []
vi.mock('../callMobileApi', () => ({
  async callMobileApi(_: string, { target }: { target: string }) {
    sent.push(target)
    return { ok: true, recipients: 3 }
  },
}))
beforeEach(() => {
  sent.length = 0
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
