import { readFirstSheet } from '../../foundation/sheets/readFirstSheet'
import { decodeText, type SheetValue } from '../../foundation/sheets/sheetRows'

/** The clock that a cell shows. Workbooks count in parts of a day, which miss whole seconds by a little. */
const clockOf = (date: Date): string => new Date(Math.round(date.getTime() / 1000) * 1000).toISOString().slice(0, 19)

function logOfRows(rows: SheetValue[][]): string {
  // Where the time has a cell of its own, that of the day says midnight in every row, also of whoever never came.
  const isTimed = new Set<number>()
  for (const row of rows) {
    for (const [column, cell] of row.entries()) {
      if (cell instanceof Date && !clockOf(cell).endsWith('T00:00:00')) isTimed.add(column)
    }
  }
  const shown = (cell: SheetValue, column: number) => {
    if (!(cell instanceof Date)) return String(cell)
    const [day, time] = clockOf(cell).split('T')
    // Workbooks count a time without its day from the end of 1899.
    if (cell.getUTCFullYear() < 1900) return time
    return isTimed.has(column) ? `${day}T${time}` : day
  }
  return rows.map(row => row.map(shown).join('\t')).join('\n')
}

/** The log in a file, as text, whether a terminal's software wrote a workbook or lines. */
export const logOfFile = async (file: File): Promise<string> =>
  /\.xlsx?$/i.test(file.name) ? logOfRows(await readFirstSheet(file)) : decodeText(await file.arrayBuffer())
