/*
 * Checks that a hint left before the ledger hub is drawn decides which tab it opens, using a
 * workspace that holds just the access and the navigation.
 */
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { show } from '../../../tests/screen'
import type { ApprovalDepartment, GrantKey } from '../../foundation/access/permissions'
import type { ViewKey } from '../../foundation/access/views'
import { setNavHint } from '../../foundation/kit/screens/navHints'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { FinanceLedgerHub } from './FinanceLedgerHub'

// Each row gives the menu's view, the tab asked for and the views granted. In the second row the
// view alone would lead to expenses, so landing on budgets proves that the hint wins.
test.each<[ViewKey, string, ViewKey[]]>([
  ['journal', 'cheques', ['journal']],
  ['expenses', 'budgets', ['expenses', 'cost_centers']],
])('a link to %s opens the tab %s', (view, tab, views) => {
  // Has to come before show, since the hub picks its tab as it is drawn.
  setNavHint(view, { tab })
  show(
    <WorkspaceContext
      value={
        {
          access: { views, approvals: [] as ApprovalDepartment[], grants: [] as GrantKey[] },
          navigation: { view },
        } as Workspace
      }
    >
      <FinanceLedgerHub />
    </WorkspaceContext>,
  )
  expect(screen.getByRole('tab', { selected: true }).dataset.testid).toBe(`ledger-tab-${tab}`)
})
