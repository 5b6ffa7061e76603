import { RotateCw } from 'lucide-react'
import { useState } from 'react'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { percentOf } from '../../foundation/charts/series'
import { BarList } from '../../foundation/dashboard/BarList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { InsightsPanel } from '../../foundation/dashboard/InsightsPanel'
import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { Notice } from '../../foundation/kit/notices/Notice'
import { Segments } from '../../foundation/kit/Segments'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { addDays, todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, formatMoney } from '../../foundation/text/numbers'
import { DailyChart } from '../DailyChart'
import type { EcomMarketingSummary } from '../jsonColumns'
import { StoreSelect } from '../StoreSelect'
import { funnelSteps, sumBy } from '../storeFigures'
import { storeTable } from '../storeTables'
import { storeInsights } from './storeInsights'
import { TopProducts } from './TopProducts'
import { TrackingStores } from './TrackingStores'
import { insightTexts, useMarketingText } from './texts'

const PERIODS = ['7', '30', '90'] as const

/** Who came to the company's stores, what they looked at, and which visits became orders. */
export function EcomMarketingPanel() {
  const text = useMarketingText()
  const { rows: stores } = useKeptTable(storeTable)
  const [store, setStore] = useState('')
  const [days, setDays] = useState<(typeof PERIODS)[number]>('30')
  const { figures, error, retry } = useFigures('ecom_marketing_summary', {
    p_store: store || null,
    p_from: addDays(1 - Number(days)),
    p_to: todayISO(),
  })
  return (
    <>
      <PageHeading
        title={text('title')}
        actions={
          <button
            type="button"
            data-testid="ecm-refresh"
            aria-label={text('refresh')}
            title={text('refresh')}
            onClick={retry}
            className={secondaryBtnCls}
          >
            <RotateCw aria-hidden className="size-4" />
          </button>
        }
      />
      <div className="grid gap-4">
        <div className="flex flex-wrap items-center gap-3">
          <StoreSelect
            data-testid="ecm-store"
            none={text('all_stores')}
            stores={stores}
            value={store}
            onChoose={setStore}
          />
          <Segments
            testId="ecm-days"
            options={PERIODS.map(key => ({ key, label: fillCounts(text('last_days'), { n: key }) }))}
            selected={days}
            onSelect={setDays}
          />
        </div>
        {figures?.ok ? (
          <Summary summary={figures} />
        ) : error && isNotEnabled(error) ? (
          <Notice tone="warn" testId="ecm-not-ready">
            {text('not_ready')}
          </Notice>
        ) : error || figures ? (
          <NotLoaded id="ecm" onRetry={retry} />
        ) : (
          <ScreenLoading />
        )}
        <TrackingStores stores={stores} />
      </div>
    </>
  )
}

function Summary({ summary }: { summary: EcomMarketingSummary }) {
  const { lang } = useLanguage()
  const text = useMarketingText()
  const { totals, daily, orders, orders_daily, sources, campaigns, devices, countries, terms } = summary
  const ordered = sumBy(orders, one => one.orders)
  const conversion = percentOf(ordered, totals.sessions)

  const day = { key: 'day', label: text('day'), ltr: true } as const
  const visits = {
    cols: [
      day,
      ...(['visitors', 'sessions', 'pageviews', 'add_to_cart', 'purchases'] as const).map(key => ({
        key,
        label: text(key),
        type: 'num' as const,
      })),
    ] satisfies ReportColumn<(typeof daily)[number]>[],
    rows: daily,
  }
  const byDay = {
    cols: [
      day,
      { key: 'orders', label: text('orders'), type: 'num' },
      { key: 'total', label: text('total'), type: 'money' },
    ] satisfies ReportColumn<(typeof orders_daily)[number]>[],
    rows: orders_daily,
  }
  const counted = (['visitors', 'sessions', 'pageviews', 'add_to_cart'] as const).map(
    key => [key, formatInt(totals[key]), visits] as const,
  )
  const cards = [
    ...counted,
    ['orders', formatInt(ordered), byDay] as const,
    ['total', orders.map(({ total, currency }) => formatMoney(total, currency)).join(' + ') || '—', byDay] as const,
    ['conversion', conversion === null ? '—' : `${conversion}%`, visits] as const,
  ]

  const steps = funnelSteps(totals)
  const stepNames = {
    visitors: text('visitors'),
    product_views: text('product_views'),
    add_to_cart: text('add_to_cart'),
    checkout_start: text('checkout_start'),
    purchases: text('completed'),
  }
  const lists = [
    [
      'sources',
      sources.map(one => ({
        name: one.source || text('direct'),
        value: one.sessions,
        sub: fillCounts(text('sold'), { n: formatInt(one.purchases) }),
      })),
    ],
    ['campaigns', campaigns.map(one => ({ name: one.campaign, value: one.sessions }))],
    [
      'devices',
      devices.map(one => ({ name: text(one.device === 'mobile' ? 'mobile' : 'desktop'), value: one.sessions })),
    ],
    ['countries', countries.map(one => ({ name: one.country, value: one.visitors }))],
  ] as const
  return (
    <>
      <div className="grid grid-flow-row-dense grid-cols-2 gap-2 sm:grid-cols-4 sm:gap-3 xl:grid-cols-8">
        {cards.map(([key, value, detail]) => (
          <KpiTile
            key={key}
            testId={`ecm-kpi-${key}`}
            label={text(key)}
            value={value}
            // An amount for each currency.
            className={key === 'total' ? 'col-span-2' : ''}
            detail={{ ...detail, title: text(key) }}
          />
        ))}
      </div>
      <div>
        <InsightsPanel
          title={text('insights')}
          items={storeInsights(summary, text('direct')).map(({ id, tone, p }) => ({
            id,
            tone,
            text: fillCounts(insightTexts(lang, id), {
              ...p,
              ...Object.fromEntries(['name', 'source', 'term'].map(key => [key, key in p ? apart(`${p[key]}`) : ''])),
            }),
          }))}
        />
        <p className="mt-1 px-1 text-slate-500 text-xs">{text('insights_note')}</p>
      </div>
      <div className="grid gap-4 lg:grid-cols-2">
        <DashCard title={text('visitors_daily')}>
          <DailyChart
            shape="line"
            rows={daily.map(one => ({ day: one.day, value: one.visitors }))}
            empty={text('none')}
          />
        </DashCard>
        <DashCard title={text('orders_daily')}>
          <DailyChart
            shape="bars"
            rows={orders_daily.map(one => ({ day: one.day, value: one.orders }))}
            empty={text('none')}
          />
        </DashCard>
      </div>
      <DashCard title={text('funnel')}>
        <ol className="grid gap-2 text-sm">
          {steps.map(({ key, n, ofPrev }) => (
            <li key={key}>
              <span className="flex items-baseline gap-2">
                <span className="min-w-0 grow text-slate-600">{stepNames[key]}</span>
                {ofPrev !== null && (
                  <span className="text-slate-500 text-xs">
                    <bdi dir="ltr">{ofPrev}%</bdi> {text('of_previous')}
                  </span>
                )}
                <strong className="font-semibold">{formatInt(n)}</strong>
              </span>
              <span className="mt-1 block h-1.5 overflow-hidden rounded-full bg-slate-100">
                <span
                  className="block h-full rounded-full bg-brand"
                  style={{ width: `${(n / Math.max(1, ...steps.map(step => step.n))) * 100}%` }}
                />
              </span>
            </li>
          ))}
        </ol>
      </DashCard>
      <TopProducts products={summary.top_products} />
      <div className="grid gap-4 lg:grid-cols-2">
        {lists.map(([key, rows]) => (
          <DashCard key={key} title={text(key)}>
            <BarList rows={rows} fmt={formatInt} empty={text('none')} />
          </DashCard>
        ))}
      </div>
      <DashCard title={text('terms')}>
        <BarList rows={terms.map(({ term, n }) => ({ name: term, value: n }))} fmt={formatInt} empty={text('none')} />
      </DashCard>
    </>
  )
}
