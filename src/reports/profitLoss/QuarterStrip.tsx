/*
 * Adds up monthly net amounts into four quarters and shows each with a bar scaled to the largest
 * of them.
 */
import { sharePercent } from '../../foundation/dashboard/chartParts'
import { FittingFigure } from '../../foundation/dashboard/FittingFigure'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { sumOf } from './cycleFigures'

/** What each quarter earned, beside the others. */
export function QuarterStrip({ months }: { months: readonly number[] }) {
  // Expects twelve months from January on, which is why the screen shows the strip only in monthly
  // mode.
  const { t } = useLanguage()
  // Quarter 2 takes `slice(3, 6)`, which is April to June.
  const quarters = [1, 2, 3, 4].map(quarter => ({
    quarter,
    amount: sumOf(months.slice(3 * quarter - 3, 3 * quarter), amount => amount),
  }))
  // Sizes ignore the sign, so a large loss can set the scale too. The minimum of 1 keeps the scale
  // above 0 when all quarters are 0.
  const widest = Math.max(1, ...quarters.map(({ amount }) => Math.abs(amount)))
  return (
    <ul data-testid="pl-quarters" className="grid grid-cols-2 gap-3 lg:grid-cols-4">
      {quarters.map(({ quarter, amount }) => (
        <li key={quarter} className={`${cardCls} @container grid min-w-0 gap-1 px-4 py-3`}>
          <span className="text-slate-600 text-xs leading-5">
            {t('quarter')} {quarter}
          </span>
          <span className={`font-semibold leading-6 ${amount < 0 ? 'text-rose-700' : 'text-brand'}`}>
            <FittingFigure value={SAR(amount)} />
          </span>
          <span aria-hidden className="h-1.5 overflow-hidden rounded-full bg-slate-100">
            <span
              className={`block h-full rounded-full ${amount < 0 ? 'bg-rose-600' : 'bg-brand'}`}
              style={{ width: sharePercent(Math.abs(amount), widest) }}
            />
          </span>
        </li>
      ))}
    </ul>
  )
}
