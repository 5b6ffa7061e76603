/*
 * Renders the purchasing dashboard with small fixed figures and checks what is shown and where its
 * cards and alerts lead. One test passes both navigation callbacks, the other neither, to see
 * which ways disappear.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show } from '../../../tests/screen'
import type { PayablesAging } from '../jsonColumns'
import type { ProcurementSums } from './jsonColumns'
import { ProcurementDashboard } from './ProcurementDashboard'

/**
 * A calm state: no order is late and both judged orders came on time. The spread objects only
 * group the short fields.
 */
const sums: ProcurementSums = {
  ...{ today: '2026-04-02', bills: 3, months: [{ key: '2026-04', value: 500 }], weekdays: [3, 0, 0, 0, 0, 0, 0] },
  year: { spend: 500, suppliers: 1, ranked: [{ name: 'Amal', value: 500 }], payMix: [{ name: 'bank', value: 3 }] },
  orders: { flow: { draft: 1 }, late: 0, judged: 2, onTime: 2, cycleDays: null, latest: [] },
  ...{ suppliers: 4, pendingRequisitions: 2, openRfqs: 0 },
}
/**
 * The whole 80 sits in one bucket, so row, buckets and totals agree.
 */
const buckets = { current: 0, d1_30: 80, d31_60: 0, d61_90: 0, d90plus: 0 }
const payables: PayablesAging = {
  rows: [{ account: 'a', supplier: 'Amal', outstanding: 80, overdue: 80, buckets }],
  totals: { outstanding: 80, overdue: 80, dueSoon: 0, suppliers: 1, overdueBills: 1 },
}

// The component adds 'apOver' itself because 80 is overdue, after the 'steady' insight that comes
// from the sums alone.
test('what is late to be paid is told even when all else is calm, and leads to its tab', () => {
  const onTab = vi.fn()
  const onGo = vi.fn()
  show(<ProcurementDashboard sums={sums} payables={payables} onTab={onTab} onGo={onGo} />)
  expect(screen.getAllByTestId(/^insight-/).map(({ dataset }) => dataset.testid)).toEqual([
    'insight-steady',
    'insight-apOver',
  ])
  // The pay mix holds 'bank'; the page has to show it in words.
  expect(field('procurement-dashboard').textContent).toContain('Bank transfer')

  // Three clicks go through onTab in this order: payables, orders, sourcing. The fourth, on spend,
  // leaves the hub through onGo.
  click('dash-kpi-ap')
  click('dash-kpi-late')
  screen.getByText('Requisitions awaiting an order or quotation').click()
  click('dash-kpi-spend')
  expect([onTab.mock.calls, onGo.mock.calls]).toEqual([[['payables'], ['orders'], ['sourcing']], [['purchases']]])
})

// Without onGo the spend and payables cards become plain DIVs, and the overdue alert has no button
// around it. Orders and requisitions stay clickable, since they depend on onTab alone.
test('who may not see bills is offered no way to them', () => {
  show(<ProcurementDashboard sums={sums} payables={payables} />)
  expect(['spend', 'ap', 'pos'].map(card => field(`dash-kpi-${card}`).tagName)).toEqual(['DIV', 'DIV', 'BUTTON'])
  expect(
    [/past their due date/, /^Requisitions awaiting/].map(alert => screen.getByText(alert).closest('button')),
  ).toEqual([null, expect.any(HTMLElement)])
})
