/*
 * Shows one quote for reading only: the customer and lines, the totals, and the reason for a
 * credit exception if one was given. The totals are those stored with the quote and are not worked
 * out again from its lines.
 */
import type { Quotation } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { SoldLines } from '../../sales/SoldLines'
import { QuoteTotals } from './QuoteTotals'
import { quotationText } from './texts'

/** What a quote offers, as it was written. */
export function QuoteDetails({ quote }: { quote: Quotation }) {
  const { lang } = useLanguage()
  const { customer_name, lines, credit_override_reason: reason } = quote
  return (
    <div className="grid gap-4 text-sm">
      <SoldLines customer={customer_name} lines={lines} />
      <QuoteTotals {...quote} />
      {reason && (
        <p>
          <span className="text-slate-600">{quotationText(lang, 'exception')}</span>
          <bdi className="block break-words">{reason}</bdi>
        </p>
      )}
    </div>
  )
}
