import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import type { EcomOrderFin } from '../../foundation/backend/schema'
import { PaymentForm } from './PaymentForm'

const owed = vi.hoisted(() => ({ now: 0 }))
vi.mock('../../foundation/backend/useFigures', () => ({
  useFigures: (_: string, args: object | null) => ({ figures: args && owed.now }),
}))

test.each([
  ['still owes it', 690, '1100', false],
  ['has paid by a receipt', 0, '1100', true],
  ['had paid online, so that his account never bore it', 0, '2300', false],
])('whoever records the payment of a buyer who %s', (_, now, buyer, isWarned) => {
  owed.now = now
  const accounts = { buyer, receivable: '1100' }
  const money: object = { invoice_id: 'i', total: 690, credited: 0, paid_amount: 0, refunded_amount: 0, accounts }
  show(<PaymentForm money={money as EcomOrderFin} take={step => step} onPaid={() => {}} onClose={() => {}} />)
  expect(screen.queryByTestId('eco-pay-booked') !== null).toBe(isWarned)
})
