import { screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { SupplierPaymentForm } from './SupplierPaymentForm'

let bills = [
  { id: 'euros', number: 'PUR-1', total: 44_000, remaining: 44_000, abroad: true },
  { id: 'riyals', number: 'PUR-2', total: 500, remaining: 500, abroad: false },
]
vi.mock('./supplierFigures', () => ({
  useSupplierFigures: () => ({ figures: { rows: bills }, failed: false, retry: () => {} }),
}))

test('only a bill in foreign currency is settled by another amount, near what is owed', async () => {
  const onSave = vi.fn(async () => false)
  show(
    <SupplierPaymentForm
      target={{ account: 's', supplier: 'Torino', billId: 'euros' }}
      {...{ onSave }}
      onClose={() => {}}
    />,
  )
  const offered = (amount: string) => {
    type('pay-amount', amount)
    return screen.queryByTestId('pay-in-full') !== null
  }
  expect(['44000', '39000', '49000', '44112'].map(offered)).toEqual([false, false, false, true])
  expect(field('pay-save').disabled).toBe(true)
  click('pay-in-full')
  click('pay-save')
  await waitFor(() =>
    expect(onSave).toHaveBeenCalledWith(expect.objectContaining({ amount: 44_112, purchase_id: 'euros' }), {
      settles: 44_000,
    }),
  )
  type('pay-bill', 'riyals')
  expect(offered('499')).toBe(false)
})

test('a payment whose answer was lost can go out again, though nothing is owed by then', async () => {
  const onSave = vi.fn(async () => {
    bills = []
    return null
  })
  show(
    <SupplierPaymentForm
      target={{ account: 's', supplier: 'Noor', billId: 'riyals' }}
      {...{ onSave }}
      onClose={() => {}}
    />,
  )
  click('pay-save')
  await waitFor(() => expect(screen.getByTestId('pay-form').textContent).toMatch(/Maximum: .?0\.00/))
  click('pay-save')
  await waitFor(() => expect(onSave).toHaveBeenCalledTimes(2))
  const [[first], [second]] = onSave.mock.calls as unknown[][]
  expect(second).toEqual(first)
  type('pay-amount', '501')
  expect(field('pay-save').disabled).toBe(true)
})
