import { readFirstSheet } from '../../foundation/sheets/readFirstSheet'
import { decodeText, type SheetValue } from '../../foundation/sheets/sheetRows'

/** The clock that a cell shows. Workbooks count in parts of a day, which miss whole seconds by a little. */
const clockOf = (date: Date): string => new Date(Math.round(date.getTime() / 1000) * 1000).toISOString().slice(0, 19)

const lineOf = (row: SheetValue[]): string =>
  row.map(cell => (cell instanceof Date ? clockOf(cell) : String(cell))).join('\t')

/** The log in a file, as text, whether a terminal's software wrote a workbook or lines. */
export const logOfFile = async (file: File): Promise<string> =>
  /\.xlsx?$/i.test(file.name)
    ? (await readFirstSheet(file)).map(lineOf).join('\n')
    : decodeText(await file.arrayBuffer())
