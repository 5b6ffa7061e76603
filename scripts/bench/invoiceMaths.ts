/*
 * Times two pure calculations on made-up data, without a server or a browser, and reports the
 * median of each.
 */
import { listSummary } from '../../src/foundation/lists/listSummary'
import { invoiceTotals } from '../../src/foundation/tax/invoiceMaths'
import { median, milliseconds, type Report, timesOf } from './report'

/** What a form works out at every keystroke, and a list at every change of its filter. */
export default async function invoiceMaths(report: Report): Promise<void> {
  // Quantities run from 1 to 7 and discounts from 0 to 4 percent, so every fifth line has no
  // discount.
  const items = Array.from({ length: 500 }, (_, at) => ({
    qty: 1 + (at % 7),
    unit_price: 3.35 + at * 1.17,
    discount_type: 'percent',
    discount_value: at % 5,
  }))
  const totals = await timesOf(async () => invoiceTotals(items, 'percent', 7), 100)
  report('Totals of an invoice with 500 lines', milliseconds(median(totals)), 'under 1 ms')

  const dollars = { currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75 }
  // The remainders mix the cases. Row 12 is active, dated January, on credit and in dollars, with
  // a total of 127; row 20 is canceled. Where at % 4 is not 0, false is spread, which adds
  // nothing.
  const rows = Array.from({ length: 10_000 }, (_, at) => ({
    status: at % 20 ? 'active' : 'canceled',
    date: `2026-${String((at % 12) + 1).padStart(2, '0')}-10`,
    total: 115 + at,
    vat_total: 15,
    payment_method: at % 3 ? 'cash' : 'credit',
    customer_name: `شركة ${at % 900}`,
    ...(at % 4 === 0 && { ...dollars, exchange_rate_date: '2026-01-01' }),
  }))
  const summaries = await timesOf(async () => listSummary({ rows, partyKey: 'customer_name' }))
  report('Summary of a list of 10000 invoices', milliseconds(median(summaries)), 'under 100 ms')
}
