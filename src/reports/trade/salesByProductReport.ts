/*
 * Ranks the products of a period by sales value, adding an average price and a share of the total
 * to each. The total is summed before the rows are made, since each share is measured against it,
 * and it is shown again as a headline figure. Returns are not taken off these values, and a note
 * on the report says so.
 */
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { roundQty } from '../../foundation/stock'
import { roundCents } from '../../foundation/text/numbers'
import type { ProductSales } from '../jsonColumns'
import type { BuiltReport, ReportHead } from '../reportHead'
import { tradeReportText } from './texts'

interface ProductRow extends ProductSales {
  avg: number
  share: number
}

/**
 * Invoices have no total because one invoice with two products counts in both rows. Average prices
 * and shares are left without one too.
 */
const COLUMNS: ReportColumn<ProductRow>[] = [
  { key: 'code', label: { ar: 'الكود', en: 'Code' }, ltr: true, card: 'plain' },
  { key: 'name', label: { ar: 'الصنف', en: 'Product' }, strong: true },
  { ...quantityColumn('qty', { ar: 'الكمية', en: 'Qty' }), total: 'sum' },
  { key: 'invoices', label: { ar: 'عدد الفواتير', en: 'Invoices' }, type: 'num' },
  { key: 'value', label: { ar: 'القيمة', en: 'Value' }, type: 'money', total: 'sum', strong: true },
  { key: 'avg', label: { ar: 'متوسط السعر', en: 'Avg price' }, type: 'money' },
  { key: 'share', label: { ar: 'النسبة %', en: 'Share %' }, type: 'pct' },
]

/** The products of a period, ranked by what they were sold for. */
export function salesByProductReport(report: ReportHead & { products: readonly ProductSales[] }): BuiltReport {
  const { lang, settings, from, to, filters, products } = report
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  const all = roundCents(products.reduce((sum, { value }) => sum + value, 0))
  // toSorted leaves the caller's readonly array as it was. The average divides by the quantity
  // before rounding, so 100 over 3 gives 33.33, and a quantity of 0 gives 0 instead of a division
  // by zero.
  const rows = products
    .toSorted((a, b) => b.value - a.value)
    .map(({ code, name, qty, invoices, value }) => ({
      code,
      name,
      qty: roundQty(qty),
      invoices,
      value,
      avg: qty ? roundCents(value / qty) : 0,
      share: all ? roundCents((value / all) * 100) : 0,
    }))
  return {
    title: text('by_product'),
    subtitle: text('by_product_sub'),
    lang,
    settings,
    period: { from, to },
    filters,
    orientation: 'landscape',
    kpis: [
      { label: text('products'), value: rows.length },
      { label: text('total_value'), value: all.toFixed(2) },
    ],
    sections: [{ index: true, empty: text('no_sales'), columns: COLUMNS, rows }],
    notes: [text('returns_apart')],
  }
}
