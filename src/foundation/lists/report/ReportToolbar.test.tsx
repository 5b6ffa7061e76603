/*
 * Checks how `ReportToolbar` folds its filters when the line gets too narrow. Positions are faked,
 * so the test decides when the bar wraps.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { field, show } from '../../../../tests/screen'
import { ReportToolbar } from './ReportToolbar'

test.each([
  ['q', 'false'],
  ['kind', 'true'],
])('where there is no more room, whoever chose by "%s" still sees the filters: %s', (used, seen) => {
  let wraps = false
  const offsetTop = vi.spyOn(HTMLElement.prototype, 'offsetTop', 'get').mockImplementation(function (
    this: HTMLElement,
  ) {
    // 40 is more than the 10 pixels of difference that `wraps` lets pass.
    return wraps && this.dataset.testid === 'kind' ? 40 : 0
  })
  // Parts without width are not measured at all.
  const offsetWidth = vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(100)
  onTestFinished(() => {
    for (const spy of [offsetTop, offsetWidth]) spy.mockRestore()
  })
  const controls = (
    <>
      <input data-stays data-testid="q" />
      <select data-testid="kind" />
    </>
  )
  const { rerender } = show(<ReportToolbar controls={controls} output={null} />)
  act(() => field(used).focus())
  // Rendered once more while there is room, so that the layout effect notes which control has the
  // focus before anything folds.
  rerender(<ReportToolbar controls={controls} output={null} />)
  wraps = true
  rerender(<ReportToolbar controls={controls} output={null} />)
  const filters = screen.getByLabelText('Filters')
  expect(filters.getAttribute('aria-expanded')).toBe(seen)
  if (seen === 'false') return
  // Also where what stays takes two lines by itself, as on a phone.
  fireEvent.click(filters)
  // Only the step from 'output' to 'filters' opens them, so they stay closed although the bar
  // still wraps.
  expect(filters.getAttribute('aria-expanded')).toBe('false')
})
