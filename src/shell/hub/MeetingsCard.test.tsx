import { act, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { renewTeamNews, TeamNews } from '../../requests/messenger/teamNews'
import { MeetingsCard } from './MeetingsCard'

afterEach(() => vi.unstubAllGlobals())

test('a meeting whose time runs out keeps what its organiser is changing', async () => {
  let meetings = [{ id: 'm', title: 'Plans', starts_at: new Date().toISOString(), duration_min: 30, link: '' }]
  vi.stubGlobal('fetch', async (url: unknown) =>
    Response.json(
      String(url).endsWith('/team_news')
        ? { moment: new Date().toISOString(), meetings, written: {}, requests: '' }
        : null,
    ),
  )
  tenantContext.set({ id: 'c', scoped: true, p4c: true })
  const access = { views: [], grants: [], approvals: [] }
  show(
    <WorkspaceContext value={{ acting: null, access, isAdmin: true } as unknown as Workspace}>
      <TeamNews />
      <MeetingsCard />
    </WorkspaceContext>,
  )
  await screen.findByTestId('meeting-open-m')
  click('meeting-open-m')
  await screen.findByTestId('md-edit')
  click('md-edit')
  type('md-title', 'Plans and budget')
  meetings = []
  await act(renewTeamNews)
  expect(screen.queryByTestId('meeting-open-m')).toBeNull()
  expect(field('md-title').value).toBe('Plans and budget')
})
