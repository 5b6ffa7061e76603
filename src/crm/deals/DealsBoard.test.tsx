/*
 * Tests the board of deals through what a user sees and presses, with the steps that would save
 * replaced by mocks. The cases cover the confirmed move to the last stage, the colour of late
 * dates, and a form that stays open after a failed save.
 */
import { screen } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Deal } from '../../foundation/backend/schema'
import { addDays, todayISO } from '../../foundation/text/dates'
import { DealsBoard } from './DealsBoard'

/**
 * The id serves as the customer's name too; the changes come last and win over these defaults.
 */
const deal = (id: string, stage: Deal['stage'], changes: Partial<Deal> = {}) =>
  ({ id, stage, customer_name: id, deal_value: 5, follow_up_date: null, interactions: [], ...changes }) as Deal

/**
 * Shows the board and answers its mocks. Given props are spread after them, so a test can replace
 * any of them.
 */
function open(props: Partial<ComponentProps<typeof DealsBoard>> = {}) {
  const steps = { addDeal: vi.fn(), updateDeal: vi.fn(async () => true), logInteraction: vi.fn(), onAdding: vi.fn() }
  show(<DealsBoard deals={[]} customers={[]} withOutcome {...steps} {...props} />)
  return steps
}

test.each([
  ['with outcomes', true, ['deal-next-d', 'deal-log-d', 'deal-lost-d'], { stage: 'won', outcome: 'won' }],
  ['on an older database', false, ['deal-next-d', 'deal-log-d'], { stage: 'won' }],
])('a deal under negotiation is won or lost, %s', async (_, withOutcome, offered, saved) => {
  const { updateDeal } = open({ withOutcome, deals: [deal('d', 'negotiation'), deal('w', 'won')] })
  // The buttons inside a popover belong to the question and aren't offered until it is asked.
  const buttons = [...field('deal-d').querySelectorAll('button:not([popover] *)')]
  expect(buttons.map(button => button.getAttribute('data-testid'))).toEqual(offered)
  expect(screen.queryByTestId('deal-next-w')).toBeNull()
  // This deal has no outcome at all, and one that isn't marked as lost reads as won.
  expect(field('deal-outcome-w').textContent).toBe('Won')
  // The first press only asks; nothing may be saved before the answer.
  click('deal-next-d')
  expect(updateDeal).not.toHaveBeenCalled()
  click('deal-next-d-sure')
  // A second press while the first is being saved must not move the deal twice, hence the single
  // call expected below.
  click('deal-next-d-sure')
  await vi.waitFor(() => expect(field('deal-next-d').disabled).toBe(false))
  expect(updateDeal.mock.calls).toEqual([['d', saved]])
})

test('only a follow-up of the past is late, of a deal that isn’t closed', () => {
  // The days differ from each other, because each card is found by the text of its date.
  const dates = [todayISO(), addDays(-1), addDays(-2)]
  // The third deal has the oldest date but is won, so its date must not turn red.
  const stages = ['new', 'new', 'won'] as const
  open({ deals: stages.map((stage, at) => deal(`${at}`, stage, { follow_up_date: dates[at] })) })
  expect(dates.map(day => /rose/.test(screen.getByText(day).className))).toEqual([false, true, false])
})

test('a deal that wasn’t saved stays as it was typed', async () => {
  const { addDeal, onAdding } = open({ adding: true })
  // The first save fails with null, the second one succeeds.
  addDeal.mockResolvedValueOnce(null).mockResolvedValueOnce({})
  // The customer's name is required, so nothing is sent while it is empty.
  click('deal-save')
  expect(addDeal).not.toHaveBeenCalled()
  type('deal-customer', 'Noor')
  click('deal-save')
  await vi.waitFor(() => expect(field('deal-save').disabled).toBe(false))
  expect(field('deal-customer').value).toBe('Noor')
  click('deal-save')
  await vi.waitFor(() => expect(onAdding).toHaveBeenCalledWith(false))
  // Index 0 is the save that failed; this is the repeated one, with the name still in place.
  expect(addDeal.mock.calls[1]).toEqual([
    { customer_name: 'Noor', deal_value: 0, stage: 'new', follow_up_date: null, interactions: [] },
  ])
})
