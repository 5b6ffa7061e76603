import { type AnyColumn, cellValue, isMissing, type RowMarkers } from '../lists/table/columns'
import type { ResolvedSection } from '../paper/reportSpec'
import type { Lang } from '../text/language'
import { num } from '../text/numbers'
import { pickLang } from '../text/pickLang'
import { columnLetter } from './workbook/names'
import { band, heightOf, ROW_HEIGHT } from './workbook/rowHeight'
import type { Look, SheetCell, SheetRow } from './workbook/sheet'
import { givenValue, recordValue, sumFormulas } from './workbookCells'
import { bandLook, LOOKS, recordLooks, specialCellLook } from './workbookLook'

/** Of a column of numbers, all show their decimals or none does: "3." is what Excel makes of optional ones. */
function withDecimals(column: AnyColumn, { rows, totals, opening, closing }: ResolvedSection): AnyColumn {
  const { type } = column
  if (type !== 'num' && type !== 'qty') return column
  const records = rows.map((row: RowMarkers) => {
    if (row._group) return 0
    return row._subtotal ? row._subtotal[column.key] : cellValue(column, row)
  })
  const others = [totals, opening?.values, closing?.values].map(values => values?.[column.key])
  const isWhole = [...records, ...others].every(value => Number.isInteger(num(value)))
  return { ...column, type: isWhole ? 'num' : type === 'qty' ? type : 'money' }
}

const INDEX: AnyColumn = { key: '#', label: '#', align: 'center' }

/** What can be filtered of a table whose header stands in the given row: the records, but no totals. */
export function filterRange({ columns, rows, index, opening }: ResolvedSection, headerRow: number): string {
  const first = index ? 2 : 1
  const lastRow = headerRow + (opening ? 1 : 0) + rows.length
  return `${columnLetter(first)}${headerRow}:${columnLetter(first + columns.length - 1)}${lastRow}`
}

/** The table of a section, from its header on. */
export function* tableRows(
  section: ResolvedSection,
  lang: Lang,
  widths: number[],
  headerRow: number,
): Generator<SheetRow> {
  const rtl = lang === 'ar'
  const { rows, index, opening, closing, totals, totalWhere } = section
  const columns = section.columns.map(column => withDecimals(column, section))
  if (index) columns.unshift(INDEX)
  const tableWidths = widths.slice(0, columns.length)
  yield { cells: columns.map(column => pickLang(column.label, lang)), looks: LOOKS.header, height: 26 }

  const looksOf = new Map<Look, Look[]>()
  function specialRow(
    label: string,
    values: Record<string, unknown>,
    look: Look,
    written = (_: number, value: unknown) => givenValue(value),
  ): SheetRow {
    const looks = looksOf.get(look) ?? columns.map(column => specialCellLook(column, look, rtl))
    looksOf.set(look, looks)
    const cells = columns.map(({ key }, position): SheetCell => {
      if (!isMissing(values[key])) return written(position, values[key])
      return position === (index ? 1 : 0) ? label : null
    })
    return { cells, looks }
  }

  if (opening) yield specialRow(pickLang(opening.label, lang), opening.values, LOOKS.balance)

  const sums = sumFormulas(columns, headerRow + (opening ? 2 : 1))
  const recordLook = recordLooks(columns, rtl)
  const groupLook = bandLook(LOOKS.group, rtl)
  // Where the rows that a subtotal sums up can begin.
  const starts = [0]
  let count = 0
  for (const [offset, row] of rows.entries()) {
    const { _group, _subtotal, _label = '' }: RowMarkers = row
    if (_group || _subtotal) {
      yield _group
        ? band(_group, groupLook, tableWidths)
        : specialRow(_label, _subtotal ?? {}, LOOKS.balance, (at, value) => sums.sumOf(at, value, starts))
      starts.push(offset + 1)
      sums.add()
      continue
    }
    count += 1
    const cells = columns.map(column => (column === INDEX ? count : recordValue(column, row)))
    let height = ROW_HEIGHT
    for (const [position, cell] of cells.entries()) {
      if (typeof cell === 'string') height = Math.max(height, heightOf(cell, widths[position]))
    }
    yield { cells, looks: recordLook(row, offset % 2 === 1, cells), height: height > ROW_HEIGHT ? height : undefined }
    sums.add(cells)
  }

  if (totals) {
    const label = `${rtl ? 'الإجمالي' : 'Total'} (${count})`
    yield specialRow(label, totals, LOOKS.total, (position, value) =>
      totalWhere ? givenValue(value) : sums.sumOf(position, value, [0]),
    )
  }
  if (closing) yield specialRow(pickLang(closing.label, lang), closing.values, LOOKS.balance)
}
