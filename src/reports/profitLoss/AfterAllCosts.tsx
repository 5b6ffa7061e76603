/*
 * Shows one month's net result after all costs, with a button that leads to the explanation. The
 * figure comes ready from the month comparison; this component only picks its colour and wording,
 * and leaves it to the parent what the button opens.
 */
import { monthText } from '../../foundation/charts/monthChanges'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { MonthComparison } from './monthComparison'
import { profitLossText } from './texts'

interface AfterAllCostsProps {
  /**
   * The month named by `key` and the figures in `cur` have to belong together, as the label is
   * built from one and the amount from the other.
   */
  comparison: MonthComparison
  /** Leads to the reasons. */
  onWhy: () => void
}

/** Whether a month really earned money: stands beside a net profit that leaves purchases and payroll out. */
export function AfterAllCosts({ comparison, onWhy }: AfterAllCostsProps) {
  const { lang } = useLanguage()
  // Only a net below 0 turns red; exactly 0 is shown in green.
  const { net } = comparison.cur
  return (
    <div data-testid="pl-after-costs" className="mt-2 border-slate-200 border-t pt-2 text-sm leading-5">
      <p className="text-slate-600">
        {monthText(comparison.key, lang)} {profitLossText(lang, 'after_costs')}
      </p>
      <p className="flex flex-wrap items-baseline gap-x-3">
        <strong
          className={`whitespace-nowrap font-semibold text-lg leading-7 ${net < 0 ? 'text-rose-700' : 'text-emerald-700'}`}
        >
          {SAR(net)}
        </strong>
        <button
          type="button"
          data-testid="pl-why"
          onClick={onWhy}
          className="cursor-pointer font-medium text-brand pointer-coarse:-my-2 pointer-coarse:py-2 hover:underline"
        >
          {profitLossText(lang, 'why')}
        </button>
      </p>
    </div>
  )
}
