import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tellFailure } from '../../forms/saveMessages'
import { withoutMarks } from '../../text/ltr'
import { ToastHost } from './ToastHost'
import { showToast, tellSaved } from './toasts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const shown = () => [...document.querySelectorAll('[data-toast]')].map(toast => toast.textContent)
const after = (ms: number) => act(() => vi.advanceTimersByTime(ms))

test('each toast leaves ten seconds after it came, and closing one leaves the others', () => {
  showToast('before the page could show it')
  render(<ToastHost />)
  for (const message of ['first', 'second', 'third']) {
    act(() => showToast(message))
    after(500)
  }
  expect(shown()).toEqual(['first', 'second', 'third'])

  fireEvent.click(screen.getAllByTestId('toast-close')[1])
  expect(shown()).toEqual(['first', 'third'])
  after(8_500)
  expect(shown()).toEqual(['third'])
  after(1_000)
  expect(shown()).toEqual([])
})

test('a toast without a kind tells of an error, and stays longer than one that all went well', () => {
  render(<ToastHost />)
  act(() => showToast('refused'))
  act(() => showToast('saved', 'success'))
  expect(screen.getByRole('alert')).toHaveProperty('textContent', 'refused')
  expect(screen.getByRole('status').dataset.toast).toBe('success')
  after(5_000)
  expect(shown()).toEqual(['refused'])
})

test('what was saved one after another never piles up', () => {
  render(<ToastHost />)
  act(() => showToast('refused'))
  for (const name of ['A', 'B', 'C', 'D']) act(() => showToast(name, 'success'))
  expect(shown()).toEqual(['refused', 'C', 'D'])
})

test('an outage that every table tells of is read once', () => {
  render(<ToastHost />)
  for (const message of ['no connection', 'other', 'no connection']) act(() => showToast(message))
  expect(shown()).toEqual(['other', 'no connection'])
})

test('that there is no connection goes once something was saved, and why something else was refused stays', () => {
  render(<ToastHost />)
  act(() => tellFailure(new TypeError('Failed to fetch')))
  act(() => showToast('refused'))
  expect(shown()).toHaveLength(2)
  act(() => showToast('posted', 'success'))
  expect(shown()).toEqual(['refused', 'posted'])
})

test('what is done next takes its message away', () => {
  const open = vi.fn()
  render(<ToastHost />)
  act(() => tellSaved('INV-7', [{ label: 'View', run: open }]))
  expect(withoutMarks(shown()[0] ?? '')).toContain('INV-7')
  fireEvent.click(screen.getByText('View'))
  expect(open).toHaveBeenCalledOnce()
  expect(shown()).toEqual([])
})

test('the second press of a double click doesn’t take back what the first did', () => {
  const takeBack = vi.fn()
  render(<ToastHost />)
  act(() => showToast('collected', 'success', [{ label: 'Take back', run: takeBack }]))
  fireEvent.click(screen.getByText('Take back'), { detail: 2 })
  expect(takeBack).not.toHaveBeenCalled()
  fireEvent.click(screen.getByText('Take back'), { detail: 1 })
  expect(takeBack).toHaveBeenCalledOnce()
})
