import { columnLetter, quotedSheet } from '../../foundation/sheets/workbook/names'
import { band, heightOf, ROW_HEIGHT } from '../../foundation/sheets/workbook/rowHeight'
import type { Look, Sheet, SheetCell, SheetRow } from '../../foundation/sheets/workbook/sheet'
import { LOOKS, striped } from './looks'
import { MAX_RECORDS } from './readTables'
import {
  type BackupColumn,
  type BackupMeta,
  type BackupSheetSpec,
  type BackupValue,
  COLUMN_TYPES,
  headerOf,
  isTotalled,
} from './sheetSpec'

const HEADER_ROW = 4
/** Spreadsheet programs refuse longer cells. */
export const MAX_TEXT = 30_000
/** In points; enough for the first five lines of a long text. */
const TALLEST_ROW = 75

/** A sheet with what its totals come to. */
export interface MeasuredSheet extends BackupSheetSpec {
  /** The sum of each column that has one. */
  sums: (number | null)[]
  cancelled: number
}

/** Goes through all records once, before anything is written of them. */
export function measure(spec: BackupSheetSpec): MeasuredSheet {
  const count = Math.min(spec.count, MAX_RECORDS)
  const totalled = spec.columns.map(isTotalled)
  const sums: (number | null)[] = totalled.map(has => (has && count > 0 ? 0 : null))
  let cancelled = 0
  let cut = count < spec.count
  for (let position = 0; position < count; position++) {
    const counts = spec.counts(position)
    if (!counts) cancelled++
    for (const [column, value] of spec.record(position).entries()) {
      const sum = sums[column]
      if (typeof value === 'string') cut ||= value.length > MAX_TEXT
      else if (sum !== null && counts) sums[column] = sum + Number(value)
    }
  }
  // The last digits of a long sum of fractions are wrong.
  const exact = sums.map((sum, column) => {
    return sum === null ? null : Number(sum.toFixed(spec.columns[column].type === 'money' ? 2 : 3))
  })
  return { ...spec, count, sums: exact, cancelled, status: cut && spec.status === 'ok' ? 'cut' : spec.status }
}

/** The formula of a column's total, which follows the filters of its sheet. */
export function totalFormula({ name, count }: BackupSheetSpec, column: number, elsewhere = false): string {
  const letter = columnLetter(column + 1)
  const cells = `${letter}${HEADER_ROW + 1}:${letter}${HEADER_ROW + count}`
  return `SUBTOTAL(9,${elsewhere ? `${quotedSheet(name)}!` : ''}${cells})`
}

const isWrapped = ({ type, width }: BackupColumn) => type === 'text' && width >= 30

/** Only where a wrapped text needs more than one line. */
function heightOfRecord(columns: BackupColumn[], record: BackupValue[]): number | undefined {
  let height = ROW_HEIGHT
  for (const [place, value] of record.entries()) {
    if (typeof value !== 'string' || value.length <= columns[place].width || !isWrapped(columns[place])) continue
    height = Math.max(height, heightOf(value, columns[place].width))
  }
  return height > ROW_HEIGHT ? Math.min(height, TALLEST_ROW) : undefined
}

function columnLook(column: BackupColumn, look: Look): Look {
  const { type } = column
  return {
    ...look,
    ...(COLUMN_TYPES[type].format && { format: COLUMN_TYPES[type].format }),
    ...((type === 'int' || type === 'date') && { horizontal: 'center' }),
    ...(isWrapped(column) && { wrap: true }),
  }
}

const shorten = (value: BackupValue): SheetCell =>
  typeof value === 'string' ? value.slice(0, MAX_TEXT) || null : value

/**
 * A cell of a cancelled document. SUBTOTAL skips whatever holds a SUBTOTAL itself: so the amount is a number, also for other
 * systems, and counts in no total, however the sheet is filtered or sorted.
 */
const uncounted = (column: BackupColumn, value: BackupValue, row: number): SheetCell =>
  typeof value === 'number' && isTotalled(column)
    ? { formula: `${value}+0*SUBTOTAL(9,A${row})`, result: value }
    : shorten(value)

function* rowsOf(sheet: MeasuredSheet, meta: BackupMeta): Generator<SheetRow> {
  const { name, columns, count, sums, cancelled } = sheet
  const widths = columns.map(({ width }) => width)
  const about = [
    `عدد السجلات / Records: ${count}`,
    `تاريخ التصدير / Exported: ${meta.exportedAt}`,
    meta.vatNo && `الرقم الضريبي / VAT: ${meta.vatNo}`,
    cancelled > 0 && 'المستندات الملغاة خارج الإجماليات / Totals leave out cancelled documents',
  ]
  const titles = [meta.company, name.replace(/^\w+ /, '')]
  yield band(titles.filter(Boolean).join('  —  '), LOOKS.title, widths, 30)
  yield band(about.filter(Boolean).join('   |   '), LOOKS.about, widths)
  yield { cells: [] }
  yield { cells: columns.map(headerOf), looks: LOOKS.columnHead, height: 46 }

  const looksOf = (look: Look) => [look, striped(look)].map(one => columns.map(column => columnLook(column, one)))
  const counted = looksOf(LOOKS.record)
  const struck = looksOf(LOOKS.cancelled)
  for (let position = 0; position < count; position++) {
    const record = sheet.record(position)
    const height = heightOfRecord(columns, record)
    if (sheet.counts(position)) yield { cells: record.map(shorten), looks: counted[position % 2], height }
    else {
      const row = HEADER_ROW + 1 + position
      const cells = record.map((value, column) => uncounted(columns[column], value, row))
      yield { cells, looks: struck[position % 2], height }
    }
  }

  if (sums.every(sum => sum === null)) return
  yield {
    cells: sums.map((sum, column) => {
      if (column === 0) return `الإجمالي / Total (${count - cancelled})`
      return sum === null ? null : { formula: totalFormula(sheet, column), result: sum }
    }),
    looks: columns.map(column => ({ ...LOOKS.total, format: COLUMN_TYPES[column.type].format })),
    height: 24,
  }
}

/** A sheet of records: a title band, headers in both languages, the records and their totals. */
export const dataSheet = (sheet: MeasuredSheet, meta: BackupMeta): Sheet => ({
  name: sheet.name,
  tab: sheet.tab,
  widths: sheet.columns.map(({ width }) => width),
  rows: rowsOf(sheet, meta),
  rightToLeft: true,
  gridLines: false,
  frozenRows: HEADER_ROW,
  ...(sheet.count > 0 && {
    filter: `A${HEADER_ROW}:${columnLetter(sheet.columns.length)}${HEADER_ROW + sheet.count}`,
  }),
  // LibreOffice writes the parts of a name over each other where the header asks for it by "&A".
  page: { landscape: true, titleRow: HEADER_ROW, header: `&C&B${sheet.name}`, footer: '&LNAVO ERP — Backup&R&P / &N' },
})
