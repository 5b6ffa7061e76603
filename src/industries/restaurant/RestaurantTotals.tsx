import type { RestOrder } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { restaurantText } from './texts'

interface RestaurantTotalsProps {
  totals: Pick<RestOrder, 'subtotal' | 'vat' | 'total'>
  testId: string
}

/** What an order comes to. */
export function RestaurantTotals({ totals, testId }: RestaurantTotalsProps) {
  const { lang } = useLanguage()
  return (
    <dl data-testid={testId} className="grid gap-1 rounded-lg bg-slate-50 px-3 py-2.5 text-sm">
      {(['subtotal', 'vat', 'total'] as const).map(part => (
        <div
          key={part}
          className={`flex justify-between gap-4 ${part === 'total' ? 'font-semibold text-base text-slate-900' : 'text-slate-700'}`}
        >
          <dt>{restaurantText(lang, part)}</dt>
          <dd dir="ltr">{SAR(totals[part])}</dd>
        </div>
      ))}
    </dl>
  )
}
