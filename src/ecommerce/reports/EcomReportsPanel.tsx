import { isNotEnabled } from '../../foundation/backend/notEnabled'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { BarList } from '../../foundation/dashboard/BarList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { Badge } from '../../foundation/kit/Badge'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { ReportButtons } from '../../foundation/lists/report/ReportButtons'
import { DataTable } from '../../foundation/lists/table/DataTable'
import type { StatusTable } from '../../foundation/records/statuses'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, formatRiyals, SAR } from '../../foundation/text/numbers'
import { DailyChart } from '../DailyChart'
import { MoneyFilters, useMoneyFilters, useStanding } from '../finance/MoneyFilters'
import type { EcomReport } from '../jsonColumns'
import { FULFILMENT_NEXT_STEPS, inSteps, PAY_STATUSES } from '../statuses'
import { storeTable } from '../storeTables'
import { ecomReport, everyDay, methodName } from './ecomReport'
import { useReportText } from './texts'

/** As many refunds stand on more than this share of sales, something is wrong with what is sold. */
const HIGH_REFUND_RATE = 5

/** What the online stores sold in a period, as a page, on paper and as files. */
export function EcomReportsPanel({ openTab }: Partial<Pick<HubScreenProps, 'openTab'>>) {
  const { lang } = useLanguage()
  const text = useReportText()
  const { rows: stores } = useKeptTable(storeTable)
  const { question, ...filters } = useMoneyFilters()
  const answer = useFigures('ecom_reports', question)
  const { figures, filters: shown } = useStanding(answer.figures, filters.filters)
  // Older figures beside a failure would pass for those of now.
  const report = !answer.failed && figures?.ok ? figures : null
  const nameOf = (id: string) => stores.find(one => one.id === id)?.name ?? id

  return (
    <div data-testid="ecom-reports" className="grid grid-cols-1 gap-4">
      <PageHeading title={text('tab')} />
      <div className="flex flex-wrap items-center justify-between gap-2">
        <MoneyFilters id="ecr" {...filters} />
        <ReportButtons
          report={() => (report ? ecomReport(report, { lang, nameOf, ...shown }) : { title: text('title') })}
          exportName="ecom-report"
          disabled={!report}
          testIds={{ print: 'ecr-print', xlsx: 'ecr-xlsx', csv: 'ecr-csv' }}
        />
      </div>
      {report ? (
        <Figures report={report} period={shown} nameOf={nameOf} openTab={openTab} />
      ) : answer.error && isNotEnabled(answer.error) ? (
        <Notice tone="warn" testId="ecr-not-enabled">
          {text('not_enabled')}
        </Notice>
      ) : answer.failed ? (
        <NotLoaded id="ecr" onRetry={answer.retry} />
      ) : (
        <ScreenLoading />
      )}
    </div>
  )
}

interface FiguresProps extends Partial<Pick<HubScreenProps, 'openTab'>> {
  report: EcomReport
  period: DateRange
  nameOf: (store: string) => string
}

function Figures({ report, period, nameOf, openTab }: FiguresProps) {
  const { lang } = useLanguage()
  const text = useReportText()
  const { totals, refunds, rates, vat, pipeline, ageing } = report
  const cards = [
    ['total', SAR(totals.total)],
    ['invoiced', formatInt(totals.orders)],
    ['avg_order', SAR(totals.avg_order)],
    ['units', formatInt(totals.units)],
    ['vat', SAR(totals.vat)],
    ['refund_rate', `${refunds.rate_pct}%`, refunds.rate_pct > HIGH_REFUND_RATE],
    ['rejected', formatInt(rates.rejected)],
    ['cancelled', formatInt(rates.cancelled)],
  ] as const
  const count = { key: 'orders', label: text('orders'), type: 'num' } as const
  const total = { key: 'total', label: text('sum'), type: 'money' } as const
  const chips = (statuses: StatusTable<string>, counts: Record<string, number>, tone: 'none' | 'info') =>
    inSteps(statuses, counts).map(([status, n]) => (
      <Badge key={status} tone={tone} text={`${statuses[status]?.[lang] ?? status}: ${formatInt(n)}`} />
    ))
  return (
    <>
      <div className="grid grid-cols-2 gap-2 sm:gap-3 lg:grid-cols-4">
        {cards.map(([key, value, bad]) => (
          <KpiTile
            key={key}
            testId={`ecr-kpi-${key}`}
            label={text(key)}
            value={value}
            bad={bad}
            onClick={openTab && (() => openTab('orders'))}
          />
        ))}
      </div>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <DashCard title={text('daily')}>
          <DailyChart shape="bars" rows={everyDay(report.daily, period)} empty={text('none')} />
        </DashCard>
        <DashCard title={text('products')}>
          <BarList
            rows={report.products.slice(0, 10).map(one => ({
              name: one.title || one.sku,
              value: one.net,
              sub: `× ${formatInt(one.qty)}`,
            }))}
            fmt={formatRiyals}
            empty={text('none')}
          />
        </DashCard>
        <DashCard title={text('by_store')}>
          <BarList
            rows={report.by_store.map(one => ({
              name: nameOf(one.store_id),
              value: one.total,
              sub: fillCounts(text('orders_count'), { n: one.orders }),
            }))}
            fmt={formatRiyals}
            empty={text('none')}
          />
        </DashCard>
        <DashCard title={text('by_method')}>
          <DataTable
            noSort
            cols={[
              { key: 'method', label: text('method'), text: one => methodName(one.method, lang), strong: true },
              ...[count, total, { key: 'fees', label: text('fees'), type: 'money' } as const],
            ]}
            rows={report.by_method}
            empty={text('none')}
          />
        </DashCard>
        <DashCard testId="ecr-vat" title={text('position')}>
          <dl className="grid grid-cols-[1fr_auto] gap-x-4 gap-y-2 text-sm">
            {(['output', 'credit_notes', 'fees_input', 'net_payable'] as const).map(key => (
              <div key={key} className={`contents ${key === 'net_payable' ? 'font-semibold' : ''}`}>
                <dt>{text(key)}</dt>
                <dd className="text-end">
                  {key === 'credit_notes' || key === 'fees_input' ? takenOff(vat[key]) : SAR(vat[key])}
                </dd>
              </div>
            ))}
          </dl>
        </DashCard>
        <DashCard title={text('pipeline')}>
          {Object.keys(pipeline.fulfil).length === 0 && <EmptyNote text={text('none')} />}
          <div className="flex flex-wrap gap-1.5">{chips(FULFILMENT_NEXT_STEPS, pipeline.fulfil, 'none')}</div>
          <div className="mt-2 flex flex-wrap gap-1.5">{chips(PAY_STATUSES, pipeline.pay, 'info')}</div>
        </DashCard>
        <DashCard title={text('ageing')}>
          {(['gateway', 'cod'] as const).map(holder => (
            <section key={holder} className="mb-3">
              <h3 className="mb-1 text-slate-600 text-xs">{text(holder)}</h3>
              <DataTable
                noSort
                cols={[
                  { key: 'bucket', label: text('days'), ltr: true, strong: true },
                  ...[count, { key: 'amount', label: text('amount'), type: 'money' } as const],
                ]}
                rows={ageing[holder]}
                empty={text('none')}
              />
            </section>
          ))}
        </DashCard>
        <DashCard title={text('customers')}>
          <DataTable
            noSort
            cols={[
              { key: 'name', label: text('customer'), text: one => one.name || '—', strong: true },
              ...[count, total],
            ]}
            rows={report.customers}
            empty={text('none')}
          />
        </DashCard>
      </div>
      <DashCard title={`${text('refunds')} (${formatInt(refunds.count)} · ${SAR(refunds.amount)})`}>
        <DataTable
          noSort
          cols={[
            { key: 'external_id', label: text('order'), ltr: true, strong: true },
            { key: 'amount', label: text('amount'), type: 'money' },
            { key: 'reason', label: text('reason') },
          ]}
          rows={refunds.list}
          empty={text('none')}
        />
      </DashCard>
    </>
  )
}

/** An amount that a sum takes off. It's below 0 where fees of an earlier period were taken back. */
const takenOff = (amount: number): string => ltr(`${amount < 0 ? '+' : '−'} ${SAR(Math.abs(amount))}`)
