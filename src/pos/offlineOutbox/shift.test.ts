import { expect, test } from 'vitest'
import { openShiftError, shiftSummary } from './shift'

const sale = (cash_amount: number, card_amount: number, shift_id = 's') => ({
  shift_id,
  cash_amount,
  card_amount,
  total: cash_amount + card_amount,
  vat_total: 1,
  items_count: 1.5,
})
const refund = (cash_refund: number) => ({ shift_id: 's', cash_refund })
const shift = { id: 's', opening_cash: 500 }

test('a shift expects its opening cash and its cash sales, less what was given back in cash', () => {
  const sales = [sale(1200.5, 0), sale(0, 300), sale(99, 0, 'other')]
  expect(shiftSummary({ ...shift, counted_cash: '1650' }, sales, [refund(50.25)])).toEqual({
    count: 2,
    total: 1500.5,
    vat: 2,
    cash: 1200.5,
    card: 300,
    items: 3,
    refunds: 50.25,
    expected: 1650.25,
    counted: 1650,
    difference: -0.25,
    avg: 750.25,
  })
})

test.each([
  ['nothing sold', shift, [], { expected: 500, avg: 0, counted: null, difference: null }],
  ['refunds that only the shift knows', { ...shift, returns_total: 25 }, [refund(0)], { expected: 475, refunds: 25 }],
  ['an empty drawer', { ...shift, counted_cash: 0 }, [], { counted: 0, difference: -500 }],
])('%s', (_, opened, returns, figures) => {
  expect(shiftSummary(opened, [], returns)).toMatchObject(figures)
})

const open = { status: 'open' as const, cashier_name: 'Sara', register_name: 'R1' }
test.each([
  ['', 'R2', undefined],
  [-1, 'R2', 'amount'],
  ['ten', 'R2', 'amount'],
  [0, 'R1', 'already_open'],
])('opening with %j on %s', (amount, register, error) => {
  expect(openShiftError(amount, [open, { ...open, status: 'closed', register_name: 'R2' }], 'Sara', register)).toBe(
    error,
  )
})
