import { cleanup, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { show } from '../../../tests/screen'
import { QUICK_LINKS } from '../../foundation/access/quickLinks'
import { ALL_VIEWS } from '../../foundation/access/views'
import { setNavHint } from '../../foundation/kit/navHints'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { ProcurementHub } from './ProcurementHub'

const HOME = ['scm', 'warehouses', 'logistics']
const links = Object.entries(QUICK_LINKS).flatMap(([leaf, entries]) =>
  entries.filter(({ to }) => (to ? to === 'scm' : HOME.includes(leaf))),
)

/** Groups with one tab so far stand for it. */
const ONLY_TABS: Record<string, string> = { over: 'dashboard', log: 'shipments', pay: 'payables', rep: 'reports' }

test('every link of the sidebar opens the tab that it names', () => {
  const opened = links.map(({ tab }) => {
    setNavHint('scm', { tab })
    show(
      <WorkspaceContext value={{ access: { views: ALL_VIEWS } } as Workspace}>
        <ProcurementHub />
      </WorkspaceContext>,
    )
    const selected = screen.queryAllByRole('tab', { selected: true }).at(-1)?.dataset.testid
    const coming = screen.queryByTestId(`coming-${tab}`)
    cleanup()
    const opened = selected?.replace(/^procurement-workspace-(tab|branch)-/, '') ?? ''
    return coming ? tab : (ONLY_TABS[opened] ?? opened)
  })
  expect(opened).toEqual(links.map(({ tab }) => tab))
})
