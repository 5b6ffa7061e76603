import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import { renewTables } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { renewTeamNews, TeamNews } from './teamNews'

let asked: number
beforeEach(() => {
  vi.useFakeTimers()
  asked = 0
  vi.stubGlobal('fetch', async (url: unknown) => {
    if (!String(url).endsWith('/team_news')) return Response.json(null)
    asked++
    return Response.json({ moment: '2026-01-01T09:00:00Z', meetings: [], written: {}, requests: '' })
  })
  tenantContext.set({ id: 'c', scoped: true, p4c: true })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('no meeting moves under the finger of whoever cancels one again, but what he has done shows at once', async () => {
  const access = { views: [], grants: [], approvals: [] }
  show(
    <WorkspaceContext value={{ acting: null, access } as unknown as Workspace}>
      <TeamNews />
    </WorkspaceContext>,
  )
  await vi.advanceTimersByTimeAsync(20_000)
  expect(asked).toBe(2)
  tellFailure(new TypeError('Failed to fetch'))
  await vi.advanceTimersByTimeAsync(50_000)
  expect(asked).toBe(2)
  await renewTeamNews()
  expect(asked).toBe(3)
  await renewTables()
  expect(asked).toBe(4)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(asked).toBe(5)
})
