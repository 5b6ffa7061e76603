/*
 * Walks one form through a rejection and then an approval, to show that each button keeps its own
 * rule for the reason and reports its own key.
 */
import { createEvent, fireEvent, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { DecisionForm } from './DecisionForm'

test('a rejection needs its reason, and Enter behind that reason approves nothing', async () => {
  const onDecide = vi.fn()
  show(
    <DecisionForm
      id="leave"
      decisions={[
        { key: 'approve', label: 'Approve', reason: 'welcome' },
        { key: 'reject', label: 'Reject' },
      ]}
      shortest={3}
      onDecide={onDecide}
    />,
  )
  // Trimmed, this leaves two letters where three are needed. Approving only welcomes a reason, so
  // its button stays enabled.
  type('leave-reason', ' no ')
  expect([field('leave-approve').disabled, field('leave-reject').disabled]).toEqual([false, true])
  type('leave-reason', ' Too few people ')
  // The event is created by hand so that its defaultPrevented can be read after dispatch.
  const enter = createEvent.keyDown(field('leave-reason'), { key: 'Enter' })
  fireEvent(field('leave-reason'), enter)
  expect(enter.defaultPrevented).toBe(true)
  click('leave-reject')
  await waitFor(() => expect(field('leave-approve').disabled).toBe(false))
  // Approving second also shows that the earlier press of the other button isn't remembered.
  click('leave-approve')
  await waitFor(() => expect(onDecide.mock.calls.map(([, decision]) => decision)).toEqual(['reject', 'approve']))
  expect(onDecide.mock.calls[0][0]).toBe('Too few people')
})
