import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import { BankReconciliationMount } from './BankReconciliationMount'

const leads = { known: [], card_days: [], salaries: [], locked_through: null, opened_on: null }
vi.mock('../../foundation/backend/useFigures', () => ({
  useFigures: (name: string, args: object | null) => ({ figures: args && (name === 'statement_leads' ? leads : []) }),
}))
vi.mock('../../foundation/backend/sharedTables', async original => ({
  ...(await original<object>()),
  useSharedTable: () => ({ rows: ['Rajhi', 'Alinma'].map(name => ({ id: name, bank_name: name })) }),
}))
let answer = () => {}
vi.mock('../../foundation/backend/client', () => ({
  supabase: {
    rpc: () =>
      new Promise(done => {
        answer = () => done({ data: [] })
      }),
  },
}))

test.each([
  ['Rajhi', true],
  ['Alinma', false],
])('a statement that was read for one account is shown for %s: %s', async (account, isShown) => {
  show(<BankReconciliationMount />)
  type('recon-account', 'Rajhi')
  const file = new File(['Date,Details,Amount\n2026-03-01,Fee,-5.75'], 'march.csv')
  const before = answer
  fireEvent.change(field('recon-file'), { target: { files: [file] } })
  await vi.waitFor(() => expect(answer).not.toBe(before))
  type('recon-account', account)
  await act(async () => answer())
  expect(screen.queryByTestId('recon-red') !== null).toBe(isShown)
})
