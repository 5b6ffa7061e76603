import { FileText, HandCoins, Receipt, Truck } from 'lucide-react'
import { useMemo } from 'react'
import type { AgingRow } from '../../accounting/debtAging/jsonColumns'
import type { GrantedView } from '../../foundation/access/permissions'
import type { ViewKey } from '../../foundation/access/views'
import { DataTable } from '../../foundation/kit/DataTable'
import { AlertList } from '../../foundation/kit/dashboard/AlertList'
import { BarList } from '../../foundation/kit/dashboard/BarList'
import { ColumnChart } from '../../foundation/kit/dashboard/ColumnChart'
import { DashCard } from '../../foundation/kit/dashboard/DashCard'
import { DonutChart } from '../../foundation/kit/dashboard/DonutChart'
import { Funnel } from '../../foundation/kit/dashboard/Funnel'
import { Gauge } from '../../foundation/kit/dashboard/Gauge'
import { HeroKpi } from '../../foundation/kit/dashboard/HeroKpi'
import { InsightsPanel } from '../../foundation/kit/dashboard/InsightsPanel'
import { KpiGrid } from '../../foundation/kit/dashboard/KpiGrid'
import { LineChart } from '../../foundation/kit/dashboard/LineChart'
import { StackedBar } from '../../foundation/kit/dashboard/StackedBar'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/reports/columns'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { LatestInvoice, SalesSums } from './jsonColumns'
import { type SalesInsight, salesFigures } from './salesFigures'
import { salesDashboardText } from './texts'

interface SalesDashboardProps {
  sums: SalesSums
  /** What customers owe. */
  debts: readonly AgingRow[]
  /** Opens another tab of sales. */
  onTab: (tab: string) => void
  /** The views that the user may open. */
  views: readonly GrantedView[]
  onGo: (view: ViewKey) => void
}

/** Sales at a glance: what is sold, what is still to come of quotations and orders, and who owes for it. */
export function SalesDashboard({ sums, debts, onTab, views, onGo }: SalesDashboardProps) {
  const { lang } = useLanguage()
  const text = (key: DashboardText, values?: Parameters<typeof fillTemplate>[1]) =>
    fillTemplate(salesDashboardText(lang, key), values)
  const figures = useMemo(() => salesFigures(sums, debts), [sums, debts])
  const columns = useMemo(() => invoiceColumns(lang), [lang])
  const { monthSales, monthChange, forecast, conversion, payMix, expiredQuotes, openOrders, debtors } = figures

  const openTab = (tab: string) => () => onTab(tab)
  const openView = (view: ViewKey) => (views.includes(view) ? () => onGo(view) : undefined)
  const [openInvoices, openDebts] = [openView('invoices'), openView('debtaging')]
  const empty = text('none')

  return (
    <div data-testid="sales-dashboard" className="grid grid-cols-1 gap-4">
      <HeroKpi
        testId="sales-hero"
        title={text('hero')}
        value={SAR(monthSales)}
        delta={monthChange}
        caption={forecast === null ? text('vs') : text('heroCap', { f: SAR(forecast) })}
        series={figures.series}
        chips={[
          [text('yearChip'), SAR(figures.yearSales)],
          [text('avgChip'), SAR(figures.avgInvoice)],
          [text('custChip'), formatInt(figures.customers)],
        ]}
      />
      <KpiGrid
        items={[
          {
            ...{ id: 'invoices', icon: Receipt, label: text('k_inv'), value: formatInt(figures.monthInvoices) },
            ...{ delta: monthChange, spark: figures.series.map(({ value }) => value), onClick: openInvoices },
          },
          {
            ...{ id: 'quotes', icon: FileText, label: text('k_quotes'), value: formatInt(figures.openQuotes) },
            ...(expiredQuotes > 0 && { sub: text('expired', { n: formatInt(expiredQuotes) }), warn: true }),
            onClick: openTab('quotes'),
          },
          {
            ...{ id: 'orders', icon: Truck, label: text('k_orders'), value: formatInt(openOrders) },
            onClick: openTab('orders'),
          },
          {
            ...{ id: 'receivables', icon: HandCoins, label: text('k_due'), value: SAR(figures.receivables) },
            ...(debtors > 0 && { sub: text('debtors', { n: formatInt(debtors) }) }),
            onClick: openDebts,
          },
        ]}
      />
      <InsightsPanel
        title={text('ins')}
        badge={text('insBadge')}
        items={figures.insights.map(({ id, tone, params }) => ({ id, tone, text: text(`i_${id}`, shown(params)) }))}
        empty={empty}
      />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-[2fr_1fr]">
        <DashCard testId="sales-chart" title={text('trend')}>
          <LineChart series={figures.series} prev={figures.prevYear} fmt={SAR} empty={empty} />
        </DashCard>
        <DashCard title={text('conv')}>
          <Gauge
            value={conversion ?? 0}
            label={conversion === null ? empty : `${conversion}%`}
            sub={text('convSub')}
            goodAbove={30}
          />
        </DashCard>
      </div>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
        <DashCard title={text('ranked')}>
          <BarList rows={figures.ranked} total={figures.yearSales} fmt={formatInt} empty={empty} />
        </DashCard>
        <DashCard title={text('funnel')}>
          <Funnel stages={figures.funnel} nameOf={name => textOr(lang, `f_${name}`, name)} empty={empty} />
        </DashCard>
        <DashCard title={text('aging')}>
          <StackedBar buckets={figures.aging} nameOf={name => textOr(lang, name, name)} fmt={formatInt} empty={empty} />
        </DashCard>
        <DashCard title={text('week')}>
          <ColumnChart
            values={figures.weekdays}
            names={figures.weekdays.map((_, day) => textOr(lang, `day_${day}`, ''))}
            empty={empty}
          />
        </DashCard>
        <DashCard title={text('mix')}>
          <DonutChart
            slices={payMix}
            center={formatInt(payMix.reduce((sum, { value }) => sum + value, 0))}
            nameOf={method => textOr(lang, `pay_${method}`, method)}
            fmt={formatInt}
            empty={empty}
          />
        </DashCard>
        <DashCard title={text('alerts')}>
          <AlertList
            items={[
              [expiredQuotes, text('a_quotes'), openTab('quotes')],
              [openOrders, text('a_orders'), openTab('orders')],
              ...(openDebts ? [[debtors, text('a_debts'), openDebts] as const] : []),
            ]}
            empty={empty}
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
        <DataTable cols={columns} rows={figures.recent} empty={empty} />
      </DashCard>
    </div>
  )
}

type DashboardText = Parameters<typeof salesDashboardText>[1]

/** The text of a stored code, or the code where it has none. */
const textOr = (lang: Lang, key: string, code: string): string =>
  key in salesDashboardText.table ? salesDashboardText(lang, key as DashboardText) : code

/** The values of an insight as its sentence shows them. */
const shown = ({ n, name, v, p }: SalesInsight['params'] = {}) => ({
  n,
  name: name && apart(name),
  v: v === undefined ? '' : SAR(v),
  p: p === undefined ? '' : SAR(p),
})

const invoiceColumns = (lang: Lang): ReportColumn<LatestInvoice>[] => [
  { key: 'number', label: salesDashboardText(lang, 'num'), strong: true, ltr: true },
  { key: 'customer', label: salesDashboardText(lang, 'cust'), card: 'name' },
  { key: 'date', label: salesDashboardText(lang, 'date'), type: 'date' },
  {
    key: 'total',
    label: salesDashboardText(lang, 'amount'),
    type: 'money',
    card: 'figure',
    render: ({ total }) => SAR(total),
  },
]
