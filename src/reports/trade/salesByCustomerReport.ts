/*
 * Ranks the customers of a period by what their purchases come to once credit and debit notes are
 * settled, and gives each a share of the whole. The amounts after returns are worked out first,
 * because both the ranking and the shares need them, and the shares also need their sum. The
 * finished rows then fill the one section, and that same sum becomes a headline figure.
 */
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { roundCents } from '../../foundation/text/numbers'
import type { CustomerSales } from '../jsonColumns'
import type { BuiltReport, ReportHead } from '../reportHead'
import { tradeReportText } from './texts'

/**
 * after is total less returns plus debits, so it differs from total less returns for a customer
 * with debit notes. share is a percentage, not a fraction.
 */
interface CustomerRow {
  customer: string
  count: number
  net: number
  vat: number
  total: number
  returns: number
  after: number
  share: number
}

const COLUMNS: ReportColumn<CustomerRow>[] = [
  { key: 'customer', label: { ar: 'العميل', en: 'Customer' }, strong: true },
  { key: 'count', label: { ar: 'عدد الفواتير', en: 'Invoices' }, type: 'num', total: 'sum' },
  { key: 'net', label: { ar: 'قبل الضريبة', en: 'Net of VAT' }, type: 'money', total: 'sum', card: 'none' },
  { key: 'vat', label: { ar: 'الضريبة', en: 'VAT' }, type: 'money', total: 'sum', card: 'none' },
  { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'money', total: 'sum' },
  { key: 'returns', label: { ar: 'المرتجعات', en: 'Returns' }, type: 'money', total: 'sum' },
  {
    key: 'after',
    label: { ar: 'الصافي بعد المرتجعات', en: 'Net after returns' },
    type: 'money',
    total: 'sum',
    strong: true,
  },
  { key: 'share', label: { ar: 'النسبة %', en: 'Share %' }, type: 'pct' },
]

/** The customers of a period, ranked by what they kept. */
export function salesByCustomerReport(report: ReportHead & { customers: readonly CustomerSales[] }): BuiltReport {
  const { lang, settings, from, to, filters, customers } = report
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  // Debit notes have no column of their own.
  const kept = customers.map(one => ({ ...one, after: roundCents(one.total - one.returns + one.debits) }))
  // Rounding also turns a tiny binary remainder into a plain 0, which the check on share below
  // relies on to avoid dividing by it.
  const all = roundCents(kept.reduce((sum, { after }) => sum + after, 0))
  // Sorting in place is fine here, as map has just made this array. Shares can pass 100 or fall
  // below 0: amounts of 90, 10 and -20 sum to 80 and give 112.5, 12.5 and -25.
  const rows = kept
    .sort((a, b) => b.after - a.after)
    .map(({ customer, count, vat, total, returns, after }) => ({
      customer,
      count,
      net: roundCents(total - vat),
      vat,
      total,
      returns,
      after,
      share: all ? roundCents((after / all) * 100) : 0,
    }))
  return {
    title: text('by_customer'),
    subtitle: text('by_customer_sub'),
    lang,
    settings,
    period: { from, to },
    filters,
    orientation: 'landscape',
    kpis: [
      { label: text('customers'), value: rows.length },
      { label: text('all_after_returns'), value: all.toFixed(2) },
    ],
    sections: [{ index: true, empty: text('no_sales'), columns: COLUMNS, rows }],
  }
}
