import { act, screen } from '@testing-library/react'
import { Box } from 'lucide-react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { click, field, show } from '../../../../tests/screen'
import type { ApprovalDepartment, GrantKey } from '../../access/permissions'
import { tabsOf } from '../../access/tabs'
import type { ViewKey } from '../../access/views'
import { type Workspace, WorkspaceContext } from '../../workspace'
import { type HubScreenProps, type HubScreens, ModuleHub } from './hub'
import { setNavHint } from './navHints'

const SCREENS = Object.fromEntries(
  tabsOf('journal').map(({ key }) => [key, () => <p>the screen of {key}</p>]),
) as unknown as HubScreens<'journal'>

function Sections({ focus }: HubScreenProps) {
  const [section, setSection] = useState(focus)
  return (
    <button type="button" data-testid="section" onClick={() => setSection('another')}>
      {section}
    </button>
  )
}

const open = (views: ViewKey[], screens = SCREENS) =>
  show(
    <WorkspaceContext
      value={{ access: { views, approvals: [] as ApprovalDepartment[], grants: [] as GrantKey[] } } as Workspace}
    >
      <ModuleHub view="journal" testId="hub" icon={Box} title="Ledger" screens={screens} />
    </WorkspaceContext>,
  )
const tabs = () => screen.queryAllByRole('tab').map(({ textContent }) => textContent)

test('a hub opens at its first screen and offers those that the user may open', () => {
  open(['treasury_bank'])
  expect(tabs()).toEqual(['Cashbox', 'Treasury vaults', 'Bank branches', 'Bank integration sync', 'Cheques'])
  expect(screen.getByText('the screen of cashbox')).toBeTruthy()
  click('hub-tab-banks')
  expect(screen.getByText('the screen of banks')).toBeTruthy()
})

test('no link opens a tab without the right to it', () => {
  open(['journal'])
  act(() => setNavHint('journal', { tab: 'banks' }))
  expect(screen.getByText('the screen of journal')).toBeTruthy()
})

test('a link to a section opens it again for whoever has moved on within its tab', () => {
  open(['journal'], { ...SCREENS, journal: Sections })
  const follow = () => act(() => setNavHint('journal', { tab: 'journal', openId: 'opening' }))
  follow()
  click('section')
  expect(field('section').textContent).toBe('another')
  follow()
  expect(field('section').textContent).toBe('opening')
})
