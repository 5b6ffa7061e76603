import { screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show, type } from '../../../tests/screen'
import { VoucherForm } from './VoucherForm'

const noor = { name: 'Noor', tax_number: '3001' }

function open(kind: 'receipt' | 'payment') {
  const onIssue = vi.fn(async () => null)
  show(
    <VoucherForm {...{ kind, onIssue, customers: [noor], suppliers: [], vaults: ['Safe'], bankAccounts: ['Rajhi'] }} />,
  )
  return onIssue
}

test('a voucher is issued with what belongs to it, and printed when that was asked for', async () => {
  const onIssue = open('payment')
  type('v-party', ' Noor ')
  type('v-amount', '0.004')
  type('v-purpose', 'Taxi ')
  click('v-save')
  expect(screen.getByTestId('voucher-error').textContent).toBe('Fill the required fields: party, amount, purpose')
  expect(onIssue).not.toHaveBeenCalled()

  type('v-amount', '12.345')
  click('v-save')
  const issued = {
    ...{ kind: 'payment', party_type: 'customer', party_name: 'Noor', party_tax_number: '3001', amount: 12.35 },
    ...{ purpose: 'Taxi', method: 'cash', terminal: null, category: null, ref: null },
  }
  await waitFor(() => expect(onIssue).toHaveBeenCalledWith(expect.objectContaining(issued), false))
  // Nothing was saved, and all that was typed is still there.
  await waitFor(() => expect(screen.getByTestId<HTMLInputElement>('v-purpose').value).toBe('Taxi '))
  click('v-save-print')
  await waitFor(() => expect(onIssue).toHaveBeenLastCalledWith(expect.objectContaining(issued), true))
  const [[first], [second]] = onIssue.mock.calls as unknown as [{ id: string }, boolean][]
  expect(second.id).toBe(first.id)
})

test('what a supplier gets is no expense, and a bank has accounts instead of vaults', () => {
  open('payment')
  expect(screen.getByTestId('v-category')).toBeTruthy()
  type('v-party', 'Noor')
  type('v-party-type', 'supplier')
  expect(screen.queryByTestId('v-category')).toBeNull()
  expect(screen.getByTestId<HTMLInputElement>('v-party').value).toBe('')
  type('v-terminal', 'Safe')
  type('v-method', 'bank')
  expect(screen.getByTestId<HTMLInputElement>('v-terminal').value).toBe('')
  type('v-terminal', 'Rajhi')
  expect(screen.getByTestId<HTMLInputElement>('v-terminal').value).toBe('Rajhi')
})
