import { useMemo } from 'react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FittingFigure } from '../../foundation/dashboard/FittingFigure'
import { EmptyState } from '../../foundation/kit/EmptyState'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { Notice } from '../../foundation/kit/Notice'
import { ScrollArea } from '../../foundation/kit/ScrollArea'
import { seenFirst } from '../../foundation/kit/scrollSideways'
import { cardCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { classifyExpense } from './classifyExpense'
import type { PeriodColumn } from './cycleColumns'
import {
  CYCLE_BUCKETS,
  CYCLE_COLORS,
  CYCLE_ICONS,
  type CycleBucket,
  type CycleFigures,
  cycleFigures,
  sumOf,
} from './cycleFigures'
import type { ProfitAndLoss } from './jsonColumns'

// The figures are there before the code that draws them.
const MoneyBars = lazyScreen(() => import('../../foundation/charts/MoneyBars'), 'MoneyBars', null)
const NetLine = lazyScreen(() => import('./NetLine'), 'NetLine', null)

interface CycleSectionProps {
  figures: ProfitAndLoss
  columns: readonly PeriodColumn[]
}

/** Where the money of the business came from and what it went into, whether it was paid yet or not. */
export function CycleSection({ figures, columns }: CycleSectionProps) {
  const { t } = useLanguage()
  const periods = useMemo(
    () =>
      columns.map(({ label, match }) => {
        const period = cycleFigures(figures, classifyExpense, match)
        const isActive = period.returns > 0 || CYCLE_BUCKETS.some(bucket => period[bucket] > 0)
        return { ...period, label, netPlot: isActive ? period.net : null }
      }),
    [figures, columns],
  )
  const total = (key: keyof CycleFigures) => sumOf(periods, period => period[key])
  const nameOf = (bucket: CycleBucket) => `${CYCLE_ICONS[bucket]} ${t(`cyc_${bucket}`)}`
  const hasData = CYCLE_BUCKETS.some(bucket => total(bucket) > 0)
  const [negativeRows, unclassifiedRows] = [total('negativeRows'), total('unclassifiedRows')]

  return (
    <section data-testid="cycle-section" className="grid grid-cols-1 gap-3">
      <h2 className="mt-2 font-semibold text-slate-900">{t('cycle_title')}</h2>
      <ul className="grid grid-cols-1 gap-3 sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-5">
        {CYCLE_BUCKETS.map(bucket => (
          <li
            key={bucket}
            data-testid={`cycle-card-${bucket}`}
            className={`${cardCls} @container relative flex items-center justify-between gap-3 overflow-hidden p-4 sm:grid sm:content-between sm:gap-1`}
          >
            <span aria-hidden className="absolute inset-x-0 top-0 h-1" style={{ background: CYCLE_COLORS[bucket] }} />
            <span className="text-slate-600 text-xs leading-5">{nameOf(bucket)}</span>
            <span className="font-semibold text-slate-900 leading-6">
              <FittingFigure value={SAR(total(bucket))} />
            </span>
          </li>
        ))}
      </ul>
      <DashCard title={t('cycle_chart_title')} testId="cycle-chart">
        {hasData ? <CycleChart periods={periods} nameOf={nameOf} /> : <EmptyState text={t('cycle_no_data')} />}
      </DashCard>
      <DashCard title={t('cyc_net')} testId="net-chart">
        <p className="-mt-2 mb-3 text-slate-600 text-xs leading-5">{t('cycle_net_chart_note')}</p>
        {hasData ? (
          <div className="h-64">
            <NetLine periods={periods} />
          </div>
        ) : (
          <EmptyState text={t('cycle_no_data')} />
        )}
      </DashCard>
      {negativeRows > 0 && (
        <Notice tone="warn" testId="dq-negative">
          {fillTemplate(t('dq_negative_expenses'), { n: formatInt(negativeRows) })}
        </Notice>
      )}
      {unclassifiedRows > 0 && (
        <Notice tone="info" testId="dq-unclassified">
          {fillTemplate(t('dq_unclassified'), { n: formatInt(unclassifiedRows) })}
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

interface CycleChartProps {
  periods: readonly (CycleFigures & { label: string; netPlot: number | null })[]
  nameOf: (bucket: CycleBucket) => string
}

function CycleChart({ periods, nameOf }: CycleChartProps) {
  const latest = periods.findLastIndex(({ netPlot }) => netPlot !== null)
  return (
    <ScrollArea dir="ltr" className="overflow-y-clip">
      {/* The bars of a whole year would be too thin for a phone, which shows the latest months first. */}
      <div className={`relative h-72 ${periods.length > 5 ? 'min-w-[640px]' : ''}`}>
        <span ref={seenFirst} className="absolute" style={{ left: `${((latest + 0.5) / periods.length) * 100}%` }} />
        <MoneyBars
          periods={periods.map(period => ({
            label: period.label,
            amounts: CYCLE_BUCKETS.map(bucket => period[bucket]),
          }))}
          kinds={CYCLE_BUCKETS.map(bucket => ({ name: nameOf(bucket), colour: CYCLE_COLORS[bucket] }))}
        />
      </div>
    </ScrollArea>
  )
}
