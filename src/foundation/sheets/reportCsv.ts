/*
 * Turns a report into one CSV text and downloads it under a dated name. Each section becomes a
 * block of rows that still hold raw values, closed by an empty row; escaping happens once, when
 * the rows are joined at the end.
 */
import { harmlessText } from '../lists/table/cellText'
import { type RowMarkers, writtenValue } from '../lists/table/columns'
import { reportText } from '../lists/texts'
import { type BalanceRow, type ReportSpec, reportSections } from '../paper/reportSpec'
import { textOf } from '../text/numbers'
import { pickLang } from '../text/pickLang'
import { datedFileName, downloadFile } from './download'

// Sums of fractions carry noise behind the digits that count.
const plainNumber = new Intl.NumberFormat('en-US', {
  useGrouping: false,
  maximumFractionDigits: 10,
  signDisplay: 'negative',
})

/**
 * 0.1 + 0.2 is written as 0.3, and a tiny negative that rounds to zero loses its sign. A text with
 * a comma, quote or line break is quoted and its quotes doubled: 5" pipe becomes "5"" pipe".
 */
function csvField(value: unknown): string {
  if (typeof value === 'number' && Number.isFinite(value)) return plainNumber.format(value)
  const text = typeof value === 'string' ? harmlessText(value) : textOf(value)
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export function reportCsv(spec: ReportSpec): string {
  const lang = spec.lang === 'en' ? 'en' : 'ar'
  const rows = reportSections(spec).flatMap((section): unknown[][] => {
    const { columns, title, opening, closing, totals } = section
    // A 0 in the first column is kept; the label steps in only where that column has no value.
    const special = (label: string, values: Record<string, unknown>) =>
      columns.map(({ key }, position) => values[key] ?? (position === 0 ? label : ''))
    const balance = (row?: BalanceRow) => (row ? [special(pickLang(row.label, lang), row.values)] : [])
    // Subtotals are left out, and a group leaves a row with nothing but its name.
    const records = section.rows.flatMap((row: RowMarkers) => {
      if (row._group) return [[row._group]]
      return row._subtotal ? [] : [columns.map(column => writtenValue(column, row))]
    })
    return [
      ...(title ? [[pickLang(title, lang)]] : []),
      columns.map(column => pickLang(column.label, lang)),
      ...balance(opening),
      ...records,
      ...(totals ? [special(reportText(lang, 'total'), totals)] : []),
      ...balance(closing),
      [],
    ]
  })
  // The mark tells spreadsheet programs that the text is UTF-8.
  return `\ufeff${rows.map(row => row.map(csvField).join(',')).join('\r\n')}`
}

/**
 * An empty name falls back to the title too, not only a missing one.
 */
export const downloadReportCsv = (spec: ReportSpec, name?: string): void =>
  downloadFile(reportCsv(spec), 'text/csv;charset=utf-8', datedFileName(name || spec.title, 'csv'))
