/*
 * Builds the sales report of a period: a list of invoices, a list of credit and debit notes, and a
 * cash and bank balance when a ledger is given. reportedInvoices makes the rows, and salesFigures
 * takes the headline amounts from the sums by kind rather than from those rows. The two must leave
 * out the same invoices, so rows that aren't active are muted and kept out of the list's totals.
 * notesSection also serves the purchases report, which passes its own title.
 */
import type { ReportColumn, RowMarkers } from '../../foundation/lists/table/columns'
import type { ReportSection } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import { roundCents } from '../../foundation/text/numbers'
import type { DocumentSum, DocumentsFigures, ReportedNote } from '../jsonColumns'
import { type BuiltReport, kpiMoney, type ReportHead } from '../reportHead'
import { partlyListed, REPORT_PAYMENT_LABELS, sumOfKind } from './documents'
import { balanceSummarySection, type LedgerTotals } from './ledger'
import { tradeReportText } from './texts'

/** A sales invoice as the report lists it, in riyals. */
export interface ReportedInvoice extends RowMarkers {
  number: string | null
  date: string
  customer_name: string
  payment_method: string
  due_date: string | null
  status: string
  total: number
  vat_total: number
}

/**
 * Both spellings of cancelled lead to the same label.
 */
const REPORT_STATUS_LABELS: Record<string, Record<Lang, string>> = {
  active: { ar: 'نشطة', en: 'Active' },
  cancelled: { ar: 'ملغاة', en: 'Cancelled' },
  canceled: { ar: 'ملغاة', en: 'Cancelled' },
  returned: { ar: 'مرتجعة', en: 'Returned' },
  draft: { ar: 'مسودة', en: 'Draft' },
  paid: { ar: 'مدفوعة', en: 'Paid' },
}

/** The invoices of a period; those that don't count are struck through. */
export const reportedInvoices = ({ rows }: Pick<DocumentsFigures, 'rows'>): ReportedInvoice[] =>
  rows?.number.map((number, at) => ({
    number,
    date: rows.date[at],
    customer_name: rows.party[at],
    payment_method: rows.method[at],
    due_date: rows.due[at],
    status: rows.status[at],
    total: rows.total[at],
    vat_total: rows.vat[at],
    _muted: rows.status[at] !== 'active',
  })) ?? []

/**
 * It depends on the language because the payment and status cells look their labels up themselves,
 * while the headings carry both languages.
 */
const invoiceColumns = (lang: Lang): ReportColumn<ReportedInvoice>[] => [
  { key: 'number', label: { ar: 'رقم الفاتورة', en: 'Invoice no.' }, strong: true, ltr: true, card: 'plain' },
  { key: 'customer', label: { ar: 'العميل', en: 'Customer' }, value: row => row.customer_name, card: 'name' },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, type: 'date', ltr: true, card: 'plain' },
  {
    key: 'pay',
    label: { ar: 'السداد', en: 'Payment' },
    card: 'plain',
    // A method without a label, such as voucher in the tests, appears as it is stored.
    value: ({ payment_method }) => REPORT_PAYMENT_LABELS[payment_method]?.[lang] ?? payment_method,
  },
  {
    key: 'due',
    label: { ar: 'الاستحقاق', en: 'Due' },
    type: 'date',
    ltr: true,
    card: 'none',
    // The key is due but the field is due_date, so the value has to be read explicitly. An invoice
    // without a due date gives null.
    value: row => row.due_date,
  },
  {
    key: 'net',
    label: { ar: 'قبل الضريبة', en: 'Net of VAT' },
    type: 'money',
    total: 'sum',
    card: 'none',
    value: row => roundCents(row.total - row.vat_total),
  },
  { key: 'vat', label: { ar: 'الضريبة', en: 'VAT' }, type: 'money', total: 'sum', value: row => row.vat_total },
  { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'money', total: 'sum', strong: true },
  {
    key: 'status',
    label: { ar: 'الحالة', en: 'Status' },
    card: 'none',
    // An unknown status falls back to its stored text, and its row is muted all the same, as only
    // active escapes that.
    value: ({ status }) => REPORT_STATUS_LABELS[status]?.[lang] ?? status,
  },
]

/**
 * type and cancels don't reach the row under their own names: the first becomes the translated
 * kind and the sign of total, the second becomes _muted.
 */
type NoteRow = Omit<ReportedNote, 'type' | 'cancels'> & RowMarkers & { kind: string }

const NOTE_COLUMNS: ReportColumn<NoteRow>[] = [
  { key: 'number', label: { ar: 'رقم الإشعار', en: 'Note no.' }, strong: true },
  { key: 'original', label: { ar: 'الفاتورة الأصلية', en: 'Original invoice' } },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' } },
  { key: 'kind', label: { ar: 'النوع', en: 'Type' } },
  { key: 'reason', label: { ar: 'السبب', en: 'Reason' } },
  { key: 'total', label: { ar: 'القيمة', en: 'Amount' }, type: 'money', total: 'sum', strong: true },
]

/** What was taken back and charged after the documents of a report; no section without any. */
export function notesSection(notes: DocumentsFigures['notes'], title: string, lang: Lang): ReportSection<NoteRow>[] {
  // Callers spread the result into their sections, so an empty array adds nothing.
  if (!notes) return []
  const rows = notes.number.map((number, at) => {
    // Any type other than credit is treated as a debit note, both in its label and in its sign.
    const credit = notes.type[at] === 'credit'
    // Credits are negative so that the column sums to the net effect: a credit of 50.05 and a
    // debit of 10 give -40.05. A note that cancels an invoice is muted, because that invoice is
    // already left out of the sales total and would otherwise be taken off a second time.
    return {
      number,
      original: notes.original[at],
      date: notes.date[at],
      reason: notes.reason[at],
      kind: tradeReportText(lang, credit ? 'credit_note' : 'debit_note'),
      total: credit ? -notes.total[at] : notes.total[at],
      _muted: notes.cancels[at],
    }
  })
  return [
    {
      title,
      index: true,
      columns: NOTE_COLUMNS,
      rows,
      // Muted notes stay visible in the list but don't enter its total.
      totalWhere: ({ _muted }: NoteRow) => !_muted,
    },
  ]
}

/** What the invoices and notes of a period come to. */
export function salesFigures(sums: readonly DocumentSum[]) {
  // Sales of 345.10 with 50.05 of credit notes and 10 of debit notes come to 305.05. total itself
  // stays at 345.10, so the net, VAT and cash figures are those before notes.
  const sales = sumOfKind(sums, 'sales')
  const returns = sumOfKind(sums, 'credit').total
  const debits = sumOfKind(sums, 'debit').total
  return { ...sales, returns, debits, afterReturns: roundCents(sales.total - returns + debits) }
}

interface SalesReport extends ReportHead, Pick<DocumentsFigures, 'count' | 'sums' | 'notes'> {
  /** The invoices of the period, of every status. */
  rows: ReportedInvoice[]
  /**
   * Without it the report has no balance section.
   */
  ledger?: LedgerTotals
}

export function salesReport(report: SalesReport): BuiltReport {
  const { lang, settings, from, to, filters, rows, count, sums, notes, ledger } = report
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  const { documents, total, vat, onCredit, returns, afterReturns } = salesFigures(sums)
  // Holds a note when fewer rows are listed than count, and is empty otherwise. It does two jobs
  // below: its text joins the notes of the report, and its length decides whether the list may
  // show totals.
  const partly = partlyListed(lang, rows.length, count)
  const balance = balanceSummarySection(ledger, lang)
  return {
    title: text('sales'),
    subtitle: text('sales_sub'),
    lang,
    settings,
    period: { from, to },
    filters,
    orientation: 'landscape',
    kpis: [
      { label: text('active'), value: String(documents) },
      { label: text('net'), value: kpiMoney(roundCents(total - vat)) },
      { label: text('output_vat'), value: kpiMoney(vat) },
      { label: text('gross'), value: kpiMoney(total) },
      { label: text('returns'), value: kpiMoney(-returns), tone: returns ? 'bad' : undefined },
      { label: text('after_returns'), value: kpiMoney(afterReturns), tone: 'good' },
      { label: text('cash_sales'), value: kpiMoney(roundCents(total - onCredit)) },
      { label: text('credit_sales'), value: kpiMoney(onCredit), tone: onCredit ? 'warn' : undefined },
    ],
    sections: [
      {
        title: text('sales_invoices'),
        index: true,
        columns: invoiceColumns(lang),
        rows,
        // This must match the _muted rule in reportedInvoices, or a struck-through invoice would
        // still be added up.
        totalWhere: (row: ReportedInvoice) => row.status === 'active',
        // A part of the invoices must not look like all of them.
        totals: partly.length ? false : undefined,
      } satisfies ReportSection<ReportedInvoice>,
      ...notesSection(notes, text('notes'), lang),
      ...(balance ? [balance] : []),
    ],
    notes: [text('cancelled_note'), ...partly],
  }
}
