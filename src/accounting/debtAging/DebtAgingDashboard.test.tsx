import { screen, waitFor, within } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { DebtAgingDashboard } from './DebtAgingDashboard'
import type { AgingRow } from './jsonColumns'

const row = (customer: string, totalOutstanding: number, b90plus = 0): AgingRow => ({
  ...{
    account: `id of ${customer}`,
    customer,
    totalOutstanding,
    totalInvoiced: 1000,
    totalCollected: 0,
    trend: [0, 0, 0, 0, 0, 1],
  },
  buckets: { b0_30: totalOutstanding - b90plus, b31_60: 0, b61_90: 0, b90plus },
})

test('a payment is booked once, for the customer who was chosen in the list behind a figure', async () => {
  const book = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
  const debts = { rows: [row('Amal', 700), row('Noor', 300.5, 40)], collected30: 0 }
  show(<DebtAgingDashboard debts={debts} recordCustomerPayment={book} />)
  click('dash-kpi-ag-old')
  within(field('kpi-detail')).getByText('Noor')
  click('kpi-detail-open')
  expect(field('collect-amount').value).toBe('300.5')
  type('collect-amount', '0')
  expect(field('collect-save').disabled).toBe(true)
  type('collect-amount', '-500')
  click('collect-save')
  expect(field('collect-error').textContent).toContain('payment voucher')
  // More than is owed may come in.
  type('collect-amount', '500')
  type('collect-method', 'bank')
  click('collect-save')
  await waitFor(() => expect(field('collect-save').disabled).toBe(false))
  click('collect-save')
  await waitFor(() => expect(screen.queryByTestId('collect-save')).toBeNull())
  const [first, again] = book.mock.calls
  expect(first).toEqual([
    expect.objectContaining({ account: 'id of Noor' }),
    expect.objectContaining({ amount: 500, method: 'bank' }),
  ])
  // Tried again, it is still the same payment.
  expect(again).toEqual(first)
})

test('a company to which nobody owes anything', () => {
  show(<DebtAgingDashboard debts={{ rows: [], collected30: 0 }} recordCustomerPayment={vi.fn()} />)
  expect(field('aging-hero').textContent).toMatch(/0\.00 SAR.*across 0 customers.*Collection rate —/)
  expect(screen.queryByTestId('dash-insights')).toBeNull()
  screen.getByText('No credit-account customers right now')
})
