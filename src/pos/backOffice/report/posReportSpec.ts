import type { DateRange } from '../../../foundation/lists/filters/periods'
import { reportSettings } from '../../../foundation/lists/report/reportSettings'
import type { AnyColumn } from '../../../foundation/lists/table/columns'
import type { ReportSpec } from '../../../foundation/paper/reportSpec'
import type { Lang } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { formatInt, SAR } from '../../../foundation/text/numbers'
import type { Grouping, registerReportTotals } from './registerReport'
import { type PeriodRow, periodColumns, type RegisterRow } from './reportColumns'
import { reportText } from './texts'

interface ReportOnPaper {
  period: DateRange
  /** What it was narrowed to, or ''. */
  branch: string
  register: string
  grouping: Grouping
  totals: ReturnType<typeof registerReportTotals>
  rows: PeriodRow[]
  registers: RegisterRow[]
  lang: Lang
}

const SHARE: AnyColumn = { key: 'share', label: { ar: 'النسبة %', en: 'Share %' }, type: 'pct' }

/** The sales report as it is printed and written to files. */
export function posReportSpec(report: ReportOnPaper): ReportSpec {
  const { period, branch, register, grouping, totals, rows, registers, lang } = report
  const text = (key: Parameters<typeof reportText>[1]) => reportText(lang, key)
  const columns = periodColumns(grouping).map(
    (column): AnyColumn =>
      column.key === 'share' ? SHARE : { ...column, ...(column.key !== 'day' && { total: 'sum' }) },
  )
  return {
    title: text('title'),
    subtitle: ltr(`${period.from} → ${period.to}`),
    lang,
    period,
    orientation: 'landscape',
    settings: reportSettings(),
    filters: [
      [text('branch'), branch],
      [{ ar: 'النقطة', en: 'Register' }[lang], register],
    ],
    kpis: [
      { label: text('invoices'), value: formatInt(totals.cnt) },
      { label: text('gross_total'), value: SAR(totals.gross) },
      { label: text('returns_total'), value: SAR(totals.ramount), tone: 'bad' },
      { label: text('net_total'), value: SAR(totals.net), tone: 'good' },
    ],
    sections: [
      { title: text(`section_${grouping}`), columns, rows, index: true },
      ...(registers.length > 0
        ? [
            {
              title: text('section_register'),
              rows: registers,
              index: true,
              columns: [
                { key: 'code', label: { ar: 'النقطة', en: 'Register' } },
                { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'money', total: 'sum', strong: true },
                SHARE,
              ] satisfies AnyColumn[],
            },
          ]
        : []),
    ],
  }
}
