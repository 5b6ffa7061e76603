/*
 * Lays out the report for print and for the CSV file, and defines the columns that the screen's
 * tables use too. The paper gets the headline figures, the parties and the months in which
 * anything happened; the file gets every month and nothing else. All of it works on a finished
 * TradeReport and fetches nothing.
 */
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { reportSpecHtml } from '../../foundation/paper/reportHtml'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { downloadReportCsv } from '../../foundation/sheets/reportCsv'
import type { Lang } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { tradeReportText } from './texts'
import type { TradeMonth, TradeParty, TradeReport } from './tradeReport'

/**
 * The total of a party is the base of its average and its share, so the three columns fit together
 * in a row.
 */
export const partyColumns = (lang: Lang, partyLabel: string): ReportColumn<TradeParty>[] => [
  { key: 'name', label: partyLabel, card: 'name' },
  { key: 'count', label: tradeReportText(lang, 'docs'), type: 'num' },
  { key: 'total', label: tradeReportText(lang, 'total'), type: 'money', card: 'figure' },
  { key: 'avg', label: tradeReportText(lang, 'avgDoc'), type: 'money' },
  { key: 'share', label: tradeReportText(lang, 'share'), type: 'pct' },
]

/**
 * Without adjustments the column is left out rather than filled with zeros. The keys are fields of
 * TradeMonth, and the print finds the sums for its last row under the same names in the totals.
 */
export const monthColumns = (lang: Lang, adjusted: boolean): ReportColumn<TradeMonth>[] => [
  { key: 'key', label: tradeReportText(lang, 'month'), ltr: true, card: 'name' },
  { key: 'count', label: tradeReportText(lang, 'docs'), type: 'num' },
  { key: 'net', label: tradeReportText(lang, 'net'), type: 'money' },
  { key: 'vat', label: tradeReportText(lang, 'vat'), type: 'money' },
  { key: 'total', label: tradeReportText(lang, 'total'), type: 'money', card: 'figure' },
  ...(adjusted ? [{ key: 'adj', label: tradeReportText(lang, 'adj'), type: 'money' } as const] : []),
]

/**
 * Goes into the file only; screen and paper give the amount after adjustments as a headline figure
 * instead.
 */
const afterColumn = (lang: Lang): ReportColumn<TradeMonth> => ({
  key: 'after',
  label: tradeReportText(lang, 'after'),
  type: 'money',
})

/** The months in which anything happened. */
export const busyMonths = ({ months }: TradeReport) => months.filter(({ count, adj }) => count > 0 || adj !== 0)

/**
 * A minus sign comes with the number, so only the plus is added: 15.1 gives '+15.1%', -50 gives
 * '-50%' and 0 gives '0%'. Callers have to sort out null first.
 */
export const signedPercent = (change: number) => `${change > 0 ? '+' : ''}${change}%`

interface PrintedReport {
  report: TradeReport
  lang: Lang
  title: string
  partyLabel: string
  /** The period and the party, as the screen tells them. */
  scope: string
  /**
   * Empty for all parties, which the paper then spells out.
   */
  party: string
  /** Tells that the period was too long, or ''. */
  cut: string
  /**
   * Has to come from the same sums as the report, as it chooses both the column of adjustments and
   * the label of the total.
   */
  adjusted: boolean
  settings: LetterheadSettings
}

/** The report on the company's paper. */
export function tradeReportHtml(printed: PrintedReport): string {
  const { report, lang, title, partyLabel, scope, party, cut, adjusted, settings } = printed
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  const { totals, prev } = report
  // The months keep their order here, the oldest first, unlike on the screen. A month without
  // documents is still printed if notes fell into it, for example one with count 0 and adj -50;
  // otherwise the rows wouldn't add up to the totals below them. The change is passed as null when
  // there is nothing to compare with.
  return reportSpecHtml({
    title,
    lang,
    settings,
    signatures: false,
    notes: cut ? [cut] : [],
    filters: [
      [text('period'), scope],
      [partyLabel, party || text('all')],
      [text('vsPrev'), prev?.changePct == null ? null : signedPercent(prev.changePct)],
    ],
    kpis: [
      { label: text('count'), value: totals.count },
      { label: text('net'), value: SAR(totals.net) },
      { label: text('vat'), value: SAR(totals.vat) },
      { label: text(adjusted ? 'after' : 'total'), value: SAR(totals.after) },
      { label: text('avg'), value: SAR(totals.avg) },
    ],
    // All five side by side.
    extraCss: '.kpis { grid-template-columns: repeat(5, 1fr); } .kpi b { font-size: 11.5px; }',
    sections: [
      {
        title: `${text('top')} ${partyLabel}`,
        columns: partyColumns(lang, partyLabel),
        rows: report.parties,
        empty: text('none'),
      },
      {
        title: text('monthly'),
        columns: monthColumns(lang, adjusted),
        rows: busyMonths(report),
        totals,
        totalLabel: text('total'),
        empty: text('none'),
      },
    ],
  })
}

/** Every month of the report, also those without documents. */
export function downloadTradeReport(report: TradeReport, lang: Lang, adjusted: boolean, fileName: string): void {
  // The amount after adjustments comes last, right behind the adjustments that explain it. Both
  // are present or both are missing.
  const columns = [...monthColumns(lang, adjusted), ...(adjusted ? [afterColumn(lang)] : [])]
  downloadReportCsv({ title: fileName, lang, sections: [{ columns, rows: report.months }] }, fileName)
}
