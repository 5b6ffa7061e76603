/*
 * Checks that the notice names the file for the tables marked as absent.
 */
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { show } from '../../tests/screen'
import { tenantContext } from '../foundation/backend/tenantContext'
import { MarketingNotice } from './MarketingNotice'

// The first case lacks both plans and campaigns and expects the campaigns file, which fixes the
// order. The third leaves other flags unset, and these don't count as absent.
test.each([
  ['campaigns', { marketing_plans: false, marketing_campaigns: false }, '20261015500000_marketing_campaigns.sql'],
  ['plans', { marketing_plans: false, marketing_campaigns: true }, '20261030600000_marketing_foundation.sql'],
  ['requests', { marketing_spend_requests: false }, '20261030600100_marketing_spend_requests.sql'],
])('a database without %s says which file to run next', (_, opt, file) => {
  tenantContext.set({ opt })
  show(<MarketingNotice testId="notice" />)
  expect(screen.getByTestId('notice').textContent).toContain(file)
})
