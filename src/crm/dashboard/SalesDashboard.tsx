/*
 * Lays out the sales dashboard from two sets of data: the sums of sales and the debts of
 * customers. The reckoning is left to salesFigures, whose results are only worded, formatted and
 * placed here. Clicks lead either to another tab of sales or to another view. A view that the user
 * may not open yields no handler, and whatever depends on it loses its click or is left out.
 */
import { FileText, HandCoins, Receipt, Truck } from 'lucide-react'
import { useMemo } from 'react'
import { DebtAges } from '../../accounting/debtAging/DebtAges'
import type { AgingRow } from '../../accounting/debtAging/jsonColumns'
import type { GrantedView } from '../../foundation/access/permissions'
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
import { WeekdayChart } from '../../foundation/dashboard/WeekdayChart'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, formatRiyals, SAR } from '../../foundation/text/numbers'
import type { LatestInvoice, SalesSums } from './jsonColumns'
import { salesFigures } from './salesFigures'
import { salesDashboardText } from './texts'

interface SalesDashboardProps {
  sums: SalesSums
  /** What customers owe. */
  debts: readonly AgingRow[]
  /** Opens another tab of sales. */
  onTab: (tab: string) => void
  /** The views that the user may open. */
  views: readonly GrantedView[]
  /**
   * Called only for views found among the granted ones.
   */
  onGo: (view: ViewKey) => void
}

/** Sales at a glance: what is sold, what is still to come of quotations and orders, and who owes for it. */
export function SalesDashboard({ sums, debts, onTab, views, onGo }: SalesDashboardProps) {
  const { lang } = useLanguage()
  // The type of the key comes from the function that looks it up, so an unknown text fails the
  // type check. Values fill the places in the text: with n as 2, the key expired reads "Expired:
  // 2" in English.
  const text = (key: Parameters<typeof salesDashboardText>[1], values?: Parameters<typeof fillCounts>[1]) =>
    fillCounts(salesDashboardText(lang, key), values)
  // Reckoned again only when sums or debts is another object, not when just the language changes.
  // The results therefore hold no sentences: insights and funnel stages come as ids, and get their
  // text below from the keys i_ and f_ with the id behind. A new id in salesFigures needs such a
  // text too.
  const figures = useMemo(() => salesFigures(sums, debts), [sums, debts])
  // The labels are part of the columns, so a change of language has to build them anew. Otherwise
  // the table gets the same array in each render.
  const columns = useMemo(() => invoiceColumns(lang), [lang])
  const { thisMonth, shownChange, forecast, conversion, expiredQuotes, openOrders, debtors } = figures

  // Returns a handler and doesn't open anything itself, so it can be called while rendering.
  const openTab = (tab: string) => () => onTab(tab)
  // Undefined is the sign that there is nothing to open. The parts below pass it on or test for
  // it, so the right is checked in this one place.
  const openView = (view: ViewKey) => (views.includes(view) ? () => onGo(view) : undefined)
  // Each is used twice: the first by the figure of invoices and the button above the latest ones,
  // the second by the figure of receivables and the alert about debtors. Both uses thus appear or
  // vanish together.
  const [openInvoices, openDebts] = [openView('invoices'), openView('debtaging')]

  // Null and 0 differ here: a forecast of null leaves out the caption and a conversion of null the
  // label, while 0 is shown as a figure. Counts of expired quotations and of debtors get their
  // extra line only above 0, because spreading false adds nothing to the item. The ranked
  // customers are set against the sales of the whole year, not against their own sum. The alert
  // about debtors is dropped altogether without the right to see debts, whereas the figure of
  // receivables stays, only without a click.
  return (
    <div data-testid="sales-dashboard" className="grid grid-cols-1 gap-4">
      <HeroKpi
        testId="sales-hero"
        title={text('hero')}
        value={SAR(thisMonth)}
        delta={shownChange}
        caption={forecast === null ? undefined : text('heroCap', { f: SAR(forecast) })}
        series={drawnMonths(figures.series)}
        chips={[
          [text('yearChip'), SAR(figures.yearSales)],
          [text('avgChip'), SAR(figures.avgInvoice)],
          [text('custChip'), formatInt(figures.customers)],
        ]}
      />
      <KpiGrid
        items={[
          {
            id: 'invoices',
            icon: Receipt,
            label: text('k_inv'),
            value: formatInt(figures.monthInvoices),
            onClick: openInvoices,
          },
          {
            id: 'quotes',
            icon: FileText,
            label: text('k_quotes'),
            value: formatInt(figures.openQuotes),
            ...(expiredQuotes > 0 && { sub: text('expired', { n: formatInt(expiredQuotes) }), warn: true }),
            onClick: openTab('quotes'),
          },
          {
            id: 'orders',
            icon: Truck,
            label: text('k_orders'),
            value: formatInt(openOrders),
            onClick: openTab('orders'),
          },
          {
            id: 'receivables',
            icon: HandCoins,
            label: text('k_due'),
            value: SAR(figures.receivables),
            ...(debtors > 0 && { sub: text('debtors', { n: formatInt(debtors) }) }),
            onClick: openDebts,
          },
        ]}
      />
      <InsightsPanel
        items={figures.insights.map(({ id, tone, params }) => ({
          id,
          tone,
          text: insightSentence(salesDashboardText(lang, `i_${id}`), params),
        }))}
      />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-[2fr_1fr]">
        <DashCard testId="sales-chart" title={text('trend')}>
          <LineChart series={figures.series} prev={figures.prevYear} fmt={SAR} />
        </DashCard>
        <DashCard title={text('conv')}>
          <Gauge
            value={conversion}
            label={conversion === null ? null : `${conversion}%`}
            sub={text('convSub')}
            goodAbove={30}
          />
        </DashCard>
      </div>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
        <DashCard title={text('ranked')}>
          <BarList rows={figures.ranked} total={figures.yearSales} fmt={formatRiyals} />
        </DashCard>
        <DashCard title={text('funnel')}>
          <Funnel stages={figures.funnel.map(({ name, value }) => ({ name: text(`f_${name}`), value }))} />
        </DashCard>
        <DashCard title={text('aging')}>
          <DebtAges buckets={figures.aging} />
        </DashCard>
        <DashCard title={text('week')}>
          <WeekdayChart counts={figures.weekdays} />
        </DashCard>
        <PaymentCard methods={figures.payMix} />
        <DashCard title={text('alerts')}>
          <AlertList
            items={[
              [expiredQuotes, text('a_quotes'), openTab('quotes')],
              [openOrders, text('a_orders'), openTab('orders')],
              ...(openDebts ? [[debtors, text('a_debts'), openDebts] as const] : []),
            ]}
          />
        </DashCard>
      </div>
      <DashCard
        testId="sales-recent"
        title={text('recent')}
        action={
          openInvoices && (
            <button type="button" onClick={openInvoices} className={`${secondaryBtnCls} ${compactBtnCls}`}>
              {text('all')}
            </button>
          )
        }
      >
        <DataTable cols={columns} rows={figures.recent} />
      </DashCard>
    </div>
  )
}

/**
 * Made by a function because the labels depend on the language. It can stand below the component
 * that uses it, since the constant is set by the time anything renders. The number is marked as
 * left-to-right to stay readable in Arabic.
 */
const invoiceColumns = (lang: Lang): ReportColumn<LatestInvoice>[] => [
  { key: 'number', label: salesDashboardText(lang, 'num'), strong: true, ltr: true },
  { key: 'customer', label: salesDashboardText(lang, 'cust'), card: 'name' },
  { key: 'date', label: salesDashboardText(lang, 'date'), type: 'date' },
  {
    key: 'total',
    label: salesDashboardText(lang, 'amount'),
    type: 'money',
    card: 'figure',
    // The bare number, apart from the text that is shown for it.
    value: ({ total }) => total,
    // The totals are in riyals, so no currency is needed from the row.
    render: ({ total }) => SAR(total),
  },
]
