import { fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { CashPosition } from './financeHomeFigures'
import { SmartSummaryCard } from './SmartSummaryCard'

const position = { cash: 10, bank: -5, lowStock: 2, todayFlow: -3.5 } as CashPosition

test('the summary tells what moved, and leads where the user may go', () => {
  const goTo = vi.fn()
  show(
    <SmartSummaryCard
      position={position}
      change={-20}
      pending={0}
      goTo={goTo}
      allowedViews={['inventory', 'invoices']}
    />,
  )
  const text = field('smart-summary').textContent?.replace(/[\u2066-\u2069]/g, '')
  expect(text).toContain('heading for 20.0% below last month')
  expect(text).toContain('3.50\u00a0SAR Out (-)')
  click('summary-low-stock')

  const search = (typed: string) => {
    type('quick-search', typed)
    fireEvent.submit(field('quick-search'))
  }
  search('cash')
  expect(screen.getByTestId('quick-search-lost')).toBeTruthy()
  type('quick-search', 'invoi')
  expect(screen.queryByTestId('quick-search-lost')).toBeNull()
  search('invoice')
  expect(field('quick-search').value).toBe('')
  expect(goTo.mock.calls).toEqual([['inventory'], ['invoices', { openForm: true }]])
})
