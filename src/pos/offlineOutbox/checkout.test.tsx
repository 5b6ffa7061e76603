import { beforeEach, expect, test } from 'vitest'
import { addCartLine, cartTotals, emptyCart, type PosCart, settlePayment } from './cart'
import { createCheckout } from './checkout'
import { outcomeMessage } from './messages'
import { readOutbox } from './outbox'
import type { PosCheckoutPayload } from './posInvoice'
import type { CheckoutError } from './syncOutbox'

const customer = { id: 'c', name: 'Sami', code: 'C1', tax_number: null, address: 'Olaya', national_address: null }
const item = { id: 'a', code: 'A', name: 'Tea', barcode: null, sale_price: 50, tracking: 'none', asset_category: null }
const items = [{ ...item, tracking: 'none' as const, qty: 1 }]

let online: boolean
let sent: PosCheckoutPayload[]
let answer: CheckoutError | null

beforeEach(() => {
  localStorage.clear()
  online = true
  Object.defineProperty(navigator, 'onLine', { configurable: true, get: () => online })
  sent = []
  answer = null
})

const newCheckout = () =>
  createCheckout(async payload => {
    sent.push(payload)
    if (answer) return { error: answer }
    const warnings = [{ kind: 'negative_stock', code: 'A' }]
    return { data: { invoice: { number: 'INV-7' }, sale: { receipt: null }, warnings, replayed: false } as never }
  })

const orderOf = (cart: PosCart) => {
  const { total } = cartTotals(cart)
  const paid = settlePayment({ total, card: total })
  if (!paid.ok) throw new Error(paid.error)
  const place = { shift: { id: 's', number: 'SH-1' }, cashier: 'Sara', customers: [customer], numbering: true }
  return { tenant: 't', cart, paid, items, place: { ...place, settings: { company_name: 'Shop', logo: 'data:' } } }
}
const cart = addCartLine(emptyCart(), items[0])

test('confirmed again unchanged, a sale keeps its key; changed, refused or sold it gets another', async () => {
  const checkOut = newCheckout()
  const run = async (basket: PosCart, error: CheckoutError | null) => {
    answer = error
    return (await checkOut(orderOf(basket))).kind
  }
  const odd = { message: 'odd', code: '22000' }
  const refusal = { message: 'pos_checkout:discount_cap', code: 'P0001' }
  expect([
    await run(cart, odd),
    await run(cart, refusal),
    await run(cart, odd),
    await run({ ...cart, customer: 'Sami' }, null),
    await run({ ...cart, customer: 'Sami' }, null),
  ]).toEqual(['unconfirmed', 'refused', 'unconfirmed', 'booked', 'booked'])
  const keys = sent.map(payload => payload.idem_key)
  expect(keys.map(key => keys.indexOf(key))).toEqual([0, 0, 2, 3, 4])
})

test('a sale says who bought, who sold and how it was paid', async () => {
  const checkOut = newCheckout()
  await checkOut(orderOf(cart))
  await checkOut(orderOf({ ...cart, customer: 'Sami' }))
  const [walkIn, known] = sent
  expect(walkIn.invoice).toMatchObject({ number: null, customer_name: 'عميل نقدي', customer_code: '', total: 57.5 })
  expect(walkIn.invoice).not.toHaveProperty('customer_id')
  expect(walkIn.invoice.payment_ref).toBe('POS SH-1 | Sara | cash 0.00 card 57.50')
  expect(walkIn.invoice.items[0]).not.toHaveProperty('item_id')
  expect(known.invoice).toMatchObject({ customer_id: 'c', customer_code: 'C1', customer_address: 'Olaya' })
  // A logo is large, and every sale would carry it.
  expect(known.receipt.company).toMatchObject({ name: 'Shop', logo: '' })
})

test('the cashier gets the invoice’s number, and is told what needs a look', async () => {
  const outcome = await newCheckout()(orderOf(cart))
  expect(outcome).toMatchObject({ kind: 'booked', receipt: { number: 'INV-7' } })
  expect(outcomeMessage(outcome, 'en')?.text.replace(/[\u2066-\u2069]/g, '')).toBe(
    'Invoice INV-7 issued. Heads-up: negative stock for A.',
  )
})

test('without a network a sale is kept as long as the known stock lasts', async () => {
  const checkOut = newCheckout()
  online = false
  expect(await checkOut(orderOf(cart))).toMatchObject({ kind: 'kept', receipt: { provisional: true } })
  expect(await checkOut(orderOf(cart))).toEqual({ kind: 'short', codes: ['A'] })
  // The server may have booked this one: only its answer got lost.
  online = true
  answer = { message: 'Failed to fetch', status: 0 }
  expect(await checkOut(orderOf(cart))).toMatchObject({ kind: 'kept' })
  expect(readOutbox('t').map(entry => entry.provisional_no.slice(-4))).toEqual(['0001', '0002'])
})

test('a database that can’t sell is asked once', async () => {
  const checkOut = newCheckout()
  answer = { message: 'Could not find the function public.pos_checkout', code: 'PGRST202', status: 404 }
  const [{ idem_key }] = [await checkOut(orderOf(cart))].flatMap(outcome =>
    'payload' in outcome ? outcome.payload : [],
  )
  expect(await checkOut(orderOf(cart))).toMatchObject({ kind: 'missing', payload: { idem_key } })
  expect(sent).toHaveLength(1)
})

test.each([
  ['discount_cap', 'Discount exceeds the register limit.'],
  ['new_rule', 'Sale rejected: new_rule'],
])('the refusal %s reads "%s"', (code, text) => {
  expect(outcomeMessage({ kind: 'refused', code }, 'en')?.text).toBe(text)
})
