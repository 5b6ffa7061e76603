import { type AnyColumn, columnTotals, hasTotal, type ReportRow } from '../lists/table/columns'
import type { Bilingual } from '../text/language'

type Label = string | Bilingual
type Pairs = [label: string, value: unknown][]

/** What the letterhead shows of the company's settings row. */
export interface LetterheadSettings {
  company_name?: string | null
  company_name_en?: string | null
  logo?: string | null
  tax_number?: string | null
  cr_number?: string | null
  address?: string | null
  phone?: string | null
  email?: string | null
}

export interface ReportPeriod {
  from?: string | null
  to?: string | null
}

/** A row before or after the records, such as an opening balance; its values go by column key. */
export interface BalanceRow {
  label: Label
  values: Record<string, unknown>
}

export interface ReportKpi {
  label: Label
  value: string | number
  tone?: 'bad' | 'good' | 'warn'
}

export interface ReportSection<Row extends object = object> {
  title?: Label
  caption?: string
  columns?: AnyColumn<Row>[]
  rows?: ReportRow<Row>[]
  /** Given totals are used as they are; absent, they are computed when a column asks for one. */
  totals?: boolean | Record<string, unknown>
  /** The rows that count in totals. */
  totalWhere?(row: Row, at: number, rows: Row[]): boolean
  totalLabel?: Label
  opening?: BalanceRow
  closing?: BalanceRow
  /** Number the records. */
  index?: boolean
  empty?: string
}

/** One report, ready for paper, CSV and workbooks. */
export interface ReportSpec {
  title: string
  subtitle?: string
  docNo?: string
  lang?: string
  settings?: LetterheadSettings
  /** Of the amounts, where they aren't in riyals. */
  currency?: string | null
  orientation?: 'landscape' | 'portrait'
  period?: ReportPeriod
  filters?: Pairs
  parties?: { title: Label; rows: Pairs }[]
  kpis?: ReportKpi[]
  sections?: ReportSection[]
  notes?: string[]
  /** One block for each text; three usual ones when absent. */
  signatures?: false | string[]
  printedBy?: string
  extraCss?: string
  /** Markup after the sections; whoever writes it escapes it. */
  bodyHtml?: string
}

export interface ResolvedSection extends ReportSection {
  columns: AnyColumn[]
  rows: ReportRow[]
  totals?: Record<string, unknown>
}

/** The sections of a report with their totals, as all writers read them. */
export function reportSections(spec: ReportSpec): ResolvedSection[] {
  return (spec.sections ?? []).map(section => {
    const { columns = [], rows = [], totals = columns.some(hasTotal) } = section
    if (typeof totals === 'object') return { ...section, columns, rows, totals }
    return { ...section, columns, rows, totals: totals ? columnTotals(columns, rows, section.totalWhere) : undefined }
  })
}
