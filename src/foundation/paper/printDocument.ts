import { reportSettings } from '../lists/report/reportSettings'
import type { AnyColumn } from '../lists/table/columns'
import { printReportSpec } from './printReport'
import type { LetterheadSettings, ReportSpec } from './reportSpec'

export interface PrintedDocument {
  settings?: LetterheadSettings | null
  title: string
  docNumber: string
  date: string | null
  /** What the other party is to the company, and its name. */
  partyLabel: string
  partyName?: string | null
  columns: Pick<AnyColumn, 'key' | 'label' | 'type' | 'total'>[]
  rows: Record<string, unknown>[]
  /** What the amount is, a colon and the amount. */
  total?: string
  /** Where it isn't in riyals. */
  currency?: string | null
  /** What kind of paper it is, such as a payment voucher. */
  docKind?: string
  /** More details of the document. */
  extraRows?: [label: string, value: unknown][]
  notes?: string[]
}

/** A voucher, a manifest or a bill as an Arabic form, whatever the language of the screen. */
export function documentSpec(document: PrintedDocument): ReportSpec {
  const { title, docNumber, date, partyLabel, partyName, columns, rows, docKind, extraRows = [] } = document
  const [, label = '', value = ''] = /^([^:]*):\s*(.*)$/.exec(document.total ?? '') ?? []
  return {
    title: docKind ? `${docKind} — ${title}` : title,
    lang: 'ar',
    settings: document.settings ?? reportSettings(),
    docNo: docNumber,
    currency: document.currency,
    orientation: 'portrait',
    parties: [
      { title: partyLabel, rows: [[partyLabel, partyName || '-']] },
      {
        title: 'بيانات المستند',
        rows: [['رقم المستند', docNumber], ['التاريخ', date], ['النوع', docKind || title], ...extraRows],
      },
    ],
    kpis: value ? [{ label, value }] : [],
    sections: [{ columns, rows, index: true }],
    notes: document.notes,
  }
}

export const printDocument = (document: PrintedDocument): void => {
  printReportSpec(documentSpec(document))
}
