/*
 * Shows the trade report of one kind: the user picks a period and a party, the server sums up the
 * documents, and the result appears as figures, charts and tables. The panel holds the chosen
 * range and party, turns them into the question for the server and passes the raw sums on. The
 * screen, the print and the export each run those sums through aggregateTradeDocs, so they agree
 * on totals and shares. Clicking a figure opens the list of documents behind it, limited to the
 * days the report covers.
 */
import {
  CalendarCheck,
  CalendarDays,
  Download,
  Files,
  Gauge,
  Landmark,
  Printer,
  Receipt,
  TrendingUp,
  Wallet,
} from 'lucide-react'
import { useMemo, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { BarChart } from '../../foundation/dashboard/BarChart'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { DonutChart } from '../../foundation/dashboard/DonutChart'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { DateInput } from '../../foundation/forms/fields'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type DateRange, periodRange } from '../../foundation/lists/filters/periods'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { reportText } from '../../foundation/lists/texts'
import { printHtmlInFrame } from '../../foundation/paper/printFrame'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatAmount, formatInt, SAR } from '../../foundation/text/numbers'
import type { TradeKind, TradeSums } from './jsonColumns'
import { TradeDocuments, type TradeQuestion } from './TradeDocuments'
import { tradeReportText } from './texts'
import { aggregateTradeDocs, isAdjusted, TRADE_PERIODS, tradePeriodRange } from './tradeReport'
import {
  busyMonths,
  downloadTradeReport,
  monthColumns,
  partyColumns,
  signedPercent,
  tradeReportHtml,
} from './tradeReportPaper'

interface TradeReportPanelProps {
  kind: TradeKind
  /** What the other side of a document is called. */
  partyLabel: string
  /**
   * Heads the printed report only; the screen doesn't show it.
   */
  reportTitle: string
  /**
   * Start of the exported file's name, to which the date is added.
   */
  fileName: string
  /**
   * Prefix of the test ids of the controls, so that two reports can be told apart.
   */
  testId: string
}

/** Sales or purchases by month and by party, for a period and against the one before. */
export function TradeReportPanel({ kind, partyLabel, reportTitle, fileName, testId }: TradeReportPanelProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  // ISO days as the inputs give them; an empty string leaves that end open.
  const [range, setRange] = useState({ from: '', to: '' })
  // The name of the party as it was found in the list, or an empty string for all of them.
  const [party, setParty] = useState('')

  // ISO days sort as text the way they sort as dates, so '2026-03-02' > '2026-03-01' is enough. A
  // range with one open end is never bad, nor is one that starts and ends on the same day.
  const bad = Boolean(range.from && range.to && range.from > range.to)
  // A bad range is asked for as if none was chosen, while the inputs keep what was typed so that
  // it can be corrected. The scope below is built from these same values, so it names the period
  // that is really shown.
  const { from, to } = bad ? { from: '', to: '' } : range
  // Empty strings become null here, which is how the question says that an end is open or that no
  // party was chosen.
  const { figures, failed, retry } = useFigures('trade_report', {
    p_kind: kind,
    p_from: from || null,
    p_to: to || null,
    p_party: party || null,
  })
  // Asked by kind alone, so the choice of names doesn't shrink with the period or the party.
  const parties = useFigures('trade_parties', { p_kind: kind }).figures
  // Built again only when the names change. Until they have arrived the finder searches an empty
  // list.
  const findParty = useMemo(() => findAmong((parties ?? []).map(name => ({ value: name, label: name }))), [parties])
  // With only a start it reads '2026-03-02 → …'; with neither end it says that these are the last
  // twelve months.
  const scope = from || to ? ltr(`${from || '…'} → ${to || '…'}`) : text('last12')

  // Empty unless the server shortened the period. The same text serves as the notice on the screen
  // and as the note on the paper, and its emptiness hides both.
  const cut = figures?.cut ? fillTemplate(text('cut'), { to: ltr(figures.to) }) : ''

  // Takes the sums as an argument because the figures may still be undefined here; the button
  // calls it only once they are there. The settings of the letterhead are read at the time of
  // printing.
  const print = (sums: TradeSums) =>
    printHtmlInFrame(
      tradeReportHtml({
        report: aggregateTradeDocs(sums),
        lang,
        title: reportTitle,
        partyLabel,
        scope,
        party,
        cut,
        adjusted: isAdjusted(kind, sums),
        settings: reportSettings(),
      }),
    )

  // Both buttons stay disabled until there are figures. Figures are looked at before the failure,
  // so whatever is loaded is shown, and the retry screen appears only when there is nothing to
  // show. A preset button replaces both ends of the range at once; 'all' empties them and so leads
  // back to the last twelve months.
  return (
    <div data-testid={testId} className="grid grid-cols-1 gap-4">
      <section className={`${cardCls} grid gap-3 p-4`}>
        <div className="flex flex-wrap items-end gap-3">
          {(['from', 'to'] as const).map(end => (
            <FieldLabel key={end} label={text(end)} className="mb-0! max-sm:flex-1">
              <DateInput
                data-testid={`${testId}-${end}`}
                value={range[end]}
                onChange={({ target }) => setRange({ ...range, [end]: target.value })}
                className="sm:w-38"
              />
            </FieldLabel>
          ))}
          <FieldLabel label={partyLabel} className="mb-0! max-sm:w-full sm:w-56">
            <FindInput
              data-testid={`${testId}-party`}
              placeholder={text('all')}
              value={party}
              find={findParty}
              nameOf={name => name}
              onFound={setParty}
              className={inputCls}
            />
          </FieldLabel>
          <div className="flex gap-2 sm:ms-auto">
            <button
              type="button"
              data-testid={`${testId}-print`}
              disabled={!figures}
              onClick={() => figures && print(figures)}
              className={secondaryBtnCls}
            >
              <Printer aria-hidden className="size-4" />
              {text('print')}
            </button>
            <button
              type="button"
              data-testid={`${testId}-export`}
              disabled={!figures}
              onClick={() =>
                figures && downloadTradeReport(aggregateTradeDocs(figures), lang, isAdjusted(kind, figures), fileName)
              }
              className={secondaryBtnCls}
            >
              <Download aria-hidden className="size-4" />
              {text('export')}
            </button>
          </div>
        </div>
        <div className="flex flex-wrap gap-2">
          {TRADE_PERIODS.map(period => (
            <button
              key={period}
              type="button"
              data-testid={`${testId}-p-${period}`}
              onClick={() => setRange(tradePeriodRange(period, todayISO()))}
              className={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              {text(`p_${period}`)}
            </button>
          ))}
        </div>
        {bad && (
          <Notice tone="warn" role="status" testId={`${testId}-bad`}>
            {reportText(lang, 'bad_period')}
          </Notice>
        )}
        <p data-testid={`${testId}-scope`} className="text-sm text-slate-600">
          {text('period')}: {scope} · {partyLabel}: {party ? apart(party) : text('all')}
        </p>
        {cut && (
          <Notice tone="info" role="status" testId={`${testId}-cut`}>
            {cut}
          </Notice>
        )}
      </section>
      {figures ? (
        <TradeFigures sums={figures} kind={kind} party={party} partyLabel={partyLabel} />
      ) : failed ? (
        <NotLoaded id={testId} onRetry={retry} />
      ) : (
        <ScreenLoading />
      )}
    </div>
  )
}

interface TradeFiguresProps extends Pick<TradeReportPanelProps, 'kind' | 'partyLabel'> {
  sums: TradeSums
  /**
   * The sums are already limited to this party; it is needed again to ask for the documents behind
   * a figure.
   */
  party: string
}

/**
 * Draws everything below the filters from one set of sums. The totals, the best month and the
 * shares come from the aggregated report, while the bounds of the period are read from the sums
 * themselves. Only the six first parties become slices of the donut, but its total and the number
 * in its centre cover all of them. The month table is reversed to show the newest first, which
 * leaves the report untouched because busyMonths returns a new array.
 */
function TradeFigures({ sums, kind, party, partyLabel }: TradeFiguresProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  // The document list that is open, with its heading and its question; null while none is.
  const [opened, setOpened] = useState<{ title: string; question: TradeQuestion } | null>(null)
  const report = useMemo(() => aggregateTradeDocs(sums), [sums])
  const { totals, best, topDay, prev, months } = report
  // Decides three things together: the adjustments column, the label of the total and the line
  // below it. Where it is false every adjustment is 0, so the amount after adjustments equals the
  // plain total.
  const adjusted = isAdjusted(kind, sums)
  // Used twice: whole for the month table, and cut down to MONTH_KEYS for the detail of the
  // comparison.
  const columns = monthColumns(lang, adjusted)

  /** Lists the documents of some days: a month at the edge of the period counts only those within. */
  const open =
    (title: string, { from, to }: DateRange = sums) =>
    () => {
      // Sorting two ISO days puts the later one second, and the list may not start before the
      // report does. For a report from 2026-01-15 the best month January starts at 2026-01-01, so
      // 2026-01-15 is asked for.
      const [, p_from] = [from, sums.from].sort()
      // The earlier of the two ends: a March that would run to 2026-03-31 stops at 2026-03-10 if
      // the report does. Without a range of its own a figure compares the report's days with
      // themselves and gets the whole period.
      const [p_to] = [to, sums.to].sort()
      setOpened({ title, question: { p_kind: kind, p_from, p_to, p_party: party || null } })
    }

  // The best month and the top day may be null; they then show a dash and get no click. The change
  // is tested with == null, which catches a missing earlier period as well as a change that can't
  // be computed, while a change of 0 still shows as '0%'. The detail of the comparison puts each
  // month's worth in the place of its total, because the percentage is computed from worth.
  return (
    <>
      <KpiGrid
        items={[
          {
            id: 'count',
            icon: Files,
            label: text('count'),
            value: formatInt(totals.count),
            onClick: open(text('count')),
          },
          { id: 'net', icon: Wallet, label: text('net'), value: SAR(totals.net), onClick: open(text('net')) },
          { id: 'vat', icon: Landmark, label: text('vat'), value: SAR(totals.vat), onClick: open(text('vat')) },
          {
            id: 'total',
            icon: Receipt,
            value: SAR(totals.after),
            onClick: open(text('total')),
            label: text(adjusted ? 'after' : 'total'),
            sub: adjusted ? `${text('adj')}: ${SAR(totals.adj)}` : undefined,
          },
          { id: 'avg', icon: Gauge, label: text('avg'), value: SAR(totals.avg) },
          {
            id: 'best',
            icon: CalendarDays,
            label: text('best'),
            value: best?.key ?? '—',
            ...(best && {
              sub: SAR(best.worth),
              onClick: open(best.key, periodRange('month', { today: `${best.key}-01` })),
            }),
          },
          {
            id: 'day',
            icon: CalendarCheck,
            label: text('topDay'),
            value: topDay?.day ?? '—',
            ...(topDay && { sub: SAR(topDay.total), onClick: open(topDay.day, { from: topDay.day, to: topDay.day }) }),
          },
          {
            id: 'prev',
            icon: TrendingUp,
            label: text('vsPrev'),
            value: prev?.changePct == null ? '—' : signedPercent(prev.changePct),
            sub: prev ? `${SAR(prev.total)} · ${ltr(`${prev.from} → ${prev.to}`)}` : undefined,
            detail: {
              title: text('vsPrev'),
              rows: months.map(month => ({ ...month, total: month.worth })),
              cols: columns.filter(({ key }) => MONTH_KEYS.has(key)),
            },
          },
        ]}
      />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-[2fr_1fr]">
        <DashCard title={text('chart')}>
          <BarChart series={months.map(({ key, worth }) => ({ key, value: worth }))} fmt={SAR} />
        </DashCard>
        <DashCard title={text('share2')}>
          <DonutChart
            slices={report.parties.slice(0, 6).map(({ name, total }) => ({ name, value: total }))}
            total={totals.worth}
            center={formatInt(report.parties.length)}
            nameOf={name => name}
            fmt={formatAmount}
          />
        </DashCard>
      </div>
      <DashCard title={`${text('top')} ${partyLabel}`}>
        <DataTable cols={partyColumns(lang, partyLabel)} rows={report.parties} />
      </DashCard>
      <DashCard title={text(sums.ranged ? 'monthly' : 'byMonth')}>
        <DataTable cols={columns} rows={busyMonths(report).reverse()} />
      </DashCard>
      {opened && <TradeDocuments {...opened} partyLabel={partyLabel} onClose={() => setOpened(null)} />}
    </>
  )
}

/** What the comparison lists of each month. */
const MONTH_KEYS = new Set(['key', 'count', 'total'])
