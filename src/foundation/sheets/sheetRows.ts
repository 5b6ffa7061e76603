import { textOf } from '../text/numbers'

export const MAX_SHEET_BYTES = 10 * 1024 * 1024
export const MAX_SHEET_ROWS = 50_000

export type SheetErrorCode = 'xls_unsupported' | 'bad_type' | 'too_large' | 'empty' | 'too_many_rows'

/** Why a spreadsheet was refused. Each screen words the codes for what it reads. */
export class SpreadsheetError extends Error {
  constructor(readonly code: SheetErrorCode) {
    super(code)
  }
}

export type SheetValue = string | number | boolean | Date

/** The separator that the first line uses more. */
function firstLineSeparator(text: string): string {
  const firstLine = text.split(/[\r\n]/, 1)[0]
  return firstLine.split(';').length > firstLine.split(',').length ? ';' : ','
}

/** The separator of a table that stands below other lines: it splits most of them. Texts and amounts hold commas too. */
function tableSeparator(text: string): string {
  const lines = text.split(/[\r\n]+/, 100).map(line => line.replace(/"[^"]*"/g, ''))
  const [most] = [';', '\t', '|', ',']
    .map(separator => ({ separator, count: lines.filter(line => line.split(separator).length > 2).length }))
    .sort((a, b) => b.count - a.count)
  return most.count > 0 ? most.separator : firstLineSeparator(text)
}

/** The rows of CSV text. Its cells stay as they were written; lines without any text are left out. */
export function parseCsv(csv: string, separatorOf = firstLineSeparator): string[][] {
  const text = csv.replace(/^\ufeff/, '')
  const separator = separatorOf(text)
  const rows: string[][] = []
  let lines = 0
  let row: string[] = []
  let field = ''
  let quoted = false

  const endRow = () => {
    row.push(field)
    field = ''
    if (row.some(cell => cell.trim())) rows.push(row)
    row = []
  }

  for (let at = 0; at < text.length; at++) {
    const character = text[at]
    if (character === '"') {
      if (quoted && text[at + 1] === '"') {
        field += '"'
        at++
      } else quoted = !quoted
    } else if (quoted) {
      field += character
    } else if (character === separator) {
      row.push(field)
      field = ''
    } else if (character === '\n' || character === '\r') {
      if (character === '\r' && text[at + 1] === '\n') at++
      endRow()
      lines++
      if (lines > MAX_SHEET_ROWS) throw new SpreadsheetError('too_many_rows')
    } else {
      field += character
    }
  }
  endRow()
  return rows
}

/** Spreadsheet programs on Arabic Windows still save CSV in its own code page. */
export function decodeText(bytes: ArrayBuffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('windows-1256').decode(bytes)
  }
}

const isSheetValue = (cell: unknown): cell is SheetValue =>
  ['string', 'number', 'boolean'].includes(typeof cell) || cell instanceof Date

/** The cells of the first sheet as a reader sees them; errors and pictures count as empty, and empty rows are left out. */
async function workbookRows(file: File): Promise<SheetValue[][]> {
  const { readSheet, SheetNotFoundError } = await import('read-excel-file/universal')
  const rows: unknown[][] = await readSheet(file, 1, { trim: false }).catch(error => {
    throw error instanceof SheetNotFoundError ? new SpreadsheetError('empty') : error
  })
  if (rows.length > MAX_SHEET_ROWS) throw new SpreadsheetError('too_many_rows')
  return rows.map(row => row.map(cell => (isSheetValue(cell) ? cell : ''))).filter(row => row.some(cell => cell !== ''))
}

function cellText(value: SheetValue): string {
  if (!(value instanceof Date)) return textOf(value)
  return Number.isNaN(value.getTime()) ? '' : value.toISOString().slice(0, 10)
}

export interface SheetOptions {
  /** All cells are texts, dates as YYYY-MM-DD. */
  asText?: boolean
  /** The file is somebody's report: its table can begin below other lines, and CSV can use any separator. */
  report?: boolean
}

/** The rows of a .csv file or of the first sheet of a workbook. Large files take seconds. */
export async function sheetRows(file: File, { asText, report }: SheetOptions): Promise<SheetValue[][]> {
  const rows = /\.csv$/i.test(file.name)
    ? parseCsv(decodeText(await file.arrayBuffer()), report ? tableSeparator : undefined)
    : await workbookRows(file)
  return asText ? rows.map(row => row.map(cellText)) : rows
}
