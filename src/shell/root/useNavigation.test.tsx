/*
 * Checks useNavigation beside a form that counts as unsaved, with window.confirm answering for the
 * user. The helper renders both hooks together and allows hub and invoices, so purchases serves as
 * the forbidden view. What the tests compare is the current view, the pending form request and the
 * hint left for the target screen.
 */
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useDirtyForm } from '../../foundation/forms/unsavedGuard'
import { onToast } from '../../foundation/kit/notices/toasts'
import { takeNavHint } from '../../foundation/kit/screens/navHints'
import { useNavigation } from './useNavigation'

// Gives window.confirm its real implementation back, so the answer of one test does not reach the
// next.
afterEach(() => vi.restoreAllMocks())

function openInvoiceForm(leave: boolean) {
  vi.spyOn(window, 'confirm').mockReturnValue(leave)
  return renderHook(() => {
    useDirtyForm(true, 'Leave?')
    return useNavigation(['hub', 'invoices'])
  })
}

test('a refused change of tab leaves no hint that would act later', () => {
  const { result } = openInvoiceForm(false)
  act(() => result.current.goTab('invoices', { tab: 'archive' }))
  expect(result.current.view).toBe('hub')
  expect(takeNavHint('invoices')).toBeNull()
})

test('an accepted one opens the view at its tab', () => {
  const { result } = openInvoiceForm(true)
  act(() => result.current.goTab('invoices', { tab: 'archive' }))
  expect(result.current.view).toBe('invoices')
  expect(takeNavHint('invoices')).toEqual({ tab: 'archive' })
})

test('a form that was asked for and never shown opens no more once the user went elsewhere', () => {
  const { result } = openInvoiceForm(true)
  act(() => result.current.goTab('invoices', { tab: 'drafts', openForm: true }))
  expect(result.current.openFormRequest).toMatchObject({ view: 'invoices', tab: 'drafts' })
  // goTab without openForm sets the request to null, although formOpened was never called.
  act(() => result.current.goTab('hub'))
  expect(result.current.openFormRequest).toBeNull()
})

test('a link to a forbidden view says so and leaves the user where they are', () => {
  const told = vi.fn()
  const stop = onToast(told)
  const { result } = openInvoiceForm(true)
  // The right is checked before the question and before the hint is stored, so even a user who
  // would agree to leave gets only the toast.
  act(() => result.current.goTab('purchases', { tab: 'bills' }))
  expect(told).toHaveBeenCalledOnce()
  expect(result.current.view).toBe('hub')
  expect(takeNavHint('purchases')).toBeNull()
  stop()
})

test('the form of the open view opens without a question, that of a forbidden view never', () => {
  const { result } = openInvoiceForm(false)
  // forceView asks nothing, which matters because every question in this test is refused. The goTo
  // after it succeeds only because its target is already the open view.
  act(() => result.current.forceView('invoices'))
  act(() => result.current.goTo('invoices', { openForm: true }))
  expect(result.current.openFormRequest?.view).toBe('invoices')
  act(() => result.current.goTo('purchases', { openForm: true }))
  expect(result.current.view).toBe('invoices')
  // Still the earlier request: for purchases goTo returns before it touches the view or the
  // request.
  expect(result.current.openFormRequest?.view).toBe('invoices')
})
