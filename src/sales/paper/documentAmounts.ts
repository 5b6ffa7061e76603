import { functionalAmountOf } from '../../foundation/tax/currency'
import { type DocumentRecord, documentCurrency, type SummaryRow } from '../../foundation/tax/documentParts'
import { type Labels, vatName } from '../../foundation/tax/documentWords'
import type { InvoiceTotals } from '../../foundation/tax/invoiceMaths'
import { formatMoney } from '../../foundation/text/numbers'

/** What a document comes to before VAT. What is never taxed stands apart, so that the rows add up to the total. */
export function taxableRows(
  { vatBreakdown, totals }: Pick<InvoiceTotals, 'vatBreakdown' | 'totals'>,
  money: (amount: number) => string,
  label: Labels,
): SummaryRow[] {
  const apart = vatBreakdown.filter(({ category }) => category === 'E' || category === 'O')
  const taxable = apart.reduce((left, group) => left - group.taxable, totals.afterDiscount)
  return [
    [label('taxableTotal'), money(taxable)],
    ...apart.map(({ category, rate, taxable }): SummaryRow => [vatName(category, rate, label), money(taxable)]),
  ]
}

/** What a document in a foreign currency comes to in riyals, which is what is declared of it. */
export function exchangeRows(document: DocumentRecord, label: Labels, sign = 1): SummaryRow[] {
  const currency = documentCurrency(document.currency_code)
  const books = documentCurrency(document.functional_currency_code)
  if (currency === books) return []
  const [first, second] = label('fx_rate_line')
  const rate = `${currency} → ${books}, ${document.exchange_rate_date ?? ''}`
  return [
    [[`${first} (${rate})`, second], String(document.exchange_rate ?? '')],
    [label('fx_functional_vat'), formatMoney(functionalAmountOf(document, 'vat_total'), books)],
    [label('fx_equiv_line'), formatMoney(sign * functionalAmountOf(document), books)],
  ]
}
