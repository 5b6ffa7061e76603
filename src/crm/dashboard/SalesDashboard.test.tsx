/*
 * Renders the dashboard for a user who may open the invoices but not the debts, then checks what
 * is shown and where each click leads. Two mock functions tell the tabs within sales apart from
 * the views outside it.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show } from '../../../tests/screen'
import type { SalesSums } from './jsonColumns'
import { SalesDashboard } from './SalesDashboard'

/**
 * 500 against 9000 would be a fall of 94%. The pattern below allows no letters or digits between
 * the month's amount and the year's sales, so a percentage or a forecast there would fail the
 * test.
 */
const months = [
  { key: '2026-03', value: 9000 },
  { key: '2026-04', value: 500 },
]
const sums: SalesSums = {
  ...{ today: '2026-04-02', invoices: 1, monthInvoices: 1, months },
  weekdays: [1, 0, 0, 0, 0, 0, 0],
  year: { sales: 500, invoices: 1, customers: 1, ranked: [{ name: 'Amal', value: 500 }], payMix: [] },
  ...{ dormant: 0, latest: [], customers: 4, quotes: { sent: 2 }, expiredQuotes: 2, openOrders: 1 },
}
const buckets = { b0_30: 80, b31_60: 0, b61_90: 0, b90plus: 0 }
const sums80 = { totalInvoiced: 80, totalCollected: 0, totalOutstanding: 80 }
/**
 * Somebody does owe money, so the missing alert comes from the missing right and not from a lack
 * of debtors.
 */
const debt = { account: 'a', customer: 'Amal', ...sums80, buckets, trend: [] }

test('figures lead to their records, and to none that the user may not see', () => {
  const [onTab, onGo] = [vi.fn(), vi.fn()]
  show(<SalesDashboard sums={sums} debts={[debt]} views={['invoices']} onTab={onTab} onGo={onGo} />)
  // Two days are always less than the whole month before.
  expect(field('sales-hero').textContent).toMatch(/^Sales this month\W*500\.00 SAR\W*Year sales/)
  expect(field('dash-kpi-quotes').textContent).toContain('Expired: 2')
  expect(field('dash-kpi-receivables').tagName).toBe('DIV')
  expect(screen.queryByText('Customers with outstanding balances')).toBeNull()

  click('dash-kpi-quotes')
  screen.getByText('Sales orders awaiting delivery').click()
  click('dash-kpi-invoices')
  screen.getByText('View all').click()
  // Quotations and orders are tabs and need no right; both ways to the invoices go through the
  // view.
  expect([onTab.mock.calls, onGo.mock.calls]).toEqual([
    [['quotes'], ['orders']],
    [['invoices'], ['invoices']],
  ])
})
