/*
 * Shows the money flows of the business per period as a chart, followed by notices about doubtful
 * expense rows and the open purchase commitments. Each column's `match` is handed to
 * `cycleFigures` to get that period's figures, and the chart totals and notice counts are then
 * added up from those same periods, so they agree with what is plotted.
 */
import { useMemo } from 'react'
import { MoneyFlows } from '../../foundation/dashboard/MoneyFlows'
import { Notice } from '../../foundation/kit/notices/Notice'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { classifyExpense } from './classifyExpense'
import type { PeriodColumn } from './cycleColumns'
import { CYCLE_BUCKETS, CYCLE_COLORS, CYCLE_ICONS, type CycleFigures, cycleFigures, sumOf } from './cycleFigures'
import type { ProfitAndLoss } from './jsonColumns'

interface CycleSectionProps {
  figures: ProfitAndLoss
  /**
   * Totals add up the periods, so columns that overlap would count the shared money twice.
   */
  columns: readonly PeriodColumn[]
}

/** Where the money of the business came from and what it went into, whether it was paid yet or not. */
export function CycleSection({ figures, columns }: CycleSectionProps) {
  const { t } = useLanguage()
  // Recomputed when either prop is a new object; a `columns` array built afresh on each render
  // would defeat the memo.
  const periods = useMemo(
    () =>
      columns.map(({ label, match }) => {
        const period = cycleFigures(figures, classifyExpense, match)
        // A period without returns and without any bucket above 0 gets null as its plotted net
        // instead of a 0, which keeps an empty period apart from one that broke even. Its real
        // `net` stays in the object.
        const isActive = period.returns > 0 || CYCLE_BUCKETS.some(bucket => period[bucket] > 0)
        return {
          ...period,
          label,
          netPlot: isActive ? period.net : null,
          amounts: CYCLE_BUCKETS.map(bucket => period[bucket]),
        }
      }),
    [figures, columns],
  )
  // Works for the row counts as well as the amounts, since both are fields of the period's
  // figures.
  const total = (key: keyof CycleFigures) => sumOf(periods, period => period[key])
  // Each notice appears only when its count is above 0.
  const [negativeRows, unclassifiedRows] = [total('negativeRows'), total('unclassifiedRows')]

  return (
    <section data-testid="cycle-section" className="grid grid-cols-1 gap-3">
      <h2 className="mt-2 font-semibold text-slate-900">{t('cycle_title')}</h2>
      <MoneyFlows
        title={t('cycle_chart_title')}
        netTitle={t('cyc_net')}
        kinds={CYCLE_BUCKETS.map(bucket => ({
          key: bucket,
          name: `${CYCLE_ICONS[bucket]} ${t(`cyc_${bucket}`)}`,
          colour: CYCLE_COLORS[bucket],
          total: total(bucket),
        }))}
        periods={periods}
      />
      {negativeRows > 0 && (
        <Notice tone="warn" testId="dq-negative">
          {fillCounts(t('dq_negative_expenses'), { n: formatInt(negativeRows) })}
        </Notice>
      )}
      {unclassifiedRows > 0 && (
        <Notice tone="info" testId="dq-unclassified">
          {fillCounts(t('dq_unclassified'), { n: formatInt(unclassifiedRows) })}
        </Notice>
      )}
      <div className="grid gap-1 text-slate-600 text-xs leading-5">
        <p>{t('cyc_net_formula')}</p>
        <p>{t('cyc_liab_note')}</p>
        <p data-testid="open-po">
          {t('cyc_open_po')}: <strong className="font-semibold text-slate-900">{SAR(figures.openPoCommitments)}</strong>
        </p>
      </div>
    </section>
  )
}
