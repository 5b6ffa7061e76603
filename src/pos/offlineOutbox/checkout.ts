import { uid } from '../../foundation/text/uid'
import type { PaidSettlement, PosCart, SaleItem } from './cart'
import { keepSale, offlineStockShortfall, whileSending } from './outbox'
import { buildSale, type PosCheckoutPayload, type SalePlace } from './posInvoice'
import type { ReceiptModel } from './receipt'
import {
  answerTo,
  type CheckoutError,
  isTransientError,
  type PosCheckoutResult,
  refusalOf,
  type SendSale,
} from './syncOutbox'

/** A payment as the cashier confirmed it. */
export type ConfirmedPayment = PaidSettlement & { cardRef?: string }

interface Order {
  tenant: string
  cart: PosCart
  paid: ConfirmedPayment
  place: SalePlace
  /** With the stock that this device knows of. */
  items: readonly SaleItem[]
}

export type CheckoutOutcome =
  | { kind: 'booked'; receipt: ReceiptModel; booked: PosCheckoutResult }
  /** On this device, until the network is back. */
  | { kind: 'kept'; receipt: ReceiptModel }
  // In these cases nothing was sold, and the cart stays.
  | { kind: 'refused'; code: string }
  | { kind: 'short'; codes: string[] }
  | { kind: 'not_stored' | 'unconfirmed' }
  /** The database has no `pos_checkout`, and the sale has to be booked in another way. */
  | { kind: 'missing'; payload: PosCheckoutPayload }

/** Sells one cart after the other on one screen. A sale that is confirmed again, unchanged, is sold once. */
export function createCheckout(send: SendSale): (order: Order) => Promise<CheckoutOutcome> {
  let last = { sale: '', key: '' }
  let isMissing = false

  return async order => {
    const { tenant, cart, paid, place } = order
    const { lines, discount_type, discount_value, customer } = cart
    const payment = [paid.cashBooked, paid.cardBooked, paid.cardRef ?? '']
    const sale = JSON.stringify([place.shift.id, lines, discount_type, discount_value, customer, payment])
    if (sale !== last.sale) last = { sale, key: uid() }

    const payload = buildSale(cart, paid, place, last.key)
    if (isMissing) return { kind: 'missing', payload }
    const outcome = await whileSending(tenant, payload, () => sell(order, payload, send))
    isMissing = outcome.kind === 'missing'
    if (['booked', 'kept', 'refused'].includes(outcome.kind)) last = { sale: '', key: '' }
    return outcome
  }
}

async function sell(order: Order, payload: PosCheckoutPayload, send: SendSale): Promise<CheckoutOutcome> {
  if (!navigator.onLine) {
    const short = offlineStockShortfall(order.tenant, order.cart, order.items)
    return short.length > 0 ? { kind: 'short', codes: short.map(({ code }) => code) } : keep(order.tenant, payload)
  }
  const { data, error } = await answerTo(payload, send)
  if (data) {
    const receipt = data.sale.receipt ?? payload.receipt
    return { kind: 'booked', receipt: { ...receipt, number: data.invoice.number ?? '' }, booked: data }
  }
  if (isProcedureMissing(error)) return { kind: 'missing', payload }
  const code = refusalOf(error)
  if (code) return { kind: 'refused', code }
  // Only the answer may have been lost. So the sale is kept whatever the stock: the server decides when it comes again.
  return isTransientError(error) ? keep(order.tenant, payload) : { kind: 'unconfirmed' }
}

const isProcedureMissing = ({ code = '', message = '' }: CheckoutError): boolean =>
  ['PGRST202', '42883'].includes(code) || /could not find the function/i.test(message)

async function keep(tenant: string, payload: PosCheckoutPayload): Promise<CheckoutOutcome> {
  const receipt = await keepSale(tenant, payload)
  return receipt ? { kind: 'kept', receipt } : { kind: 'not_stored' }
}
