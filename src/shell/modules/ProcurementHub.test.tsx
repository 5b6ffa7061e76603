/*
 * Draws the procurement hub once for each tab registered under scm, with all views granted, and
 * checks that a hint for that tab really opens it.
 */
import { cleanup, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { show } from '../../../tests/screen'
import type { ApprovalDepartment, GrantKey } from '../../foundation/access/permissions'
import { ALL_TABS } from '../../foundation/access/tabs'
import { ALL_VIEWS } from '../../foundation/access/views'
import { setNavHint } from '../../foundation/kit/screens/navHints'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { ProcurementHub } from './ProcurementHub'

const links = ALL_TABS.filter(({ view }) => view === 'scm').map(({ key }) => key)

/** Groups with one tab so far stand for it. */
const ONLY_TABS: Record<string, string> = { over: 'dashboard', log: 'shipments', pay: 'payables', rep: 'reports' }

test('a link to any tab opens it', () => {
  const opened = links.map(tab => {
    setNavHint('scm', { tab })
    show(
      <WorkspaceContext
        value={
          { access: { views: ALL_VIEWS, approvals: [] as ApprovalDepartment[], grants: [] as GrantKey[] } } as Workspace
        }
      >
        <ProcurementHub />
      </WorkspaceContext>,
    )
    // Both a group and a tab inside it can be selected, so the last one found, the innermost,
    // counts. It is read before cleanup empties the page.
    const selected = screen.queryAllByRole('tab', { selected: true }).at(-1)?.dataset.testid
    // A tab that shows its placeholder counts as opened too.
    const coming = screen.queryByTestId(`coming-${tab}`)
    cleanup()
    const opened = selected?.replace(/^procurement-workspace-(tab|branch)-/, '') ?? ''
    // A test id ending in over becomes dashboard here, while one ending in orders stays as it is.
    return coming ? tab : (ONLY_TABS[opened] ?? opened)
  })
  expect(opened).toEqual(links)
})
