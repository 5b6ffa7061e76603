/*
 * Runs the whole screen against a mocked rpc that keeps one stored target and answers both the
 * save and the report. The stored values are changed behind the screen's back, as a colleague
 * would. First the two people change different fields and both changes survive; then both change
 * the rate, and the later one is told instead of overwriting it.
 */
import { screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { onToast } from '../../foundation/kit/notices/toasts'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { SalesTargetsMount } from './SalesTargetsMount'

test('who changes a rate puts back no target of a colleague, and hears of it where both changed one', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  tenantContext.set({ id: 'company', scoped: true, plan: true })
  const told: string[] = []
  onToast(({ message }) => told.push(message))
  // The save and the report share this object, so a reload shows whatever was stored last.
  const stored = { id: 't', target_amount: 1000, commission_pct: 2 }
  const rpc = vi.spyOn(supabase, 'rpc').mockImplementation(((procedure: string, { p_changes, p_before }: never) => {
    if (procedure === 'save_changes') {
      // Plays the database's comparison: a rate that differs from the one the screen started from
      // is reported as met, and nothing is stored.
      const isMet = Reflect.get(p_before, 'commission_pct') !== stored.commission_pct
      if (isMet) return Promise.resolve({ data: { met: { commission_pct: stored.commission_pct } } })
      return Promise.resolve({ data: { saved: Object.assign(stored, p_changes) } })
    }
    const { id: targetId, target_amount: target, commission_pct: commissionPct } = stored
    const row = { owner: 'Ali', count: 0, actual: 0, pct: 0, commission: 0, targetId, target, commissionPct }
    return Promise.resolve({ data: { period: '2026-04', actual: 0, target, pct: 0, commission: 0, rows: [row] } })
  }) as never)
  const access = { approvals: ['finance'] }
  show(
    <WorkspaceContext value={{ access, acting: null } as unknown as Workspace}>
      <SalesTargetsMount />
    </WorkspaceContext>,
  )
  await screen.findByTestId('commission-input')

  // The screen still shows 1,000 here. Sending that old amount along with the rate would undo the
  // 5,000.
  stored.target_amount = 5000
  type('commission-input', '3')
  click('target-save')
  await waitFor(() => expect(field('target-input').value).toBe('5,000'))
  expect(stored).toEqual({ id: 't', target_amount: 5000, commission_pct: 3 })
  expect(rpc).toHaveBeenCalledWith('save_changes', expect.objectContaining({ p_changes: { commission_pct: 3 } }))

  // The screen last loaded a rate of 3, so p_before carries 3 against the stored 4 and the 5 is
  // turned down.
  stored.commission_pct = 4
  type('commission-input', '5')
  click('target-save')
  // The reload brings 4, and the typed 5 is dropped because it was meant to replace 3.
  await waitFor(() => expect(field('commission-input').value).toBe('4'))
  expect(told.at(-1)).toContain('Somebody else changed this')
})
