/*
 * Builds the stock report from the quantities of now, valued at cost and at sale price. stockItems
 * turns the columns into items, and stockReport derives the amounts of each row as well as the
 * headline worth from them. Both go through valuedQty, so an item that isn't valued is listed with
 * its quantity but adds nothing to either amount.
 */
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { roundCents } from '../../foundation/text/numbers'
import type { Columns, StockFigures } from '../jsonColumns'
import { type BuiltReport, kpiMoney, type ReportHead } from '../reportHead'
import { tradeReportText } from './texts'

/** An item as it stands now, with what bills brought in over a period. */
interface StockRow extends StockFigures {
  valuation: number
  saleValue: number
}

const COLUMNS: ReportColumn<StockRow>[] = [
  { key: 'code', label: { ar: 'الكود', en: 'Code' }, strong: true, ltr: true, card: 'plain' },
  { key: 'name', label: { ar: 'الصنف', en: 'Item' }, card: 'name' },
  { key: 'warehouse', label: { ar: 'المخزن', en: 'Warehouse' }, card: 'plain' },
  {
    ...quantityColumn('qtyIn', { ar: 'الوارد في الفترة', en: 'Received' }),
    total: 'sum',
    // The key qtyIn matches no field, so the cell reads received.
    value: row => row.received,
  },
  { ...quantityColumn('qty', { ar: 'المتبقي', en: 'On hand' }), total: 'sum' },
  { ...quantityColumn('min', { ar: 'الحد الأدنى', en: 'Min' }), card: 'none' },
  { key: 'cost', label: { ar: 'سعر التكلفة', en: 'Cost' }, type: 'money', card: 'none' },
  { key: 'price', label: { ar: 'سعر البيع', en: 'Price' }, type: 'money', card: 'none' },
  { key: 'valuation', label: { ar: 'قيمة التكلفة', en: 'Cost value' }, type: 'money', total: 'sum', strong: true },
  { key: 'saleValue', label: { ar: 'قيمة البيع', en: 'Sale value' }, type: 'money', total: 'sum' },
]

/**
 * The valued column may be absent altogether. Each item then gets undefined, which valuedQty takes
 * as valued.
 */
export const stockItems = (stock: Columns<StockFigures>): StockFigures[] =>
  stock?.code.map((code, at) => ({
    code,
    name: stock.name[at],
    warehouse: stock.warehouse[at],
    received: stock.received[at],
    qty: stock.qty[at],
    min: stock.min[at],
    cost: stock.cost[at],
    price: stock.price[at],
    valued: stock.valued?.[at],
  })) ?? []

/**
 * The default applies to undefined only; an explicit false makes the quantity count as 0.
 */
const valuedQty = ({ qty, valued = true }: StockFigures): number => (valued ? qty : 0)

/** What lies in the warehouses and what it is worth. It has no period: the stock is that of now. */
export function stockReport(
  report: Pick<ReportHead, 'lang' | 'settings' | 'filters'> & { items: readonly StockFigures[] },
): BuiltReport {
  const { lang, settings, filters, items } = report
  const text = (key: Parameters<typeof tradeReportText>[1]) => tradeReportText(lang, key)
  // The amounts use the unrounded price, although the row shows a rounded one. With 5,000 pieces
  // at 1.0008 the value is 5,004, where the displayed cost of 1.00 would suggest 5,000.
  const rows = items.map(item => ({
    ...item,
    cost: roundCents(item.cost),
    price: roundCents(item.price),
    valuation: roundCents(valuedQty(item) * item.cost),
    saleValue: roundCents(valuedQty(item) * item.price),
  }))
  // Of the exact values, as in the balance sheet: an average cost has more than two decimals.
  const worth = (price: 'cost' | 'price') =>
    roundCents(items.reduce((sum, item) => sum + valuedQty(item) * item[price], 0))
  // An item exactly at its minimum counts as low, and so does one with both at 0. Items that
  // aren't valued are counted as well.
  const low = rows.filter(({ qty, min }) => qty <= min).length
  return {
    title: text('stock'),
    subtitle: text('stock_sub'),
    lang,
    settings,
    filters,
    orientation: 'landscape',
    kpis: [
      { label: text('items'), value: rows.length },
      { label: text('cost_value'), value: kpiMoney(worth('cost')), tone: 'good' },
      { label: text('sale_value'), value: kpiMoney(worth('price')) },
      { label: text('below_minimum'), value: low, tone: low ? 'bad' : undefined },
    ],
    sections: [{ title: text('stock_items'), index: true, columns: COLUMNS, rows }],
  }
}
