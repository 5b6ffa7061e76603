import type { TextKey } from '../text/dictionary'
import { useLanguage } from '../text/language'
import { formatMoney } from '../text/numbers'

interface TotalsBoxProps {
  /** Begins the test ids. */
  id: string
  /** The names of the amounts, as texts have them; the last is what they come to. */
  amounts: [label: TextKey, amount: number | null][]
  currency: string
}

export function TotalsBox({ id, amounts, currency }: TotalsBoxProps) {
  const { t } = useLanguage()
  return (
    <dl
      data-testid={`${id}-totals`}
      className="grid grid-cols-[1fr_auto] gap-x-4 gap-y-2 rounded-xl bg-slate-50 px-5 py-4 text-sm"
    >
      {amounts.map(([label, amount]) => (
        <div
          key={label}
          className="col-span-2 grid grid-cols-subgrid last:mt-1 last:border-t last:border-slate-200 last:pt-3 last:text-base last:font-semibold last:text-slate-900"
        >
          <dt>{t(label)}</dt>
          <dd data-testid={`${id}-${label}`} className="text-right">
            {formatMoney(amount, currency)}
          </dd>
        </div>
      ))}
    </dl>
  )
}
