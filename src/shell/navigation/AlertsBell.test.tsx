import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import type { RequestsInbox } from '../../requests/answers'
import { AlertsBell } from './AlertsBell'

const access = { views: [], grants: [], approvals: [] }
const viewer = { employeeId: 'e', name: 'Sara', title: '', department: '', isAdmin: false, approvalDepts: [] }
const quiet: RequestsInbox = {
  counts: { approvals: 0, fulfil: 0, mine: 0, late: 0, info: 0 },
  ...{ approvals: [], fulfil: [], mine: [], late: [], latest: [], info_id: null },
}

test.each([
  ['nothing is said of requests before the server did', null, [], false, false],
  ['an answer that got lost is asked for again', quiet, null, true, false],
  ['what is known stands there although it can’t be renewed', quiet, [], true, true],
] as const)('%s', (_, inbox, departmental, failed, isKnown) => {
  const onRetry = vi.fn()
  show(
    <WorkspaceContext value={{ isAdmin: false, access } as unknown as Workspace}>
      <AlertsBell
        {...{ inbox, failed, onRetry }}
        departmental={departmental && [...departmental]}
        types={[]}
        viewer={{ ...viewer, oversight: false }}
        hiringRows={[]}
        onGo={() => {}}
      />
    </WorkspaceContext>,
  )
  click('alerts-btn')
  expect(screen.queryByText('No requests need action') !== null).toBe(isKnown)
  if (failed && !isKnown) click('card-retry')
  expect(onRetry).toHaveBeenCalledTimes(failed && !isKnown ? 1 : 0)
})
