import { Calculator, type LucideIcon, Percent, ReceiptText, Wallet } from 'lucide-react'
import { useMemo } from 'react'
import { OTHER } from '../charts/series'
import { BarChart } from '../dashboard/BarChart'
import { BarList } from '../dashboard/BarList'
import { DashCard } from '../dashboard/DashCard'
import { DonutChart } from '../dashboard/DonutChart'
import { FigureRow } from '../dashboard/FigureRow'
import { LineChart } from '../dashboard/LineChart'
import { ScrollArea } from '../kit/screens/ScrollArea'
import { useFold } from '../kit/useFold'
import { paymentMethodName } from '../tax/paymentMethods'
import { fillTemplate } from '../text/fillTemplate'
import { useLanguage } from '../text/language'
import { formatInt, formatMoney, formatRiyals, num, SAR, textOf } from '../text/numbers'
import {
  type ListCharts,
  listSummary,
  netAndAverage,
  type ServerSummary,
  type SummarisedDocument,
  type SummaryKind,
} from './listSummary'
import type { ReportColumn } from './table/columns'
import { listSummaryText } from './texts'

/** What the cards show of a document when they are opened. */
interface ListedDocument extends SummarisedDocument {
  id?: string
  number?: string | null
  total?: number | string | null
  currency_code?: string | null
  customer_name?: string | null
  supplier_name?: string | null
}

const PARTY_KEYS = { sales: 'customer_name', purchases: 'supplier_name' } as const

const documentColumns = (partyKey: (typeof PARTY_KEYS)[SummaryKind]): ReportColumn<ListedDocument>[] => [
  {
    key: 'number',
    label: { ar: 'الرقم', en: 'No.' },
    ltr: true,
    value: row => row.number || Reflect.get(row, 'invoice_number') || row.id,
  },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, ltr: true, value: row => textOf(row.date).slice(0, 10) },
  { key: partyKey, label: { ar: 'الطرف', en: 'Party' } },
  {
    key: 'total',
    label: { ar: 'الإجمالي', en: 'Total' },
    type: 'money',
    value: row => num(row.total),
    // As the document was written, while the cards count it in riyals.
    render: row => formatMoney(row.total, row.currency_code ?? undefined),
  },
]

interface ListSummaryCardsProps<Row extends ListedDocument> {
  rows: Row[]
  kind: SummaryKind
  /** The server's figures, where the page holds only some of the documents. */
  summary?: ServerSummary | null
  /** What credit notes take back is told apart from these figures. */
  beforeCredits?: boolean
  /** Not all is there yet. The figures keep their room, so that the list doesn't jump when they come. */
  unknown?: boolean
}

/** Whether the charts are open. The list comes first: who wants them above it opens them once. */
export const useSummaryCharts = (kind: SummaryKind) => useFold(`charts_${kind}`)

/** What the documents of a list come to, above the list. */
export function ListSummaryCards<Row extends ListedDocument>(props: ListSummaryCardsProps<Row>) {
  const { rows, kind, summary, beforeCredits, unknown } = props
  const { lang } = useLanguage()
  const [charts, toggleCharts] = useSummaryCharts(kind)
  const partyKey = PARTY_KEYS[kind]
  const figures = useMemo(
    () =>
      summary ? { ...summary, ...netAndAverage(summary) } : listSummary({ rows: unknown ? [] : rows, partyKey, kind }),
    [rows, kind, partyKey, summary, unknown],
  )
  const { count, cancelled, total, vat, net, avg, creditCount, series, top, pay } = figures

  const card = (id: string, icon: LucideIcon, label: string, value: string, sub?: string | false) => ({
    id: `rp-${kind}-${id}`,
    icon,
    label,
    value: unknown ? '—' : value,
    sub: (!unknown && sub) || undefined,
    detail: unknown ? undefined : { title: label, cols: documentColumns(partyKey), rows },
  })

  return (
    <div data-testid={`report-summary-${kind}`} className="grid grid-cols-1 gap-2">
      <FigureRow
        items={[
          card(
            'total',
            Wallet,
            // Of invoices their credit notes are taken off.
            listSummaryText(lang, kind === 'sales' && !beforeCredits ? 'after_credits' : 'total'),
            SAR(total),
            net !== 0 && `${listSummaryText(lang, 'net')}: ${formatRiyals(net)}`,
          ),
          card(
            'count',
            ReceiptText,
            listSummaryText(lang, 'count'),
            formatInt(count),
            cancelled !== 0 && fillTemplate(listSummaryText(lang, 'cancelled'), { n: cancelled }),
          ),
          card('vat', Percent, listSummaryText(lang, 'vat'), SAR(vat)),
          card(
            'avg',
            Calculator,
            listSummaryText(lang, 'avg'),
            SAR(avg),
            creditCount !== 0 && `${listSummaryText(lang, 'credit')}: ${creditCount}`,
          ),
        ]}
        charts={
          unknown || count > 0 ? { testId: `report-charts-${kind}`, open: charts, onToggle: toggleCharts } : undefined
        }
      />
      {charts &&
        (unknown || !(series && top && pay) ? (
          <div aria-busy="true" className="h-67 rounded-xl bg-slate-100 motion-safe:animate-pulse" />
        ) : (
          count > 0 && <SummaryCharts kind={kind} count={count} series={series} top={top} pay={pay} />
        ))}
    </div>
  )
}

interface SummaryChartsProps extends ListCharts {
  kind: SummaryKind
  count: number
}

function SummaryCharts({ kind, count, series, top, pay }: SummaryChartsProps) {
  const { lang } = useLanguage()
  const Trend = series.length > 1 ? LineChart : BarChart
  return (
    // Side by side on a phone too, where they would push the list itself far down.
    <ScrollArea className="grid auto-cols-[minmax(18rem,1fr)] grid-flow-col gap-3 pb-px sm:auto-cols-[minmax(14rem,1fr)]">
      <DashCard title={listSummaryText(lang, 'trend')}>
        <Trend series={series} fmt={SAR} />
      </DashCard>
      <DashCard title={listSummaryText(lang, kind === 'sales' ? 'topS' : 'topP')}>
        <BarList
          rows={top}
          nameOf={name => (name === OTHER ? listSummaryText(lang, 'other') : name)}
          fmt={formatRiyals}
        />
      </DashCard>
      <DashCard title={listSummaryText(lang, 'pay')}>
        <DonutChart slices={pay} center={formatInt(count)} nameOf={method => paymentMethodName(method, lang)} />
      </DashCard>
    </ScrollArea>
  )
}
