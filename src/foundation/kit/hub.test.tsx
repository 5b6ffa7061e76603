import { act, screen } from '@testing-library/react'
import { Box } from 'lucide-react'
import { expect, test } from 'vitest'
import { click, show } from '../../../tests/screen'
import type { GrantKey } from '../access/permissions'
import type { ViewKey } from '../access/views'
import { type Workspace, WorkspaceContext } from '../workspace'
import { ModuleHub } from './hub'
import { setNavHint } from './navHints'

const Journal = () => <p>the entries</p>
const Banks = () => <p>the banks</p>

const open = (views: ViewKey[]) =>
  show(
    <WorkspaceContext value={{ access: { views, grants: [] as GrantKey[] } } as Workspace}>
      <ModuleHub view="journal" testId="hub" icon={Box} title="Ledger" screens={{ journal: Journal, banks: Banks }} />
    </WorkspaceContext>,
  )
const tabs = () => screen.queryAllByRole('tab').map(({ textContent }) => textContent)

test('a hub opens at its first screen and offers those that are built', () => {
  open(['journal', 'treasury_bank'])
  expect(tabs()).toEqual(['Journal (double-entry)', 'Bank branches'])
  expect(screen.getByText('the entries')).toBeTruthy()
  click('hub-tab-banks')
  expect(screen.getByText('the banks')).toBeTruthy()
})

test('a link to a tab that is not built says so at its place', () => {
  setNavHint('journal', { tab: 'cheques' })
  open(['journal', 'treasury_bank'])
  expect(screen.getByTestId('coming-cheques').textContent).toBe('ChequesComing soon')
  expect(tabs()).toHaveLength(2)
})

test('no link opens a tab without the right to it', () => {
  open(['journal'])
  act(() => setNavHint('journal', { tab: 'banks' }))
  expect(screen.getByText('the entries')).toBeTruthy()
})
