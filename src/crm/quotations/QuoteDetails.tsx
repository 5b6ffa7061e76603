import type { Quotation } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { QuoteTotals } from './QuoteTotals'

/** What a quote offers, as it was written. */
export function QuoteDetails({ quote }: { quote: Quotation }) {
  const { t } = useLanguage()
  const { customer_name, lines, credit_override_reason: reason } = quote
  return (
    <div className="grid gap-4 text-sm">
      <p className="font-semibold text-slate-900">
        <bdi>{customer_name}</bdi>
      </p>
      <ul className="divide-y divide-slate-100 border-slate-200 border-y">
        {lines.map(({ description, qty, price }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have no id, and stay in their order
          <li key={at} className="flex items-baseline gap-4 py-2">
            <span className="min-w-0 grow break-words">
              <bdi>{description}</bdi>
            </span>
            <bdi dir="ltr" className="shrink-0 text-slate-600">
              {formatInt(qty)} × {SAR(price)}
            </bdi>
          </li>
        ))}
      </ul>
      <QuoteTotals {...quote} />
      {reason && (
        <p>
          <span className="text-slate-600">{t('cr_override_reason')}</span>
          <bdi className="block break-words">{reason}</bdi>
        </p>
      )}
    </div>
  )
}
