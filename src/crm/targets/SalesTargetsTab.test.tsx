/*
 * Tests the tab with a ready-made report and mocked callbacks, so no data is loaded. The cases
 * follow what is typed until it is saved or given up, the adding of a person, and who gets fields
 * to type in. As the report stays the same after a save, a vanished save button shows that the
 * typed text itself was cleared.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Employee } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import type { SalesTargetsReport } from './jsonColumns'
import { SalesTargetsTab } from './SalesTargetsTab'

/**
 * Sales of 999 against 1,000 stay just below the target, so the row must read as not met and earn
 * nothing.
 */
const ali = { owner: 'Ali', count: 2, actual: 999, target: 1000, pct: 99.9, commissionPct: 2, commission: 0 }
const report: SalesTargetsReport = {
  ...{ period: '2026-04', actual: 999, target: 1000, pct: 99.9, commission: 0 },
  rows: [{ ...ali, targetId: 't' }],
}

/**
 * Each test overrides just the props it is about, and gets the mocks back to set their answers and
 * check their calls.
 */
function open(props: Partial<Parameters<typeof SalesTargetsTab>[0]> = {}) {
  const steps = { onSave: vi.fn().mockResolvedValue(true), onPeriod: vi.fn(), isMe: () => false }
  show(<SalesTargetsTab {...{ period: '2026-04', report, planReady: true, canEdit: true }} {...steps} {...props} />)
  return steps
}

test('a target is saved with its row, at no more than 100%, and stays typed until then', async () => {
  const { onSave } = open()
  expect(screen.queryByTestId('target-save')).toBeNull()
  type('commission-input', '150')
  onSave.mockResolvedValue(false)
  click('target-save')
  // The button is disabled during a save, so its return marks the end of the refused one.
  await waitFor(() => expect(field('target-save').disabled).toBe(false))
  expect(field('commission-input').value).toBe('150')
  // The typed 150 is sent as 100, while the field goes on showing 150. The untouched amount of
  // 1,000 goes along.
  const saved = { id: 't', period: '2026-04', owner_name: 'Ali', target_amount: 1000, commission_pct: 100 }
  expect(onSave.mock.calls).toEqual([[saved]])
  onSave.mockResolvedValue(true)
  click('target-save')
  await waitFor(() => expect(screen.queryByTestId('target-save')).toBeNull())
})

test('what was typed isn’t lost with another month, unless the user agrees', () => {
  const ask = vi.spyOn(window, 'confirm').mockReturnValue(false)
  const { onPeriod } = open()
  type('target-input', '500')
  type('targets-month', '2026-05')
  expect(ask).toHaveBeenCalledOnce()
  expect(onPeriod).not.toHaveBeenCalled()
  // The month input follows the period prop, so it falls back to April when the change is refused.
  expect(field('targets-month').value).toBe('2026-04')
  ask.mockReturnValue(true)
  type('targets-month', '2026-05')
  expect(onPeriod).toHaveBeenCalledWith('2026-05')
})

test('nobody gets a second target, which would hide the first', async () => {
  const { onSave } = open()
  // The spaces are typed on purpose: without trimming, " Ali " would pass as somebody new.
  type('target-new-name', ' Ali ')
  expect(field('target-add').disabled).toBe(true)
  type('target-new-name', ' Sara ')
  click('target-add')
  // The name is cleared after onSave has resolved, so the empty field shows that the save is
  // through.
  await waitFor(() => expect(field('target-new-name').value).toBe(''))
  const none = { id: null, target_amount: 0, commission_pct: 0 }
  expect(onSave.mock.calls).toEqual([[{ ...none, period: '2026-04', owner_name: 'Sara' }]])
})

test('a target takes the name that the sales of a colleague bear, also where the manager writes another alphabet', () => {
  const { onSave } = open()
  act(() => sharedTables.employees.actions.setRows([{ name: 'سالم' }, { name: 'Left', active: false }] as Employee[]))
  click('target-new-name')
  // getByRole throws when it finds more than one option, so this also proves that the inactive
  // colleague isn't offered.
  fireEvent.click(screen.getByRole('option'))
  click('target-add')
  expect(onSave.mock.lastCall?.[0].owner_name).toBe('سالم')
})

test('who may not decide on targets reads them', () => {
  open({ canEdit: false })
  // 99.9 must not be rounded up to a target that is met.
  expect(screen.getByTestId('target-row').textContent).toContain('99.9% · Not met')
  for (const id of ['target-input', 'commission-input', 'target-new-name']) expect(screen.queryByTestId(id)).toBeNull()
})

test('whoever sets targets finds his own only to read', () => {
  // Each row needs an owner of its own, because the table uses the owner as its row key.
  const rows = ['Ali', 'Huda'].map(owner => ({ ...ali, owner, targetId: owner }))
  open({ report: { ...report, rows }, isMe: name => name === 'Ali' })
  // Both rows are listed, yet the fields belong to Huda alone; the label tells whose field it is.
  expect(screen.getAllByTestId('target-input').map(input => input.getAttribute('aria-label'))).toEqual(['Target: Huda'])
  expect(screen.getAllByTestId('commission-input')).toHaveLength(1)
})
