import { AlarmClock, Clock, Hourglass, Percent, Users } from 'lucide-react'
import { useMemo, useState } from 'react'
import { Sparkline } from '../../foundation/charts/Sparkline'
import { BarList } from '../../foundation/dashboard/BarList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Gauge } from '../../foundation/dashboard/Gauge'
import { HeroKpi } from '../../foundation/dashboard/HeroKpi'
import { InsightsPanel } from '../../foundation/dashboard/InsightsPanel'
import { insightSentence } from '../../foundation/dashboard/insights'
import type { KpiDetail } from '../../foundation/dashboard/KpiDetailModal'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import type { TextKey } from '../../foundation/text/dictionary'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Translate, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatAmount, formatInt, formatRiyals, SAR } from '../../foundation/text/numbers'
import type { CustomerAccount, CustomerPayment } from '../payments'
import { type AgeBucket, agingSummary, overdueOf } from './agingSummary'
import { CollectionPaymentForm } from './CollectionPaymentForm'
import { DebtAges } from './DebtAges'
import type { AgingRow, CustomerDebts } from './jsonColumns'
import { agingText } from './texts'

interface DebtAgingDashboardProps {
  debts: CustomerDebts
  /** False when nothing was booked. */
  recordCustomerPayment: (customer: CustomerAccount, payment: CustomerPayment) => Promise<boolean>
}

type AgingText = Parameters<typeof agingText>[1]

/** Who owes money for sales on credit, for how long, and what came in. */
export function DebtAgingDashboard({ debts, recordCustomerPayment }: DebtAgingDashboardProps) {
  const { t, lang } = useLanguage()
  const text = (key: AgingText, values?: Parameters<typeof fillCounts>[1]) => fillCounts(agingText(lang, key), values)
  const [paying, setPaying] = useState<AgingRow>()
  const summary = useMemo(() => agingSummary(debts), [debts])
  const columns = useMemo(() => agingColumns(t), [t])
  const { overdue, overdueRatio, collectRate, buckets, ranked } = summary
  const { rows } = debts

  const old = buckets[3].value
  const rate = collectRate === null ? '—' : `${collectRate}%`
  const detail = (title: AgingText, found: AgingRow[], between: ReportColumn<AgingRow>[]): KpiDetail<AgingRow> => ({
    title: text(title),
    rows: found,
    onRow: setPaying,
    cols: [customerColumn(t), ...between, outstandingColumn(t)],
  })
  const ages = (...keys: AgeBucket[]) => keys.map(key => bucketColumn(t, key))

  return (
    <section data-testid="aging-dashboard" className="grid grid-cols-1 gap-4">
      <PageHeading icon={Clock} title={t('aging_title')} />
      <HeroKpi
        testId="aging-hero"
        title={text('hero')}
        value={SAR(summary.total)}
        caption={text('heroCap', { n: formatInt(summary.customers) })}
        chips={[
          [text('over'), SAR(overdue)],
          [text('cr'), rate],
          [text('c30'), SAR(summary.collected30)],
        ]}
      />
      <KpiGrid
        items={[
          {
            id: 'ag-cust',
            icon: Users,
            label: text('k_cust'),
            value: formatInt(summary.customers),
            detail: detail('k_cust', rows, []),
          },
          {
            id: 'ag-over',
            icon: AlarmClock,
            label: text('k_over'),
            value: SAR(overdue),
            sub: `${overdueRatio}%`,
            warn: overdueRatio >= 25,
            detail: detail(
              'k_over',
              rows.filter(row => overdueOf(row) > 0),
              ages('b31_60', 'b61_90', 'b90plus'),
            ),
          },
          {
            id: 'ag-old',
            icon: Hourglass,
            label: text('k_old'),
            value: SAR(old),
            warn: old > 0,
            detail: detail(
              'k_old',
              rows.filter(row => row.buckets.b90plus > 0),
              ages('b90plus'),
            ),
          },
          {
            id: 'ag-rate',
            icon: Percent,
            label: text('k_rate'),
            value: rate,
            detail: detail('k_rate', rows, [
              moneyColumn(t, 'totalInvoiced', 'aging_invoiced'),
              moneyColumn(t, 'totalCollected', 'aging_collected'),
            ]),
          },
        ]}
      />
      {rows.length > 0 && (
        <>
          <InsightsPanel
            items={summary.insights.map(({ id, tone, params }) => ({
              id,
              tone,
              text: insightSentence(agingText(lang, `i_${id}`), params),
            }))}
          />
          <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
            <DashCard title={text('stack')}>
              <DebtAges buckets={buckets} />
            </DashCard>
            <DashCard title={text('top')}>
              <BarList rows={ranked.slice(0, 5)} total={summary.total} fmt={formatRiyals} />
            </DashCard>
            <DashCard title={text('gauge')}>
              <Gauge value={overdueRatio} label={text('gauge')} sub={text('gaugeSub')} goodBelow={25} />
            </DashCard>
          </div>
        </>
      )}
      <DashCard
        title={text('tbl')}
        action={rows.length > 0 && <span className="text-slate-600 text-xs">{text('since_due')}</span>}
      >
        <ReportTable<AgingRow>
          id="aging"
          title={text('tbl')}
          subtitle={text('since_due')}
          exportName="receivables-aging"
          index
          rowKey="account"
          orientation="landscape"
          initialSort={LARGEST_FIRST}
          columns={columns}
          rows={rows}
          empty={t('no_credit_customers')}
          rowActions={row => (
            <RecordButton testId="aging-pay" onClick={() => setPaying(row)}>
              {t('record_payment')}
            </RecordButton>
          )}
        />
      </DashCard>
      {paying && (
        <Modal open title={`${t('record_payment')} — ${apart(paying.customer)}`} onClose={() => setPaying(undefined)}>
          <CollectionPaymentForm
            customer={paying.customer}
            account={paying.account}
            // Somebody else may have collected some of it meanwhile.
            maxAmount={rows.find(({ account }) => account === paying.account)?.totalOutstanding ?? 0}
            onSave={payment => recordCustomerPayment(paying, payment)}
          />
        </Modal>
      )}
    </section>
  )
}

const LARGEST_FIRST = { key: 'totalOutstanding', dir: 'desc' } as const

const BUCKET_LABELS = {
  b0_30: 'bucket_0_30',
  b31_60: 'bucket_31_60',
  b61_90: 'bucket_61_90',
  b90plus: 'bucket_90_plus',
} as const
const BUCKET_LOOKS = {
  b0_30: '',
  b31_60: 'text-amber-700',
  b61_90: 'text-amber-700',
  b90plus: 'font-bold text-rose-700',
}

const customerColumn = (t: Translate): ReportColumn<AgingRow> => ({
  key: 'customer',
  label: t('aging_customer'),
  strong: true,
  card: 'name',
})

const moneyColumn = (t: Translate, key: keyof AgingRow, label: TextKey): ReportColumn<AgingRow> => ({
  key,
  label: t(label),
  type: 'money',
  total: 'sum',
})

const outstandingColumn = (t: Translate): ReportColumn<AgingRow> => ({
  ...moneyColumn(t, 'totalOutstanding', 'aging_outstanding'),
  strong: true,
  card: 'figure',
})

const bucketColumn = (t: Translate, key: AgeBucket): ReportColumn<AgingRow> => ({
  key,
  label: t(BUCKET_LABELS[key]),
  type: 'money',
  total: 'sum',
  value: ({ buckets }) => buckets[key],
  render: ({ buckets }) =>
    buckets[key] > 0 ? <span className={BUCKET_LOOKS[key]}>{formatAmount(buckets[key])}</span> : '-',
})

const agingColumns = (t: Translate): ReportColumn<AgingRow>[] => [
  customerColumn(t),
  {
    key: 'trend',
    label: t('aging_trend'),
    noSort: true,
    noExport: true,
    card: 'none',
    render: ({ trend }) => <Sparkline data={trend} />,
  },
  ...(Object.keys(BUCKET_LABELS) as AgeBucket[]).map(key => bucketColumn(t, key)),
  outstandingColumn(t),
]
