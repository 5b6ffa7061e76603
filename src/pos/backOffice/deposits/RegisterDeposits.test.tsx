/*
 * Drives the deposits screen against a stubbed fetch that plays the backend. The tests set the
 * figures and slips first, then render, since the stub reads these variables at the moment it is
 * called. New slips collect in `stored`, and `asked` counts how often the cash position was
 * fetched, which shows whether the screen refreshes it after a change.
 */
import { screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../../tests/screen'
import { tenantContext } from '../../../foundation/backend/tenantContext'
import { todayISO } from '../../../foundation/text/dates'
import { RegisterDeposits } from './RegisterDeposits'

/**
 * A complete slip without id and status, which each test adds.
 */
const SLIP = {
  for_date: '2026-01-01',
  deposited_on: '2026-01-02',
  amount: 40,
  register_id: 'r1',
  created_at: '2026-01-02',
}
let position: object[]
let slips: Record<string, unknown>[]
let stored: Record<string, unknown>[]
let asked: number

// r1 alone should count as holding cash: 0.004 is less than a halala, -0.01 is below zero, and the
// 1.5 of r4 is matched by a drawer counted 1.5 short.
beforeEach(() => {
  position = [
    balance('r1', 100),
    balance('r2', 0.004),
    balance('r3', -0.01),
    { ...balance('r4', 1.5), difference: -1.5 },
  ]
  slips = []
  stored = []
  asked = 0
  tenantContext.set({ id: crypto.randomUUID(), scoped: true, opt: {} })
  vi.stubGlobal('fetch', async (address: string, { method, body }: { method: string; body?: string }) => {
    // Takes the table or function name from the path, with or without the rpc part. An address
    // that does not match leaves the name undefined and gets an empty list at the end.
    const [, name] = /v1\/(?:rpc\/)?(\w+)/.exec(String(address)) ?? []
    if (name === 'pos_cash_position') {
      asked += 1
      return Response.json(position)
    }
    if (name === 'pos_registers')
      return Response.json(['r1', 'r2', 'r3'].map(id => ({ id, code: id, name: id, branch_id: 'mall' })))
    // Answers with the decided slip but leaves `slips` as it was, so the new status on the screen
    // has to come from this reply.
    if (name === 'pos_decide_deposit') {
      const { p_id, p_verified } = JSON.parse(body ?? '{}')
      return Response.json({ ...slips.find(({ id }) => id === p_id), status: p_verified ? 'verified' : 'rejected' })
    }
    // Reads end here; what passes is an insert into the deposits, which is kept and echoed with
    // the status of a new slip.
    if (name !== 'pos_deposits' || method !== 'POST') return Response.json(name === 'pos_deposits' ? slips : [])
    stored.push(JSON.parse(body ?? '{}'))
    return Response.json({ status: 'recorded', ...stored.at(-1) })
  })
})
afterEach(() => vi.unstubAllGlobals())

const balance = (register_id: string, due: number) => ({
  ...{ register_id, collected: 100, refunds: 0, difference: 0, deposited: 0, balance: due, last_deposit_for: null },
})

test('the one register with cash to bring is filled in, not one that was counted short; nothing is no deposit', async () => {
  show(<RegisterDeposits actor="Sara" />)
  await screen.findByText('1 register holds cash not yet deposited.')
  // One fetch must serve both the table and the prefilled form.
  expect(asked).toBe(1)
  click('pos-dep-new')
  expect([field('pos-dep-f-register_id').value, field('pos-dep-f-amount').value]).toEqual(['r1', '100'])
  // Zero counts as filled in, so it takes the rule about amounts to stop it, and nothing may reach
  // the backend.
  type('pos-dep-f-amount', '0')
  click('pos-dep-save')
  await screen.findByText('Amount must be above zero.')
  expect(stored).toEqual([])

  type('pos-dep-f-amount', '60.5')
  // The date is emptied on purpose: the stored slip must still carry today's.
  type('pos-dep-f-deposited_on', '')
  // Remembered before saving, since the wait below looks for a further fetch.
  const before = asked
  click('pos-dep-save')
  await waitFor(() => expect(stored).toHaveLength(1))
  const slip = { register_id: 'r1', branch_id: 'mall', amount: 60.5, deposited_on: todayISO(), created_by: 'Sara' }
  expect(stored[0]).toMatchObject(slip)
  await waitFor(() => expect(asked).toBeGreaterThan(before))
})

test('of several registers the user chooses one', async () => {
  // 0.006 rounds up to a whole hundredth and so counts, unlike the 0.004 above. With two
  // candidates the form must guess neither register nor amount.
  position = [balance('r1', 100), balance('r2', 0.006)]
  show(<RegisterDeposits />)
  await screen.findByText('2 registers hold cash not yet deposited.')
  click('pos-dep-new')
  expect([field('pos-dep-f-register_id').value, field('pos-dep-f-amount').value]).toEqual(['', ''])
})

test('a point that was left out is asked about, before it is stored and before it moves money', async () => {
  slips = [
    { ...SLIP, id: 'typo', status: 'recorded', amount: 1001 },
    { ...SLIP, id: 'right', status: 'recorded', register_id: 'r2' },
    { ...SLIP, id: 'moved', status: 'verified' },
  ]
  // The slip of 1001 is already taken off, which leaves -990.99. Adding it back gives 10.01, the
  // sum that was really due and that the question must name.
  position = [balance('r1', 10.01 - 1001), balance('r2', 0)]
  show(<RegisterDeposits canVerify />)
  await screen.findByText(/above what is due at this register .*10\.01/)
  // Shadows the fetch counter of the same name; here it holds the actions whose question is on the
  // screen.
  const asked = ['verify-typo', 'reject-typo', 'verify-right', 'reject-moved'].filter(name =>
    screen.queryByTestId(`pos-dep-${name}-sure`),
  )
  // Rejecting the mistyped slip needs no question as no money has moved yet, and the 40 on r2
  // matches what was due before it.
  expect(asked).toEqual(['verify-typo', 'reject-moved'])

  click('pos-dep-new')
  type('pos-dep-f-register_id', 'r2')
  // Nothing is due on r2, so 5 is too much: the first save just asks, and the slip is stored after
  // the confirming click.
  type('pos-dep-f-amount', '5')
  click('pos-dep-save')
  await screen.findByText(/above what is due at this register .*0\.00/)
  expect(stored).toEqual([])
  click('pos-dep-save-sure')
  await waitFor(() => expect(stored).toHaveLength(1))
})

test('only an approver decides, once for each slip', async () => {
  slips = [
    { ...SLIP, id: 'new', status: 'recorded' },
    { ...SLIP, id: 'old', status: 'rejected' },
  ]
  const { unmount } = show(<RegisterDeposits />)
  await screen.findByTestId('pos-dep-row-new')
  expect(screen.queryByTestId('pos-dep-verify-new')).toBeNull()
  // The first screen has to go before the second is shown, or both would answer to the same test
  // ids.
  unmount()

  show(<RegisterDeposits canVerify />)
  await screen.findByTestId('pos-dep-verify-new')
  // A rejected slip is settled, so not even an approver is offered a decision on it.
  expect(screen.queryByTestId('pos-dep-verify-old')).toBeNull()
  const before = asked
  click('pos-dep-reject-new')
  await waitFor(() => expect(screen.queryByTestId('pos-dep-reject-new')).toBeNull())
  await waitFor(() => expect(asked).toBeGreaterThan(before))
})
