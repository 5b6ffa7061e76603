import { reportSettings } from '../foundation/lists/report/reportSettings'
import type { AnyColumn } from '../foundation/lists/table/columns'
import { printReportSpec } from '../foundation/paper/printReport'
import type { LetterheadSettings, ReportSpec } from '../foundation/paper/reportSpec'

interface PrintedColumn {
  key: string
  label: string
  type?: AnyColumn['type']
  /** False for an amount that isn't summed. */
  total?: AnyColumn['total'] | false
}

const SUMMED = /total|amount|vat|debit|credit|value|valuation|sum/i

/** Amounts are known by their values: a column of nothing but numbers holds money. */
function columnKind({ key, type }: PrintedColumn, rows: Record<string, unknown>[]): AnyColumn['type'] {
  if (type) return type
  const values = rows.map(row => row[key]).filter(value => value !== '' && value !== null && value !== undefined)
  return values.length > 0 && values.every(value => typeof value === 'number') ? 'money' : 'text'
}

/** A table as a report: what is summed and how the paper lies follows from its columns. */
export function tableSpec(
  title: string,
  columns: PrintedColumn[],
  rows: Record<string, unknown>[],
  direction: 'ltr' | 'rtl',
  settings?: LetterheadSettings | null,
  extra: Partial<ReportSpec> = {},
): ReportSpec {
  const shown = columns.map((column): AnyColumn => {
    const { key, label, total } = column
    const type = columnKind(column, rows)
    return { key, label, type, ...(type === 'money' && total !== false && SUMMED.test(key) && { total: 'sum' }) }
  })
  return {
    title,
    lang: direction === 'ltr' ? 'en' : 'ar',
    settings: settings ?? reportSettings(),
    orientation: columns.length > 6 ? 'landscape' : 'portrait',
    sections: [{ columns: shown, rows, index: rows.length > 1 && columns.length > 2 }],
    ...extra,
  }
}

/** False when the browser refused the window. */
export const printTable = (...table: Parameters<typeof tableSpec>): boolean => printReportSpec(tableSpec(...table))
