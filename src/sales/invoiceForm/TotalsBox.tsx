import type { InvoiceTotals } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { formatMoney } from '../../foundation/text/numbers'

export function TotalsBox({ totals, currency }: { totals: InvoiceTotals['totals']; currency: string }) {
  const { t } = useLanguage()
  const rows = [
    ['subtotal', totals.subtotal],
    ['invoice_discount_label', -totals.invoiceDiscount],
    ['after_discount', totals.afterDiscount],
    ['vat_total', totals.vat],
    ['total_due', totals.total],
  ] as const
  return (
    <dl
      data-testid="inv-totals"
      className="grid grid-cols-[1fr_auto] gap-x-4 gap-y-2 rounded-xl bg-slate-50 px-5 py-4 text-sm"
    >
      {rows.map(([label, amount]) => (
        <div
          key={label}
          className="col-span-2 grid grid-cols-subgrid last:mt-1 last:border-t last:border-slate-200 last:pt-3 last:text-base last:font-semibold last:text-slate-900"
        >
          <dt>{t(label)}</dt>
          <dd data-testid={`inv-${label}`} className="text-right">
            {formatMoney(amount, currency)}
          </dd>
        </div>
      ))}
    </dl>
  )
}
