import { cell, own, type PrintedLine } from '../../foundation/tax/documentParts'
import { type Labels, vatName } from '../../foundation/tax/documentWords'
import { type ComputedLine, fromHalalas, type PricedLine, sumMoney, toHalalas } from '../../foundation/tax/invoiceMaths'
import { formatInt, formatMoney, num } from '../../foundation/text/numbers'

type Line = ComputedLine<PrintedLine>

const grossOf = (line: Pick<PricedLine, 'qty' | 'unit_price'>): number => num(line.qty) * num(line.unit_price)

/** What lines come to before any discount, and all that was taken off them and their document. */
export function grossAndDiscount(lines: readonly Pick<PricedLine, 'qty' | 'unit_price'>[], afterDiscount: number) {
  const gross = sumMoney(lines, grossOf)
  return { gross, discount: Math.max(0, fromHalalas(toHalalas(gross) - toHalalas(afterDiscount))) }
}

interface LinesTable {
  lines: Line[]
  currency: string
  label: Labels
  /** Show the items' codes and what was taken off their prices. */
  detailed?: boolean
  /** The totals, and what stays with them. */
  end: string[]
}

/** From a hundred thousand on, five columns of amounts need smaller type. */
const LONG_AMOUNT = 100_000

/**
 * The lines of a tax document with their VAT. Its end is a row of their table: only so do browsers take the last lines along
 * to a new page with it. Behind a second page of lines they would tear what follows the table.
 */
export function linesTable({ lines, currency, label, detailed = false, end }: LinesTable): string {
  const money = (amount: number | string | null | undefined) => cell(formatMoney(amount, currency), 'n')
  const discount = (line: Line) => {
    const taken = grossAndDiscount([line], line.subtotalAfterDiscount).discount
    return taken ? money(-taken) : cell('—', 'n')
  }
  const all: (false | [key: Parameters<Labels>[0], cellOf: (line: Line, index: number) => string])[] = [
    ['no', (_, index) => cell(index + 1, 'n')],
    // Services and free lines have none, and paper is narrow.
    detailed && lines.some(line => line.item_code) && ['code', line => cell(line.item_code, 'code')],
    ['col_item', line => cell(line.description, 'item')],
    ['col_qty', line => cell(formatInt(line.qty), 'n')],
    ['col_unit_price', line => money(line.unit_price)],
    detailed && ['disc', discount],
    ['net', line => money(line.subtotalAfterDiscount)],
    ['col_tax_rate', line => cell(vatName(line.vat_category, line.tax_rate, label), 'tax')],
    ['col_tax_amount', line => money(line.taxAmount)],
    ['col_total_incl', line => cell(formatMoney(line.totalWithTax, currency), 'n strong')],
  ]
  const columns = all.filter(column => column !== false)
  const look = lines.some(line => grossOf(line) >= LONG_AMOUNT) ? 'lines long' : 'lines'
  const row = (cells: string[]) => `<tr class="${look}">${cells.join('')}</tr>`
  return [
    `<table><thead>${row(columns.map(([key]) => `<th>${own(label(key))}</th>`))}</thead><tbody>`,
    ...lines.map((line, index) => row(columns.map(([, cellOf]) => cellOf(line, index)))),
    `<tr><td class="end" colspan="${columns.length}">${end.join('')}</td></tr></tbody></table>`,
  ].join('')
}
