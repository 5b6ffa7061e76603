/*
 * Writes one report section into an exceljs sheet as a table, from top to bottom: header, opening
 * balance, rows with their group bands and subtotals, totals, closing balance. Each step appends
 * at the end of the sheet, so the order of the calls is the order on the page, and the formulas
 * count on the row numbers that result. The sheet's view and column widths must be set beforehand,
 * since direction and row heights are taken from them.
 */
import type { Alignment, CellValue, Style, Worksheet } from 'exceljs'
import type { Lang } from '../text/language'
import { num } from '../text/numbers'
import { pickLang } from '../text/pickLang'
import { harmlessText } from './cellText'
import { type AnyColumn, cellValue, isMissing, type RowMarkers } from './columns'
import type { ResolvedSection } from './reportSpec'
import { givenValue, recordValue, sumFormulas } from './workbookCells'
import { LOOKS, recordCellLooks, specialCellLook } from './workbookLook'

/**
 * Height of one line. A text of 25 characters in a width of 10 takes 3 lines and so 45; an empty
 * line still counts as one. The width must be above 0, as the length is divided by it.
 */
const ROW_HEIGHT = 15

/** How high a row must be for a wrapped text, where the spreadsheet program doesn't see to it. */
const heightOf = (text: string, width: number): number =>
  ROW_HEIGHT * text.split('\n').reduce((lines, line) => lines + Math.max(1, Math.ceil(line.length / width)), 0)

/** A text across a sheet, from its first column on. */
export function addBand(sheet: Worksheet, columns: number, text: string, look: Partial<Style>, height = 0): void {
  const row = sheet.addRow([harmlessText(text)])
  // By itself a text would begin where its own language does, and not where the sheet's does.
  const start: Partial<Alignment> = sheet.views[0].rightToLeft
    ? { horizontal: 'right', readingOrder: 'rtl' }
    : { horizontal: 'left', readingOrder: 'ltr' }
  // The look's own alignment comes last, so a centred title stays centred, while a group band,
  // whose look has none, begins at the sheet's starting side.
  row.getCell(1).style = { ...look, alignment: { ...start, ...look.alignment } }
  if (columns > 1) sheet.mergeCells(row.number, 1, row.number, columns)
  // Excel doesn't fit a row to the text of a merged cell, so the height is worked out from the
  // widths of all merged columns. Direction marks take no room and aren't counted.
  const width = sheet.columns.slice(0, columns).reduce((sum, column) => sum + (column.width ?? 0), 0)
  row.height = Math.max(height, heightOf(text.replace(/[\u200e\u200f]/g, ''), width))
}

/** Of a column of numbers, all show their decimals or none does: "3." is what Excel makes of optional ones. */
function withDecimals(column: AnyColumn, { rows, totals, opening, closing }: ResolvedSection): AnyColumn {
  // A group row counts as 0, a whole number, so it never decides the format.
  const records = rows.map((row: RowMarkers) => {
    if (row._group) return 0
    return row._subtotal ? row._subtotal[column.key] : cellValue(column, row)
  })
  const others = [totals, opening?.values, closing?.values].map(values => values?.[column.key])
  const isWhole = [...records, ...others].every(value => Number.isInteger(num(value)))
  // A single 12.5 among the records, subtotals, totals or balances gives a whole num column two
  // decimals. The change is made on a copy, so the section keeps its own column.
  return column.type === 'num' && !isWhole ? { ...column, type: 'money' } : column
}

/** Writes the table of a section and gives the number of its header row. */
export function addTable(sheet: Worksheet, section: ResolvedSection, lang: Lang): number {
  const rtl = lang === 'ar'
  const { rows, index, opening, closing, totals, totalWhere } = section
  const columns = section.columns.map(column => withDecimals(column, section))
  const firstColumn = index ? 2 : 1
  // With an index, three columns stand in sheet columns 2 to 4, and a group band spans all four.
  const lastColumn = firstColumn + columns.length - 1
  const labels = columns.map(column => pickLang(column.label, lang))

  const header = sheet.addRow([...(index ? ['#'] : []), ...labels.map(harmlessText)])
  header.height = 26
  header.eachCell(cell => {
    cell.style = LOOKS.header
  })

  // The label is written only where the first column has no value of its own. `written` decides
  // how a figure is put down: as given by default, or as a formula for subtotals and totals.
  const addSpecialRow = (
    label: string,
    values: Record<string, unknown>,
    look: Partial<Style>,
    written: (column: AnyColumn, value: unknown) => CellValue = (_, value) => givenValue(value),
  ) => {
    const row = sheet.addRow([])
    if (index) row.getCell(1).style = look
    columns.forEach((column, position) => {
      const value = values[column.key]
      const cell = row.getCell(firstColumn + position)
      cell.style = specialCellLook(column, look, rtl)
      if (!isMissing(value)) cell.value = written(column, value)
      else if (position === 0) cell.value = harmlessText(label)
    })
  }

  if (opening) addSpecialRow(pickLang(opening.label, lang), opening.values, LOOKS.balance)

  // The sheet row of rows[0]. Each entry below adds exactly one sheet row, groups and subtotals
  // included, so rows[offset] stands at firstRow + offset. With firstRow 6, a subtotal at offset 4
  // that starts from offset 1 sums up sheet rows 7 to 9.
  const firstRow = sheet.rowCount + 1
  // Needs the very column objects that are used below: it finds a column's letter with indexOf,
  // and an equal copy would not be found.
  const sumOf = sumFormulas({ ...section, columns }, firstRow, firstColumn)
  const lookOf = recordCellLooks(rtl)
  const widths = columns.map((_, position) => sheet.getColumn(firstColumn + position).width ?? 0)
  // Where the rows that a subtotal sums up can begin.
  const starts = [0]
  let count = 0
  rows.forEach((row: RowMarkers, offset) => {
    if (row._group) {
      addBand(sheet, lastColumn, row._group, LOOKS.group)
      starts.push(offset + 1)
      return
    }
    if (row._subtotal) {
      const label = row._label ?? ''
      // All earlier starts are handed over, not just the latest, because an outer subtotal can
      // reach back over several groups.
      addSpecialRow(label, row._subtotal, LOOKS.balance, (column, value) => sumOf(column, value, starts, offset))
      starts.push(offset + 1)
      return
    }
    // Records alone are numbered and counted in the label of the total. The stripes go by offset
    // instead, so bands and subtotals shift them.
    count += 1
    const values = columns.map(column => recordValue(column, row))
    const line = sheet.addRow(index ? [count, ...values] : values)
    const striped = offset % 2 === 1
    if (index) line.getCell(1).style = lookOf({ key: '#', label: '#', align: 'center' }, row, striped)
    let height = 0
    columns.forEach((column, position) => {
      const value = values[position]
      line.getCell(firstColumn + position).style = lookOf(column, row, striped, value instanceof Date)
      if (typeof value === 'string') height = Math.max(height, heightOf(value, widths[position]))
    })
    if (height > ROW_HEIGHT) line.height = height
  })
  // Taken before the totals and the closing balance are added, so that filtering and sorting leave
  // those rows in place.
  const lastRow = sheet.rowCount

  if (totals) {
    const label = `${rtl ? 'الإجمالي' : 'Total'} (${count})`
    // With totalWhere the given figure is written as it is. Otherwise the formula spans the rows
    // from the first to the last, and never starts at a later group.
    addSpecialRow(label, totals, LOOKS.total, (column, value) =>
      totalWhere ? givenValue(value) : sumOf(column, value, [0], rows.length),
    )
  }
  if (closing) addSpecialRow(pickLang(closing.label, lang), closing.values, LOOKS.balance)

  sheet.autoFilter = {
    from: { row: header.number, column: firstColumn },
    to: { row: Math.max(lastRow, header.number), column: lastColumn },
  }
  return header.number
}
