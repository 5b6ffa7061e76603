/*
 * Checks the list of approved requests that wait to be carried out: dropping a leave asks first,
 * and the hints about money fit the types on the page. The mocked client answers each rpc call
 * with the rows held in this module, which the later cases replace before they show the panel.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import { FulfilmentPanel } from './FulfilmentPanel'

const request = {
  id: 'r',
  number: 'REQ-2026-000001',
  type_code: 'leave',
  title: 'Home',
  requester_name: 'Ali',
  amount: null,
}
/**
 * The mock reads this variable when rpc is called, so assigning new rows before rendering is
 * enough to change the answer.
 */
let rows = [request]
vi.mock('../../foundation/backend/client', () => ({
  supabase: { rpc: async () => ({ data: { rows, count: rows.length, summary: null }, error: null }) },
}))

test('approved leave counts until somebody means it that it doesn’t apply', async () => {
  const onFulfil = vi.fn(async () => true)
  show(<FulfilmentPanel types={[]} onOpen={vi.fn()} onFulfil={onFulfil} />)
  await screen.findByTestId('fulfil-na')
  click('fulfil-na')
  // The first press only raises the question; the outcome is recorded by the second.
  expect(onFulfil).not.toHaveBeenCalled()
  await screen.findByText(/The days of this leave count no more/)
  click('fulfil-na-sure')
  expect(onFulfil).toHaveBeenCalledWith(expect.objectContaining({ id: 'r' }), 'not_applicable', '')
})

// Each case lists the types on the page, then whether the hint for advances and the hint for other
// payments are shown. A mixed page shows both.
test.each([
  [['advance'], [true, false]],
  [['purchase'], [false, true]],
  [
    ['advance', 'purchase'],
    [true, true],
  ],
])('what was paid is entered by hand, but not advances: %s', async (types, told) => {
  // The index becomes the id, so two rows of one case keep distinct React keys.
  rows = types.map((type_code, at) => ({ ...request, id: `${at}`, type_code }))
  show(<FulfilmentPanel types={[]} onOpen={vi.fn()} onFulfil={vi.fn()} />)
  await screen.findAllByTestId('fulfil-row')
  const hints = [/don’t enter them again/, /enter what was paid out/]
  expect(hints.map(hint => screen.queryByText(hint) !== null)).toEqual(told)
})
