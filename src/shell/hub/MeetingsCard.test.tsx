import { act, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { renewTeamNews, TeamNews } from '../../requests/messenger/teamNews'
import { MeetingsCard } from './MeetingsCard'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

let meetings: object[]

/** Opens a meeting's form; `save` answers what it sends. */
async function editMeeting(save: (changes: object) => object) {
  meetings = [{ id: 'm', title: 'Plans', starts_at: '2026-03-01T07:00:00Z', duration_min: 30, link: '' }]
  vi.setSystemTime('2026-03-01T07:10:00Z')
  vi.stubGlobal('fetch', async (url: unknown, request?: RequestInit) => {
    if (String(url).endsWith('/team_news')) {
      return Response.json({ moment: new Date().toISOString(), meetings, written: {}, requests: '' })
    }
    return Response.json(String(url).endsWith('/save_changes') ? save(JSON.parse(String(request?.body)).p_changes) : {})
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
}

test('a meeting whose time runs out keeps what its organiser is changing', async () => {
  const sent: unknown[] = []
  await editMeeting(changes => {
    sent.push(changes)
    return { saved: {} }
  })
  type('md-title', 'Plans and budget')
  meetings = []
  await act(renewTeamNews)
  expect(screen.queryByTestId('meeting-open-m')).toBeNull()
  expect(field('md-title').value).toBe('Plans and budget')
  click('md-save')
  // Not its time, which a colleague may have moved.
  await vi.waitFor(() => expect(sent[0]).toEqual({ title: 'Plans and budget' }))
})

test('whoever moves a meeting sees first to when a colleague has moved it', async () => {
  await editMeeting(() => ({ met: { starts_at: '2026-03-01T09:15:00Z' } }))
  type('md-start', '2026-03-02')
  click('md-save')
  await screen.findByText(/12:15/)
})
