import { screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { onToast } from '../../foundation/kit/notices/toasts'
import { ApprovalLimitsPanel } from './ApprovalLimitsPanel'

const source = vi.hoisted(() => ({
  ...{ rows: [] as object[], exists: true, loading: false, connected: true },
  ...{ insertRow: vi.fn(), updateRow: vi.fn(), deleteRow: vi.fn() },
}))
vi.mock('../../foundation/backend/useOptionalTenantTable', () => ({ useOptionalTenantTable: () => source }))

beforeEach(() => {
  source.rows = [{ id: 'w', dept: 'warehouse', max_amount: 5000 }]
  for (const write of [source.insertRow, source.updateRow, source.deleteRow]) write.mockReset().mockResolvedValue(true)
})

test('a limit is set, changed and lifted, and 0 is one', async () => {
  const told: string[] = []
  onToast(({ message }) => told.push(message))
  show(<ApprovalLimitsPanel user="Sara" />)
  click('limit-save-hr')
  await vi.waitFor(() => expect(told).toEqual(['Enter a valid amount (0 or more)']))
  type('limit-f-hr', '-0')
  click('limit-save-hr')
  await vi.waitFor(() =>
    expect(source.insertRow.mock.calls).toEqual([[{ dept: 'hr', max_amount: 0, updated_by: 'Sara' }]]),
  )
  expect(field('limit-f-warehouse').value).toBe('5,000')
  type('limit-f-warehouse', '750.5')
  click('limit-save-warehouse')
  await vi.waitFor(() =>
    expect(source.updateRow.mock.calls).toEqual([['w', { max_amount: 750.5, updated_by: 'Sara' }]]),
  )
  click('limit-clear-warehouse')
  await vi.waitFor(() => expect(source.deleteRow.mock.calls).toEqual([['w']]))
})

test('who may not change the limits reads them', () => {
  show(<ApprovalLimitsPanel canEdit={false} />)
  expect([field('limit-f-warehouse').value, field('limit-f-warehouse').disabled]).toEqual(['5,000', true])
  expect(screen.queryAllByRole('button')).toEqual([])
})
