/*
 * Checks through the rendered alerts card that campaigns with equal names can be told apart by
 * their reference.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import type { CampaignSums } from '../jsonColumns'
import { MarketingDashboard } from './MarketingDashboard'

test('campaigns of one name are told apart where one of them needs attention', () => {
  // Spending 101 of a budget of 100 is what calls for attention. Without dates or late tasks there
  // is no other reason for an alert.
  const campaign = (id: string, name: string) =>
    ({
      ...{ id, name, ref: id, status: 'active', channel: 'sms', plan_id: null, start_date: null, end_date: null },
      ...{ budget: 100, approved_budget: null, spent: 101, total: 101 },
      ...{ leads: 0, qualified: 0, won: 0, won_value: 0, late_tasks: 0 },
    }) satisfies CampaignSums
  // The first two names differ only in letter case, yet both are expected with their reference.
  // Opening is unique, and its closing quote in the expected text shows that nothing follows the
  // name.
  const campaigns = [campaign('old', 'Season'), campaign('new', 'season'), campaign('other', 'Opening')]
  show(
    <MarketingDashboard
      figures={{ campaigns, unattributed: 0, pending_plans: [] }}
      period={{ from: '', to: '' }}
      today="2026-05-01"
      nameOf={() => 'SMS'}
      onPeriod={vi.fn()}
      go={vi.fn()}
    />,
  )
  const alerts = screen.getByTestId('mkd-alerts').textContent
  for (const name of ['“Season · old”', '“season · new”', '“Opening”']) expect(alerts).toContain(name)
})
