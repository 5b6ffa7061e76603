import { formatInt, formatMoney, num } from '../text/numbers'
import { DOC_LABELS } from './docLabels'
import { cell, type DocumentView, docLang, type PrintedLine, table } from './documentParts'
import type { ComputedLine, PricedLine } from './invoiceMaths'

type Line = ComputedLine<PrintedLine>

export const grossOf = (line: Pick<PricedLine, 'qty' | 'unit_price'>): number => num(line.qty) * num(line.unit_price)

interface LinesTable extends Pick<DocumentView, 't' | 'lang'> {
  lines: Line[]
  currency: string
  /** Show the items' codes and what was taken off their prices. */
  detailed?: boolean
}

/** From a hundred thousand on, five columns of amounts need smaller type. */
const LONG_AMOUNT = 100_000

/** The lines of a tax document with their VAT. */
export function linesTable({ lines, currency, t, lang, detailed = false }: LinesTable): string {
  const labels = DOC_LABELS[docLang(lang)]
  const money = (amount: number | string | null | undefined) => cell(formatMoney(amount, currency), 'n')
  const discount = (line: Line) => {
    const taken = grossOf(line) - line.subtotalAfterDiscount
    return taken > 0.004 ? money(-taken) : cell('—', 'n')
  }
  const all: (false | [label: string, cellOf: (line: Line, index: number) => string])[] = [
    [labels.no, (_, index) => cell(index + 1, 'n')],
    detailed && [labels.code, line => cell(line.item_code, 'code')],
    [t('col_item'), line => cell(line.description, 'item')],
    [t('col_qty'), line => cell(formatInt(line.qty), 'n')],
    [t('col_unit_price'), line => money(line.unit_price)],
    detailed && [labels.disc, discount],
    [labels.net, line => money(line.subtotalAfterDiscount)],
    [t('col_tax_rate'), line => cell(`${formatInt(line.tax_rate)}%`, 'n')],
    [t('col_tax_amount'), line => money(line.taxAmount)],
    [t('col_total_incl'), line => cell(formatMoney(line.totalWithTax, currency), 'n strong')],
  ]
  const columns = all.filter(column => column !== false)
  return table(
    lines.some(line => grossOf(line) >= LONG_AMOUNT) ? 'lines long' : 'lines',
    columns.map(([label]) => label),
    lines.map((line, index) => columns.map(([, cellOf]) => cellOf(line, index)).join('')),
  )
}
