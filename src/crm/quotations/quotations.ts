import type { Customer, InventoryItem, PriceList, Quotation } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num, textOf } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { priceFor } from '../../sales/invoiceForm/draft'

export const QUOTE_VAT_PCT = 15

type QuoteLine = Quotation['lines'][number]

/** What lines come to in riyals, as the server works it out again. */
export function quoteTotals(lines: readonly Pick<QuoteLine, 'qty' | 'price'>[], vatPct = QUOTE_VAT_PCT) {
  const nets = lines.map(({ qty, price }) => toHalalas(num(qty) * fromHalalas(toHalalas(price))))
  const subtotal = nets.reduce((sum, net) => sum + net, 0)
  const vat = Math.round((subtotal * vatPct) / 100)
  return { subtotal: fromHalalas(subtotal), vat: fromHalalas(vat), total: fromHalalas(subtotal + vat) }
}

export const QUOTE_STATUS_MOVES: Record<Quotation['status'], readonly Quotation['status'][]> = {
  draft: ['sent', 'rejected'],
  sent: ['accepted', 'rejected', 'expired'],
  accepted: [],
  rejected: [],
  expired: [],
  converted: [],
}

export const canMoveQuote = (from: Quotation['status'], to: Quotation['status']): boolean =>
  QUOTE_STATUS_MOVES[from].includes(to)

/** Whether nobody answered a quote by its last day. */
export const isQuoteLapsed = ({ status, valid_until }: Pick<Quotation, 'status' | 'valid_until'>, today: string) =>
  status === 'sent' && Boolean(valid_until) && textOf(valid_until).slice(0, 10) < today

/** A line as it is being written. */
export interface DraftLine extends QuoteLine {
  id: string
  /** What its description and its price came from. */
  item?: InventoryItem
}

export const newQuoteLine = (): DraftLine => ({ id: uid(), description: '', qty: 1, price: '' })

/** Offers an item at the customer's own price. */
export const withItem = (
  line: DraftLine,
  item: InventoryItem,
  customer: Customer | undefined,
  priceLists: readonly PriceList[],
): DraftLine => ({ ...line, item, description: item.name, price: ownPrice(item, customer, priceLists) })

const ownPrice = (item: InventoryItem, customer: Customer | undefined, priceLists: readonly PriceList[]): number =>
  priceFor(customer?.name ?? '', item, customer ? [customer] : [], priceLists)

/** The lines for another customer: nobody is offered the prices of somebody else. Those that were typed stay. */
export const forCustomer = (
  lines: readonly DraftLine[],
  before: Customer | undefined,
  customer: Customer | undefined,
  priceLists: readonly PriceList[],
): DraftLine[] =>
  lines.map(line =>
    line.item && num(line.price) === ownPrice(line.item, before, priceLists)
      ? { ...line, price: ownPrice(line.item, customer, priceLists) }
      : line,
  )

/** The lines that are saved: those that offer something. */
export const finishedLines = (lines: readonly DraftLine[]): QuoteLine[] =>
  lines
    .filter(({ description, qty }) => description.trim() && num(qty) > 0)
    .map(({ description, qty, price }) => ({ description: description.trim(), qty: num(qty), price: num(price) }))
