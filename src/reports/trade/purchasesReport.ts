/*
 * Builds the purchases report of a period from figures that arrive as columns. reportedBills turns
 * those columns into rows for the list, while purchaseFigures draws the headline amounts from the
 * sums by kind, so neither depends on the other. purchasesReport joins both with the notes on
 * goods sent back and, where a ledger is given, a balance section. Because the headline amounts
 * don't come from the rows, they still cover the whole period when only a part of the bills is
 * listed.
 */
import type { ReportColumn } from '../../foundation/lists/table/columns'
import type { Lang } from '../../foundation/text/language'
import { roundCents } from '../../foundation/text/numbers'
import type { DocumentSum, DocumentsFigures } from '../jsonColumns'
import { type BuiltReport, kpiMoney, type ReportHead } from '../reportHead'
import { partlyListed, REPORT_PAYMENT_LABELS, sumOfKind } from './documents'
import { balanceSummarySection, type LedgerTotals } from './ledger'
import { notesSection } from './salesReport'
import { tradeReportText } from './texts'

/** A purchase bill as the report lists it, in riyals. */
export interface ReportedBill {
  number: string | null
  date: string
  supplier_name: string
  /** The supplier's own number. */
  ref: string | null
  payment_method: string
  total: number
  vat_total: number
}

/**
 * Position ties the columns together: index 2 of each array belongs to the same bill, so the
 * arrays must agree in length and order. Without rows the list is empty.
 */
export const reportedBills = ({ rows }: Pick<DocumentsFigures, 'rows'>): ReportedBill[] =>
  rows?.number.map((number, at) => ({
    number,
    date: rows.date[at],
    supplier_name: rows.party[at],
    ref: rows.ref[at],
    payment_method: rows.method[at],
    total: rows.total[at],
    vat_total: rows.vat[at],
  })) ?? []

/**
 * A column without a value function shows the field that its key names. Keys such as supplier or
 * pay match no field of the row, so they need one.
 */
const billColumns = (lang: Lang): ReportColumn<ReportedBill>[] => [
  { key: 'number', label: { ar: 'رقم الفاتورة', en: 'Bill no.' }, strong: true, ltr: true, card: 'plain' },
  { key: 'supplier', label: { ar: 'المورد', en: 'Supplier' }, value: row => row.supplier_name, card: 'name' },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, type: 'date', ltr: true, card: 'plain' },
  { key: 'ref', label: { ar: 'مرجع المورد', en: 'Supplier ref.' }, ltr: true, card: 'none' },
  {
    key: 'pay',
    label: { ar: 'السداد', en: 'Payment' },
    card: 'plain',
    // A method that has no label is shown as it is stored.
    value: ({ payment_method }) => REPORT_PAYMENT_LABELS[payment_method]?.[lang] ?? payment_method,
  },
  {
    key: 'net',
    label: { ar: 'قبل الضريبة', en: 'Net of VAT' },
    type: 'money',
    total: 'sum',
    card: 'none',
    // Subtracting riyals in binary can leave stray digits, hence the rounding to cents.
    value: row => roundCents(row.total - row.vat_total),
  },
  {
    key: 'vat',
    label: { ar: 'ضريبة المدخلات', en: 'Input VAT' },
    type: 'money',
    total: 'sum',
    value: row => row.vat_total,
  },
  { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'money', total: 'sum', strong: true },
]

/** What bills of a period come to, and what is left of it once goods went back. */
export function purchaseFigures(sums: readonly DocumentSum[]) {
  // Bills of 1,000 with 150 sent back leave afterReturns at 850, while total stays 1,000.
  const bills = sumOfKind(sums, 'purchases')
  const sentBack = sumOfKind(sums, 'sent_back').total
  return { ...bills, sentBack, afterReturns: roundCents(bills.total - sentBack) }
}

/**
 * count may exceed the number of rows, and that difference is what marks the list as partial.
 */
interface PurchasesReport extends ReportHead, Pick<DocumentsFigures, 'count' | 'sums' | 'notes'> {
  rows: ReportedBill[]
  ledger?: LedgerTotals
}

export function purchasesReport(report: PurchasesReport): BuiltReport {
  const { lang, settings, from, to, filters, rows, count, sums, notes, ledger } = report
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  const { documents, total, vat, sentBack, afterReturns } = purchaseFigures(sums)
  // Empty when the rows reach count. Otherwise it holds a note for the reader and also switches
  // the list's totals off, since they would add up only the bills shown.
  const partly = partlyListed(lang, rows.length, count)
  const balance = balanceSummarySection(ledger, lang)
  return {
    title: text('purchases'),
    subtitle: text('purchases_sub'),
    lang,
    settings,
    period: { from, to },
    filters,
    orientation: 'landscape',
    kpis: [
      { label: text('bills'), value: String(documents) },
      { label: text('net'), value: kpiMoney(roundCents(total - vat)) },
      { label: text('input_vat'), value: kpiMoney(vat) },
      { label: text('total_purchases'), value: kpiMoney(total), tone: 'good' },
      ...(sentBack
        ? [
            { label: text('sent_back'), value: kpiMoney(-sentBack), tone: 'bad' as const },
            { label: text('after_returns'), value: kpiMoney(afterReturns), tone: 'good' as const },
          ]
        : []),
    ],
    sections: [
      {
        title: text('purchase_invoices'),
        index: true,
        columns: billColumns(lang),
        rows,
        totals: partly.length ? false : undefined,
      },
      ...notesSection(notes, text('sent_back'), lang),
      ...(balance ? [balance] : []),
    ],
    notes: partly,
  }
}
