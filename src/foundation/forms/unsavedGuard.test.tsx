import { render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { confirmDiscard, useDirtyForm } from './unsavedGuard'

function Form({ dirty = true, question }: { dirty?: boolean; question: string }) {
  useDirtyForm(dirty, question)
  return null
}

const leavePage = () => {
  const leaving = new Event('beforeunload', { cancelable: true })
  window.dispatchEvent(leaving)
  return leaving.defaultPrevented ? 'asked' : 'left'
}

afterEach(() => void vi.restoreAllMocks())

test('asks once for all dirty forms, in the words of the first', () => {
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(false)
  const forms = (invoice: string) => (
    <>
      <Form question={invoice} />
      <Form question="Lose the bill?" />
    </>
  )
  const { rerender } = render(forms('Lose the invoice?'))
  expect(confirmDiscard()).toBe(false)
  // A changed question registers its form anew, behind the others.
  rerender(forms('فقدان الفاتورة؟'))
  expect(confirmDiscard()).toBe(false)
  expect(leavePage()).toBe('asked')
  expect(confirm.mock.calls).toEqual([['Lose the invoice?'], ['Lose the bill?']])

  confirm.mockReturnValue(true)
  expect(confirmDiscard()).toBe(true)
  expect(leavePage()).toBe('left')
})

test('a form that was saved or closed asks nothing', () => {
  const confirm = vi.spyOn(window, 'confirm')
  const { rerender, unmount } = render(<Form question="Lose it?" />)
  rerender(<Form dirty={false} question="Lose it?" />)
  expect(confirmDiscard()).toBe(true)
  rerender(<Form question="Lose it?" />)
  unmount()
  expect(confirmDiscard()).toBe(true)
  expect(leavePage()).toBe('left')
  expect(confirm).not.toHaveBeenCalled()
})
