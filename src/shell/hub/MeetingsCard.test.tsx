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
  const sent: unknown[] = []
  vi.stubGlobal('fetch', async (url: unknown, request?: RequestInit) => {
    if (String(url).endsWith('/team_news')) {
      return Response.json({ moment: new Date().toISOString(), meetings, written: {}, requests: '' })
    }
    if (String(url).endsWith('/save_changes')) sent.push(JSON.parse(String(request?.body)).p_changes)
    return Response.json({ saved: {} })
  })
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
  click('md-save')
  // Not its time, which a colleague may have moved.
  await vi.waitFor(() => expect(sent[0]).toEqual({ title: 'Plans and budget' }))
})
