import { computeInvoiceTotals } from '../../foundation/tax/invoiceMaths'
import { num, roundCents } from '../../foundation/text/numbers'
import type { BilledOrder, PurchaseLine } from '../jsonColumns'

/** How far a bill may be from its order, in percent: the price either way, the quantity above it. */
export const MATCH_TOLERANCE = { pricePct: 2, qtyPct: 0 }
const ROUNDING_NOISE = 1e-9

export interface MatchFinding {
  code: 'billed_qty_exceeds_order' | 'price_variance' | 'billed_before_receipt' | 'billed_item_not_in_order'
  /** The item's code, or its description where it has none. */
  item: string
  /** How much dearer it was billed than ordered; below 0 when it was cheaper. */
  pct?: number
}

export interface MatchResult {
  id: string
  po: string
  status: 'open' | 'awaiting_invoice' | 'matched' | 'partially_billed' | 'exception'
  issues: MatchFinding[]
  /** Both in the currency of the order, with VAT. */
  ordered_total: number
  billed_total: number
  currency: string | null
}

const matchKey = ({ item_code, description }: PurchaseLine) => (item_code || description).trim().toLowerCase()

/** What is ordered or billed of each item, at which prices. */
type Goods = Map<string, { qty: number; price: number }[]>

function goodsOf(lines: readonly PurchaseLine[], rate: number, goods: Goods = new Map()): Goods {
  for (const line of lines) {
    const key = matchKey(line)
    if (!key) continue
    const piece = { qty: num(line.qty), price: num(line.unit_price) * rate }
    const others = goods.get(key)
    if (others) others.push(piece)
    else goods.set(key, [piece])
  }
  return goods
}

const quantityOf = (pieces: { qty: number }[] = []) => pieces.reduce((sum, { qty }) => sum + qty, 0)

/** What a piece costs on average, of the first so many. */
function averagePrice(pieces: { qty: number; price: number }[], wanted: number): number {
  let [left, amount] = [wanted, 0]
  for (const { qty, price } of pieces) {
    amount += Math.min(qty, left) * price
    left -= Math.min(qty, left)
  }
  return wanted > left ? amount / (wanted - left) : 0
}

/**
 * How much dearer the pieces were billed than ordered, in percent. Where an item was ordered at several prices, a bill for
 * a part of it can hold the cheap pieces as well as the dear ones.
 */
function priceVariance(ordered: { qty: number; price: number }[], billed: { qty: number; price: number }[]): number {
  const quantity = quantityOf(billed)
  const asked = averagePrice(billed, quantity)
  const byPrice = ordered.toSorted((a, b) => a.price - b.price)
  const [least, most] = [byPrice, byPrice.toReversed()].map(pieces => averagePrice(pieces, quantity))
  const expected = Math.min(Math.max(asked, least), most)
  return quantity > 0 && expected > 0 ? ((asked - expected) / expected) * 100 : 0
}

/** Compares an order with its receipt and with the bills that name it, item by item. */
export function matchPurchaseOrder(order: BilledOrder, tolerance = MATCH_TOLERANCE): MatchResult {
  const { id, number: po, items, bills, currency_code: currency } = order
  const received = order.status === 'received'
  const ordered = goodsOf(items, 1)
  const billed: Goods = new Map()
  let billedTotal = 0
  for (const bill of bills) {
    // Rates move; what was billed in the order's own currency needs none.
    const rate = bill.currency_code === currency ? 1 : (bill.exchange_rate ?? 1) / (order.exchange_rate ?? 1)
    goodsOf(bill.items, rate, billed)
    billedTotal += num(bill.total) * rate
  }

  /** As it was written first. */
  const written = (key: string): string => {
    const line = [...items, ...bills.flatMap(bill => bill.items)].find(one => matchKey(one) === key)
    return (line?.item_code || line?.description || key).trim()
  }
  const issues: MatchFinding[] = []
  for (const [item, pieces] of ordered) {
    const invoiced = billed.get(item) ?? []
    const quantity = quantityOf(invoiced)
    const variance = priceVariance(pieces, invoiced)
    if (quantity > quantityOf(pieces) * (1 + tolerance.qtyPct / 100) + ROUNDING_NOISE)
      issues.push({ code: 'billed_qty_exceeds_order', item })
    if (Math.abs(variance) > tolerance.pricePct + ROUNDING_NOISE)
      issues.push({ code: 'price_variance', item, pct: roundCents(variance) })
    if (quantity > 0 && !received) issues.push({ code: 'billed_before_receipt', item })
  }
  for (const item of billed.keys()) {
    if (!ordered.has(item)) issues.push({ code: 'billed_item_not_in_order', item })
  }

  const isBilledWhole = [...ordered].every(
    ([item, pieces]) => quantityOf(billed.get(item)) >= quantityOf(pieces) - ROUNDING_NOISE,
  )
  const status = issues.length
    ? 'exception'
    : bills.length === 0 && !received
      ? 'open'
      : isBilledWhole
        ? 'matched'
        : bills.length === 0
          ? 'awaiting_invoice'
          : 'partially_billed'
  return {
    id,
    po,
    status,
    currency,
    issues: issues.map(issue => ({ ...issue, item: written(issue.item) })),
    ordered_total: computeInvoiceTotals(items).totals.total,
    billed_total: roundCents(billedTotal),
  }
}
