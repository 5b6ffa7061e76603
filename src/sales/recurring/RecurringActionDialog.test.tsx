/*
 * Checks the dialog that confirms an action on a recurring template: what it demands before the
 * button works, and what it hands to the caller. Each case opens it through one helper with the
 * same template and a fixed today of 10 May 2026. The mocked handlers then show the choices that
 * were confirmed and whether the dialog closed.
 */
import { screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { RecurringTemplate } from '../../foundation/backend/schema'
import { RecurringActionDialog } from './RecurringActionDialog'
import type { TemplateActionKind } from './recurringSteps'

/**
 * The cast lets the tests get by with a few fields; a case that needs more adds them through the
 * changes.
 */
const row = { id: 'r1', title: 'Rent', customer_name: 'Noor', end_date: null, max_runs: null } as RecurringTemplate

function ask(kind: TemplateActionKind, changes: Partial<RecurringTemplate> = {}) {
  // The answer true means that the action went through, after which the dialog closes. A case can
  // replace it before it confirms.
  const onConfirm = vi.fn().mockResolvedValue(true)
  const onClose = vi.fn()
  show(
    <RecurringActionDialog
      request={{ kind, row: { ...row, ...changes } }}
      today="2026-05-10"
      onClose={onClose}
      onConfirm={onConfirm}
    />,
  )
  return { onConfirm, onClose }
}
const canConfirm = () => !field('rec-confirm').disabled

test('a pause needs a reason, and ends after today if it does by itself', async () => {
  const { onConfirm, onClose } = ask('pause')
  // The blanks don't count, which leaves one character, too short for a reason. ' Works ' passes
  // and is handed on as 'Works'.
  type('rec-reason', ' x ')
  expect(canConfirm()).toBe(false)
  type('rec-reason', ' Works ')
  expect(canConfirm()).toBe(true)
  // Today itself is refused as the end of a pause; the day after is the first that is accepted.
  type('rec-until', '2026-05-10')
  expect(canConfirm()).toBe(false)
  type('rec-until', '2026-05-11')
  click('rec-confirm')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(onConfirm).toHaveBeenCalledWith({ kind: 'pause', row, reason: 'Works', until: '2026-05-11', policy: 'skip' })
})

test('billing unattended takes a yes, and says when it has no end', async () => {
  const { onConfirm, onClose } = ask('auto')
  // The caller answers that the action failed, so the dialog has to stay open and its button has
  // to work again.
  onConfirm.mockResolvedValue(false)
  expect(screen.getByText(/Note: this template has no end date\./)).toBeDefined()
  expect(canConfirm()).toBe(false)
  click('rec-ack')
  click('rec-confirm')
  await waitFor(() => expect(canConfirm()).toBe(true))
  expect(onConfirm).toHaveBeenCalledOnce()
  expect(onClose).not.toHaveBeenCalled()
})

// Counted in months, a start on 10 April has two dates up to today, 10 April and 10 May. The other
// two starts have one each, and for those nothing is said about catching up.
test.each([
  ['2026-05-10', false],
  ['2026-04-30', false],
  ['2026-04-10', true],
])('billing unattended from %s on tells of what it catches up with: %s', (start_date, tells) => {
  ask('auto', { start_date, frequency: 'monthly', status: 'active', runs_done: 0 })
  expect(screen.queryByTestId('rec-catch-up') !== null).toBe(tells)
})

test('missed cycles are skipped, unless somebody wants them billed', async () => {
  const { onConfirm } = ask('resume')
  click('rec-policy-catch')
  click('rec-confirm')
  await waitFor(() => expect(onConfirm.mock.calls[0][0]).toMatchObject({ kind: 'resume', policy: 'catch' }))
})

test('after a failure the missed cycles are billed, unless somebody leaves them out', async () => {
  // The failed cycle turns the preset choice from skipping to billing, so the test confirms
  // without picking a policy.
  const { onConfirm } = ask('resume', { failed_cycle: '2026-05-01' })
  click('rec-confirm')
  await waitFor(() => expect(onConfirm.mock.calls[0][0]).toMatchObject({ policy: 'catch' }))
})
