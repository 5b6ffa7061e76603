/*
 * Checks the summary cards over a list, with figures counted from the rows or given by the server.
 * The real fold state is used, and it outlives a render, so a kind whose charts one test opened
 * stays open for later ones.
 */
import { render, screen, within } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { LanguageContext } from '../text/language'
import { ListSummaryCards } from './ListSummaryCards'

const invoice = (number: string, total: number, more: object = {}) => ({
  id: number,
  number,
  date: '2026-02-10T08:00:00Z',
  customer_name: 'Noor',
  status: 'active',
  payment_method: 'card',
  total,
  vat_total: 0,
  ...more,
})
/**
 * A counts as 375 riyals, not as its 100 dollars; B is cancelled and adds nothing to the total.
 */
const rows = [
  invoice('A', 100, { currency_code: 'USD', functional_currency_code: 'SAR', total_functional: 375 }),
  invoice('B', 50, { status: 'canceled' }),
]

const show = (cards: React.ReactNode) =>
  render(
    <LanguageContext value={{ lang: 'en', dir: 'ltr', t: key => key, tryText: text => text }}>{cards}</LanguageContext>,
  )

test('figures are in riyals, and open the documents as they were written', async () => {
  show(<ListSummaryCards rows={rows} kind="sales" />)
  expect(screen.getByTestId('dash-kpi-rp-sales-count').textContent).toContain('Cancelled: 1')
  const total = screen.getByTestId('dash-kpi-rp-sales-total')
  expect(total.textContent).toContain('375.00 SAR')
  await userEvent.click(total)
  const records = within(screen.getByTestId('kpi-detail')).getAllByRole('row')
  // The heading row and both documents: the cancelled one is listed too, though the total leaves
  // it out.
  expect(records).toHaveLength(3)
  expect(records[1].textContent).toMatch(/A.*2026-02-10.*Noor.*100\.00 USD/)
})

test('the charts are folded away until somebody opens them, and then stay open on the device', async () => {
  const { unmount } = show(<ListSummaryCards rows={rows} kind="sales" />)
  const charts = () => screen.queryByRole('heading', { name: 'Payment method' })
  expect(charts()).toBeNull()
  await userEvent.click(screen.getByTestId('report-charts-sales'))
  expect(charts()).not.toBeNull()
  unmount()
  // A fresh mount has no state of its own, so open charts here prove that the choice was kept
  // outside the component.
  show(<ListSummaryCards rows={rows} kind="sales" />)
  expect(charts()).not.toBeNull()
})

test('the figures of the server win over those of the loaded page, also where it has none for charts yet', async () => {
  const summary = { count: 4, cancelled: 0, creditCount: 3, total: 1000, vat: 130.43 }
  show(<ListSummaryCards rows={rows} kind="purchases" summary={summary} />)
  await userEvent.click(screen.getByTestId('report-charts-purchases'))
  // Without series in the summary a placeholder stands in for the charts, so no card heading
  // appears. The net is 1000 - 130.43 = 869.57, and the average 1000 / 4 = 250.
  expect(screen.queryByRole('heading')).toBeNull()
  expect(screen.getByTestId('dash-kpi-rp-purchases-total').textContent).toContain('Net before VAT: 869.57')
  expect(screen.getByTestId('dash-kpi-rp-purchases-avg').textContent).toMatch(/250\.00.*On credit: 3/)
})
