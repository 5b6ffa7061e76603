import { expect, test } from 'vitest'
import {
  addCartLine,
  cartItemCount,
  cartTotals,
  cashSuggestions,
  emptyCart,
  exceedsDiscountCap,
  type PosCart,
  type PosCartLine,
  type SaleItem,
  setCartLineQty,
  settlePayment,
  shownDiscount,
  storedDiscount,
  updateCartLine,
} from './cart'

const item = (code: string, more: Partial<SaleItem> = {}): SaleItem => ({
  id: code,
  code,
  name: code,
  barcode: null,
  sale_price: 10,
  qty: 5,
  tracking: 'none',
  asset_category: null,
  ...more,
})
const cartOf = (...items: [SaleItem, number?][]) =>
  items.reduce((cart, [added, qty]) => addCartLine(cart, added, qty), emptyCart())
const quantities = (cart: PosCart) => cart.lines.map(line => line.qty)

test.each([
  ['an item scanned again', cartOf([item('A')], [item('B')], [item('A')], [item('A'), 0.1]), [2.1, 1]],
  ['fractions that no binary number holds', cartOf([item('A'), 1.1], [item('A'), 2.2]), [3.3]],
  [
    'units with serial numbers',
    cartOf([item('A', { tracking: 'serial' })], [item('A', { tracking: 'serial' })]),
    [1, 1],
  ],
  ['a quantity that is none', cartOf([item('A'), Number.NaN], [item('A'), 0]), [2]],
])('%s', (_, cart, expected) => {
  expect(quantities(cart)).toEqual(expected)
  expect(cartItemCount(cart)).toBeCloseTo(expected.reduce((sum, qty) => sum + qty))
})

test.each<[string, Partial<PosCartLine>]>([
  ['another price', { unit_price: 8, price_overridden: true }],
  ['a discount of its own', { discount_value: 1 }],
])('a line with %s takes up no further scan', (_, change) => {
  const cart = cartOf([item('A')])
  const again = addCartLine(updateCartLine(cart, cart.lines[0].id, change), item('A'))
  expect(again.lines.map(line => line.unit_price)).toEqual([change.unit_price ?? 10, 10])
  expect(quantities(cart)).toEqual([1])
})

test.each([[0], [-1], ['x']])('the quantity %j takes a line away', qty => {
  const cart = cartOf([item('A')], [item('B')])
  expect(setCartLineQty(cart, cart.lines[0].id, qty).lines.map(line => line.item_code)).toEqual(['B'])
})

test('one less of goods by weight leaves no loose decimals', () => {
  const cart = cartOf([item('A'), 1.45])
  expect(quantities(setCartLineQty(cart, cart.lines[0].id, 1.45 - 1))).toEqual([0.45])
})

const discounted = (onLine: number, onInvoice: number): PosCart => {
  const cart = cartOf([item('A', { sale_price: 50 }), 2])
  return { ...updateCartLine(cart, cart.lines[0].id, { discount_value: onLine }), discount_value: onInvoice }
}
const forty = cartOf([item('A', { sale_price: 34.78 })])
test.each([
  ['exactly the limit, on the line and the invoice together', discounted(2.5, 5), 10, false],
  ['a halala more', discounted(2.5, 5.01), 10, true],
  ['four riyals off forty', { ...forty, ...storedDiscount('amount', 4) }, 10, false],
  ['four riyals off a line of forty', updateCartLine(forty, forty.lines[0].id, storedDiscount('amount', 4)), 10, false],
  ['a tenth that is rounded up', { ...forty, ...storedDiscount('percent', 10) }, 10, false],
  ['no limit', discounted(50, 0), '', false],
  ['nothing allowed', discounted(0, 0.01), 0, true],
  ['nothing given', discounted(0, 0), 0, false],
  ['an empty cart', emptyCart(), 0, false],
])('discounts: %s', (_, cart, cap, exceeds) => {
  expect(exceedsDiscountCap(cart, cap)).toBe(exceeds)
})

test.each([
  ['one item', [100], 5, 110],
  ['items whose VAT is rounded one by one', [40, 6], 5, 47.9],
  ['a price that none without VAT leads to', [34.78], 5, 35],
  ['all that there is to pay', [10.05], 11.56, 0],
])('riyals off %s come off what the customer pays', (_, prices, off, total) => {
  const cart = cartOf(...prices.map((sale_price): [SaleItem] => [item(`${sale_price}`, { sale_price })]))
  const discounted = { ...cart, ...storedDiscount('amount', off) }
  const totals = cartTotals(discounted)
  expect([shownDiscount(discounted), totals.total]).toEqual([off, total])
  expect(totals.afterDiscount + totals.vat).toBeCloseTo(total, 4)
})

test.each([
  ['ten at 1.00', 0.8696, 10, {}, { total: 10, vat: 1.3 }],
  ['a price that none without VAT leads to', 8.6957, 1, {}, { total: 10, vat: 1.3 }],
  ['a box at 5.00, whose price was typed with two decimals', 4.35, 24, {}, { total: 120, vat: 15.6 }],
  ['a tenth off that', 4.35, 24, { discount_type: 'percent', discount_value: 10 } as const, { total: 108, vat: 14.04 }],
  ['a thousand whose VAT would be lost in the price of one', 0.1, 1000, {}, { total: 115, vat: 15 }],
])('customers pay the price that they read: %s', (_, sale_price, qty, discount, totals) => {
  const cart = cartOf([item('A', { sale_price }), qty])
  expect(cartTotals({ ...cart, ...discount })).toMatchObject(totals)
  // Off the line it is as much as off the sale.
  const lines = cart.lines.map(line => ({ ...line, ...discount }))
  expect(cartTotals({ ...cart, lines })).toMatchObject(totals)
})

const paid = (cashBooked: number, cardBooked: number, tendered: number, change: number, method: string) => ({
  ok: true,
  cashBooked,
  cardBooked,
  tendered,
  change,
  method,
})
test.each([
  [
    { total: 100, card: 30, cash: 50 },
    { ok: false, error: 'short', missing: 20 },
  ],
  [{ total: 100, card: 30, cash: 80 }, paid(70, 30, 110, 10, 'cash')],
  [{ total: 100, card: 100 }, paid(0, 100, 100, 0, 'bank')],
  [{ total: 100, card: 60, cash: 40 }, paid(40, 60, 100, 0, 'bank')],
  [{ total: 100, card: 50, cash: 50 }, paid(50, 50, 100, 0, 'cash')],
  [{ total: 0 }, paid(0, 0, 0, 0, 'cash')],
  [
    { total: 100, card: 120 },
    { ok: false, error: 'card_over' },
  ],
  [
    { total: 100, card: 120, cash: -1 },
    { ok: false, error: 'negative' },
  ],
  // 0.1 + 0.2 is more than 0.3 in binary fractions.
  [{ total: 0.3, card: 0.1, cash: 0.2 }, paid(0.2, 0.1, 0.3, 0, 'cash')],
])('paying %j', (payment, settlement) => {
  expect(settlePayment(payment)).toEqual(settlement)
})

test.each([
  [37.5, [37.5, 40, 50, 100, 200, 500]],
  [0, [0]],
  [99.01, [99.01, 100, 200, 500]],
])('what customers hand over for %d', (amount, expected) => {
  expect(cashSuggestions(amount)).toEqual(expected)
})

test('the cart and the invoice price a basket alike', () => {
  const cart = {
    ...cartOf([item('A', { sale_price: 3.33 }), 3]),
    discount_type: 'percent' as const,
    discount_value: 10,
  }
  expect(cartTotals(cart)).toEqual({ subtotal: 9.99, invoiceDiscount: 1, afterDiscount: 8.99, vat: 1.35, total: 10.34 })
})
