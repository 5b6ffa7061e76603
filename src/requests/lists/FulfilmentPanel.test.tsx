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
vi.mock('../../foundation/backend/client', () => ({
  supabase: { rpc: async () => ({ data: { rows: [request], count: 1, summary: null }, error: null }) },
}))

test('approved leave counts until somebody means it that it doesn’t apply', async () => {
  const onFulfil = vi.fn(async () => true)
  show(<FulfilmentPanel types={[]} onOpen={vi.fn()} onFulfil={onFulfil} />)
  await screen.findByTestId('fulfil-na')
  click('fulfil-na')
  expect(onFulfil).not.toHaveBeenCalled()
  await screen.findByText(/The days of this leave count no more/)
  click('fulfil-na-sure')
  expect(onFulfil).toHaveBeenCalledWith(expect.objectContaining({ id: 'r' }), 'not_applicable', '')
})
