/*
 * Draws the purchasing dashboard from two inputs: the sums, which procurementFigures turns into
 * trends, rates, rankings and insights, and the payables, which supply what is owed and overdue.
 * The same figures are reused across hero, cards, charts and alerts, so these can't contradict
 * each other. Clicks leave by two ways: onTab for another purchasing tab, onGo for another view.
 * Whether onGo is given also decides if the ways to bills and payables are clickable at all.
 */
import { AlarmClock, HandCoins, ShoppingCart, Wallet } from 'lucide-react'
import { useMemo } from 'react'
import type { ViewKey } from '../../foundation/access/views'
import { drawnMonths } from '../../foundation/charts/series'
import { AlertList } from '../../foundation/dashboard/AlertList'
import { BarList } from '../../foundation/dashboard/BarList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Funnel } from '../../foundation/dashboard/Funnel'
import { Gauge } from '../../foundation/dashboard/Gauge'
import { HeroKpi } from '../../foundation/dashboard/HeroKpi'
import { InsightsPanel } from '../../foundation/dashboard/InsightsPanel'
import { insightSentence } from '../../foundation/dashboard/insights'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { LineChart } from '../../foundation/dashboard/LineChart'
import { PaymentCard } from '../../foundation/dashboard/PaymentCard'
import { StackedBar } from '../../foundation/dashboard/StackedBar'
import { WeekdayChart } from '../../foundation/dashboard/WeekdayChart'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, formatRiyals, SAR } from '../../foundation/text/numbers'
import type { PayablesAging } from '../jsonColumns'
import type { LatestOrder, ProcurementSums } from './jsonColumns'
import { type ProcurementInsight, payablesBuckets, procurementFigures } from './procurementFigures'
import { dashboardText } from './texts'

/**
 * Both figures must be loaded before this is rendered, as neither may be missing; the two
 * callbacks may.
 */
interface ProcurementDashboardProps {
  /**
   * Only the source of the derived figures; what is drawn comes from procurementFigures, not from
   * these sums directly.
   */
  sums: ProcurementSums
  payables: PayablesAging
  /** Opens another tab of purchasing. */
  onTab?: (tab: string) => void
  /** Given to whoever may see the bills, and so what is owed for them. */
  onGo?: (view: ViewKey) => void
}

/** Purchasing at a glance: what is spent, how orders stand, and on whom the company depends. */
export function ProcurementDashboard({ sums, payables, onTab, onGo }: ProcurementDashboardProps) {
  // Texts, columns and insight sentences follow this language, so switching it redraws them
  // without new figures.
  const { lang } = useLanguage()
  // Looks up a text and fills in its values, such as n in 'ap_over'. The types are taken from the
  // two functions it wraps, so a key or value they don't accept fails to compile.
  const text = (key: Parameters<typeof dashboardText>[1], values?: Parameters<typeof fillCounts>[1]) =>
    fillCounts(dashboardText(lang, key), values)
  // Recomputed only for new sums; opening a tab or switching language reuses the result.
  const figures = useMemo(() => procurementFigures(sums), [sums])
  // The table gets the same column array until the language changes.
  const columns = useMemo(() => orderColumns(lang), [lang])
  // Forecast, cycleDays and onTimeRate can be null, and null is kept apart from 0. Without a
  // forecast the hero has no caption, without a cycle time its chip shows a dash, and without a
  // rate the gauge has no label. A rate of 0 is still labelled 0%. Both places that show the
  // month's spend pass goodUp as false, because spending more isn't good news.
  const { thisMonth, shownChange, forecast, cycleDays, onTimeRate } = figures
  // Two measures of lateness are used side by side: overdue is an amount and drives the insight,
  // overdueBills is a number of bills and drives the card's warning and the alert. With one late
  // bill of 80 they are 80 and 1.
  const { outstanding, overdue, overdueBills } = payables.totals

  // The payables insight is added here because procurementFigures sees only the sums. It comes
  // last, and is independent of the others: a 'steady' insight may stand beside it. "as const"
  // keeps the id and tone as literals, which the insight type requires.
  const insights: ProcurementInsight[] = [
    ...figures.insights,
    ...(overdue > 0 ? [{ id: 'apOver', tone: 'risk', params: { v: overdue } } as const] : []),
  ]
  // Returns a click handler instead of opening the tab at once, so openTab('orders') can be passed
  // as onClick. The handler exists even without onTab and then does nothing. Where bills must be
  // visible to the user, it is written as onGo && openTab('payables'), which gives undefined and
  // so no button when onGo is absent.
  const openTab = (tab: string) => () => onTab?.(tab)

  // Series are drawn from the same figures twice: the hero and the spend card cut them with
  // drawnMonths, while the line chart takes the full series together with the previous year. The
  // texts for order stages, payables buckets and insights are found by prefix (st_, ap_, i_), so a
  // new stage, bucket or insight needs a text under that name.
  return (
    <div data-testid="procurement-dashboard" className="grid grid-cols-1 gap-4">
      <HeroKpi
        testId="proc-hero"
        title={text('hero')}
        value={SAR(thisMonth)}
        delta={shownChange}
        goodUp={false}
        caption={forecast === null ? undefined : text('heroCap', { f: SAR(forecast) })}
        series={drawnMonths(figures.series)}
        chips={[
          [text('yearChip'), SAR(figures.yearSpend)],
          [text('supChip'), formatInt(figures.suppliers)],
          [text('cycChip'), cycleDays ?? '—'],
        ]}
      />
      <KpiGrid
        items={[
          {
            id: 'spend',
            icon: Wallet,
            label: text('k_spend'),
            value: SAR(thisMonth),
            delta: shownChange,
            goodUp: false,
            spark: drawnMonths(figures.series).map(({ value }) => value),
            onClick: onGo && (() => onGo('purchases')),
          },
          {
            id: 'pos',
            icon: ShoppingCart,
            label: text('k_pos'),
            value: formatInt(figures.openPOs),
            onClick: openTab('orders'),
          },
          {
            id: 'late',
            icon: AlarmClock,
            label: text('k_late'),
            value: formatInt(figures.latePOs),
            warn: figures.latePOs > 0,
            onClick: openTab('orders'),
          },
          {
            id: 'ap',
            icon: HandCoins,
            label: text('k_ap'),
            value: SAR(outstanding),
            ...(overdueBills > 0 && { sub: text('ap_over', { n: formatInt(overdueBills) }), warn: true }),
            onClick: onGo && openTab('payables'),
          },
        ]}
      />
      <InsightsPanel
        items={insights.map(({ id, tone, params }) => ({
          id,
          tone,
          text: insightSentence(dashboardText(lang, `i_${id}`), params),
        }))}
      />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-[2fr_1fr]">
        <DashCard testId="proc-chart" title={text('trend')}>
          <LineChart series={figures.series} prev={figures.prevYear} fmt={SAR} />
        </DashCard>
        <DashCard title={text('ontime')}>
          <Gauge
            value={onTimeRate}
            label={onTimeRate === null ? null : `${onTimeRate}%`}
            sub={text('ontimeSub')}
            goodAbove={70}
          />
        </DashCard>
      </div>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
        <DashCard title={text('ranked')}>
          <BarList rows={figures.ranked} total={figures.yearSpend} fmt={formatRiyals} />
        </DashCard>
        <DashCard title={text('flow')}>
          <Funnel stages={figures.poFlow.map(({ name, value }) => ({ name: text(`st_${name}`), value }))} />
        </DashCard>
        <DashCard title={text('apAging')}>
          <StackedBar
            buckets={payablesBuckets(payables).map(({ name, value }) => ({ name: text(`ap_${name}`), value }))}
            fmt={formatRiyals}
          />
        </DashCard>
        <DashCard title={text('week')}>
          <WeekdayChart counts={figures.weekdays} />
        </DashCard>
        <PaymentCard methods={figures.payMix} />
        <DashCard title={text('alerts')}>
          <AlertList
            items={[
              [overdueBills, text('a_ap'), onGo && openTab('payables')],
              [figures.latePOs, text('a_late'), openTab('orders')],
              [figures.pendingRequisitions, text('a_req'), openTab('sourcing')],
              [figures.openRfqs, text('a_rfq'), openTab('sourcing')],
            ]}
          />
        </DashCard>
      </div>
      <DashCard
        testId="proc-recent"
        title={text('recent')}
        action={
          <button type="button" onClick={openTab('orders')} className={`${secondaryBtnCls} ${compactBtnCls}`}>
            {text('all')}
          </button>
        }
      >
        <DataTable cols={columns} rows={figures.recentPOs} />
      </DashCard>
    </div>
  )
}

/**
 * The labels are resolved here for one language, so the array has to be rebuilt when the language
 * changes. Status names use the same st_ texts as the funnel, which keeps the table and the chart
 * in the same words.
 */
const orderColumns = (lang: Lang): ReportColumn<LatestOrder>[] => [
  { key: 'number', label: dashboardText(lang, 'num'), strong: true, ltr: true },
  { key: 'supplier', label: dashboardText(lang, 'sup'), card: 'name' },
  { key: 'date', label: dashboardText(lang, 'date'), type: 'date' },
  {
    key: 'total',
    label: dashboardText(lang, 'amount'),
    type: 'money',
    card: 'figure',
    // Hands the table the plain number, separate from how it is displayed.
    value: ({ total }) => total,
    // Only the shown cell is formatted as an amount of money, in the same way as the cards above.
    render: ({ total }) => SAR(total),
  },
  { key: 'status', label: dashboardText(lang, 'st'), value: ({ status }) => dashboardText(lang, `st_${status}`) },
]
