import type { RfqQuote } from '../../foundation/backend/schema'
import { accountOf } from '../../foundation/lists/partyAccounts'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num, textOf } from '../../foundation/text/numbers'
import type { PurchaseLine } from '../jsonColumns'

/** The lines that say what is needed; null while there is none, or one of them without a quantity. */
export function validateRequisition(lines: readonly PurchaseLine[]): PurchaseLine[] | null {
  const filled = lines.filter(({ description, item_code }) => description.trim() || item_code.trim())
  return filled.length > 0 && filled.every(({ qty }) => num(qty) > 0) ? filled : null
}

/** What a supplier asks for each line of a requisition: 0 for one that they don't supply. */
export const quoteLinesFromPrices = (lines: readonly PurchaseLine[], prices: Record<string, string>): PurchaseLine[] =>
  lines.map(line => ({ ...line, qty: num(line.qty), unit_price: num(prices[line.id]) }))

/** What a quote comes to with VAT, rounded once, as the server rounds it. */
export const rfqQuoteTotal = (lines: readonly PurchaseLine[]): number =>
  fromHalalas(
    toHalalas(
      lines.reduce(
        (sum, { qty, unit_price, tax_rate }) =>
          sum + num(qty) * num(unit_price) * (1 + (textOf(tax_rate) ? num(tax_rate) : VAT_PERCENT) / 100),
        0,
      ),
    ),
  )

export interface RankedQuote extends RfqQuote {
  /** From 1. */
  rank: number
  best: boolean
  /** Lines that the supplier gave no price for. */
  unpriced: number
}

const currencyOf = (quote?: RfqQuote) => quote?.currency_code || 'SAR'

/** Of each supplier the quote that counts, which is the newest. They come newest first. */
export function currentQuotes(offered: readonly RfqQuote[]): RfqQuote[] {
  const newest = new Map(offered.toReversed().map(quote => [accountOf(quote, 'supplier_name'), quote]))
  return offered.filter(quote => newest.get(accountOf(quote, 'supplier_name')) === quote)
}

/**
 * The quotes for one request, the best first: whoever supplies everything, then the lowest total, then the shortest time.
 * The newest has the currency to compare in.
 */
export function rankQuotes(offered: readonly RfqQuote[]) {
  const quotes = currentQuotes(offered)
  const currency = currencyOf(quotes[0])
  const days = ({ delivery_days }: RfqQuote) => delivery_days ?? Number.POSITIVE_INFINITY
  const ranked = quotes
    .filter(quote => currencyOf(quote) === currency)
    .map(quote => ({ ...quote, unpriced: quote.lines.filter(({ unit_price }) => num(unit_price) <= 0).length }))
    .sort(
      (a, b) =>
        Number(a.unpriced > 0) - Number(b.unpriced > 0) ||
        num(a.total) - num(b.total) ||
        (days(a) === days(b) ? 0 : days(a) - days(b)),
    )
    .map((quote, at): RankedQuote => ({ ...quote, rank: at + 1, best: at === 0 }))
  return { currency, ranked, incomparable: quotes.filter(quote => currencyOf(quote) !== currency) }
}
