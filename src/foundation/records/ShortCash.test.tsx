import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import type { UserAccess } from '../access/permissions'
import { type Workspace, WorkspaceContext } from '../workspace'
import { ShortCash } from './ShortCash'

vi.mock('../backend/useFigures', () => ({
  useFigures: (_: string, args: object | null) => ({ figures: args && { cash: 700, vaults: [] } }),
}))

test.each<[string, Partial<UserAccess>, boolean]>([
  ['whoever keeps the cash book', { views: ['treasury_bank'] }, true],
  ['whoever approves payments', { approvals: ['finance'] }, true],
  // The cash book shows him less than there is.
  ['a buyer', { views: ['scm', 'purchases'], approvals: ['warehouse'] }, false],
])('%s hears of cash that is missing: %s', (_, rights, hears) => {
  const access = { views: [], approvals: [], grants: [], ...rights }
  show(
    <WorkspaceContext value={{ isAdmin: false, access } as unknown as Workspace}>
      <ShortCash testId="short" amount={701} />
    </WorkspaceContext>,
  )
  expect(screen.queryByTestId('short') !== null).toBe(hears)
})
