import { screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { LockedSectionGate } from './LockedSectionGate'

const source = vi.hoisted(() => ({
  ...{ rows: [] as object[], exists: true, loading: false, connected: true, refresh: vi.fn(), insertRow: vi.fn() },
}))
vi.mock('../../foundation/backend/useOptionalTenantTable', () => ({ useTableExists: () => source.exists }))
vi.mock('../../foundation/backend/sharedTables', () => ({
  useCompanySettings: () => ({ company_name: 'Noor' }),
  useKeptTable: () => source,
}))

const request = (status: string, more: object = {}) => ({
  ...{ feature: 'coa', status, created_at: '2026-10-05T08:00:00Z', requester_name: 'Sara Ahmad Saleh' },
  ...{ requester_title: 'CFO', decision_note: null, ...more },
})

function open(canRequest = true) {
  show(
    <WorkspaceContext value={{ user: { email: 'sara@noor.test' } } as Workspace}>
      <LockedSectionGate feature="coa" canRequest={canRequest}>
        The accounts
      </LockedSectionGate>
    </WorkspaceContext>,
  )
  return { shown: screen.queryByText('The accounts') !== null, ask: screen.queryByTestId('gate-coa-ask') !== null }
}

beforeEach(() => {
  Object.assign(source, { rows: [], exists: true, loading: false, connected: true })
  source.insertRow.mockReset().mockResolvedValue({})
})

test.each([
  ['nobody asked', {}, true, { shown: false, ask: true }],
  ['a colleague without the right to ask', {}, false, { shown: false, ask: false }],
  ['a request waits', { rows: [request('pending')] }, true, { shown: false, ask: false }],
  ['it was approved', { rows: [request('approved')] }, false, { shown: true, ask: false }],
  ['the requests are on their way', { loading: true }, true, { shown: false, ask: false }],
  ['the requests could not be read', { connected: false }, true, { shown: false, ask: false }],
  ['the database lacks them', { exists: false }, true, { shown: false, ask: false }],
])('%s', (_, state, canRequest, expected) => {
  Object.assign(source, state)
  expect(open(canRequest)).toEqual(expected)
})

test('a withdrawn section says why, and is asked for again by a whole letter', async () => {
  source.rows = [request('revoked', { decision_note: 'No auditor' })]
  open()
  expect(field('gate-coa').textContent).toContain('Access was withdrawn')
  expect(field('gate-coa').textContent).toContain('Owner note: No auditor')

  click('gate-coa-ask')
  type('letter-name', ' Sara Ahmad')
  type('letter-title', 'CFO')
  type('letter-id', '١٠ab12345678')
  click('letter-ack')
  expect([field('letter-id').value, field('letter-send').disabled]).toEqual(['1012345678', true])
  type('letter-name', ' Sara Ahmad Saleh ')
  click('letter-send')
  await vi.waitFor(() => expect(screen.queryByTestId('letter-send')).toBeNull())
  expect(source.insertRow.mock.calls).toEqual([
    [
      expect.objectContaining({
        ...{ feature: 'coa', status: 'pending', requester_name: 'Sara Ahmad Saleh', requester_id_number: '1012345678' },
        ...{ company_name: 'Noor', requester_email: 'sara@noor.test', letter_version: '2026-10-v1' },
        letter_text: expect.stringContaining('Requested by: Sara Ahmad Saleh — CFO — ID/Iqama 1012345678'),
      }),
    ],
  ])
})

test('a letter that was not saved stays as it was typed', async () => {
  source.insertRow.mockResolvedValue(null)
  open()
  click('gate-coa-ask')
  type('letter-name', 'Sara Ahmad Saleh')
  type('letter-title', 'CFO')
  type('letter-id', '1012345678')
  click('letter-ack')
  click('letter-send')
  await vi.waitFor(() => expect(source.insertRow).toHaveBeenCalled())
  await vi.waitFor(() => expect(field('letter-send').disabled).toBe(false))
  expect(field('letter-name').value).toBe('Sara Ahmad Saleh')
})
