import { expect, test, vi } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import type { EcomOrderFin } from '../../foundation/backend/schema'
import { RefundForm } from './RefundForm'

test('a refund can be sent again after a lost answer, also once the page shows it', () => {
  const money = { order_id: 'o', paid_amount: 300, refunded_amount: 0, banked: 100 } as EcomOrderFin
  const formOf = (now: EcomOrderFin) => <RefundForm money={now} take={vi.fn()} onClose={vi.fn()} />
  const { rerender } = show(formOf(money))
  type('eco-refund-reason', 'Scratched')
  type('eco-refund-amount', '200.01')
  expect(field('eco-refund-save').disabled).toBe(true)
  type('eco-refund-amount', '150')
  rerender(formOf({ ...money, refunded_amount: 150 }))
  expect(field('eco-refund-save').disabled).toBe(false)
})

test.each([
  ['200.01', /Refund the rest from the company’s bank.*200/],
  ['300.01', /Refund is more than was paid \(\W*300/],
])('says of %s what stands in its way', (amount, told) => {
  const money = { order_id: 'o', paid_amount: 300, refunded_amount: 0, banked: 100 } as EcomOrderFin
  show(<RefundForm money={money} take={vi.fn()} onClose={vi.fn()} />)
  type('eco-refund-amount', amount)
  expect(document.body.textContent).toMatch(told)
})
