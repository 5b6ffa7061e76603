/*
 * Turns report columns and row markers into exceljs styles: fixed looks for titles, figures and
 * balance rows, and computed looks for cells that depend on the column's type, the row and the
 * reading direction. Both kinds draw on the same colours, font helpers and thin border, so a
 * change to one of those reaches many cells. Look objects are shared between cells: a variation
 * has to be spread into a new object, never written into an existing look.
 */
import type { Alignment, Border, Fill, Font, Style } from 'exceljs'
import { type AnyColumn, isNumericType, type RowMarkers } from './columns'

export const XLSX_COLOURS = {
  navy: 'FF0B3B91',
  blue: 'FF0F52BA',
  ice: 'FFE8F0FD',
  zebra: 'FFF6F9FE',
  border: 'FFDBE3F1',
  white: 'FFFFFFFF',
  red: 'FFBE123C',
  muted: 'FF64748B',
}
const { navy, blue, ice, white, muted } = XLSX_COLOURS
const GROUP_FILL = 'FFDCE8FB'
const CANCELLED = 'FF94A3B8'

/**
 * The percent sign is quoted, so 12.5 shows as 12.5%. Unquoted, it would make the spreadsheet
 * program multiply the value by 100.
 */
const XLSX_NUMBER_FORMATS = {
  money: '#,##0.00;[Red]-#,##0.00',
  num: '#,##0;[Red]-#,##0',
  pct: '0.0"%"',
}

type Look = Partial<Style>

const fill = (argb: string): Fill => ({ type: 'pattern', pattern: 'solid', fgColor: { argb } })
const plain = (argb?: string, size = 11): Partial<Font> => ({
  name: 'Calibri',
  family: 2,
  size,
  ...(argb && { color: { argb } }),
})
const bold = (argb: string, size?: number): Partial<Font> => ({ ...plain(argb, size), bold: true })
const thin: Partial<Border> = { style: 'thin', color: { argb: XLSX_COLOURS.border } }
const border = { top: thin, left: thin, bottom: thin, right: thin }
const alignment: Partial<Alignment> = { horizontal: 'center', vertical: 'middle', wrapText: true }

export const LOOKS = {
  company: { font: bold(navy, 16), alignment },
  identity: { font: plain(muted, 9), alignment },
  title: { font: bold(white, 13), fill: fill(blue), alignment },
  filters: { font: plain(navy, 9.5), fill: fill(ice), alignment },
  kpiLabel: { font: plain(muted, 9), fill: fill(ice), alignment, border },
  kpiValue: { font: bold(navy, 12), alignment, border },
  badKpiValue: { font: bold(XLSX_COLOURS.red, 12), alignment, border },
  header: { font: bold(white), fill: fill(navy), alignment, border },
  group: { font: bold(navy), fill: fill(GROUP_FILL) },
  balance: { font: bold(navy), fill: fill(ice), border },
  total: { font: bold(white), fill: fill(blue), border },
  notes: { font: { ...plain(muted, 9), italic: true }, alignment: { wrapText: true } },
} satisfies Record<string, Look>

const numberFormat = ({ type }: AnyColumn): Look => (isNumericType(type) ? { numFmt: XLSX_NUMBER_FORMATS[type] } : {})

/** Numbers line up at their units in both languages; texts begin where their language begins. */
const horizontal = ({ type, align }: AnyColumn, rtl: boolean) =>
  isNumericType(type) || (rtl && !align) ? 'right' : (align ?? 'left')

/** A cell of a balance, subtotal or totals row. */
export const specialCellLook = (column: AnyColumn, look: Look, rtl: boolean): Look => ({
  ...look,
  ...numberFormat(column),
  alignment: { horizontal: horizontal({ ...column, align: undefined }, rtl), vertical: 'middle' },
})

/** The looks of record cells, each made once: the engine writes shared looks far quicker. */
export function recordCellLooks(rtl: boolean) {
  const looks = new Map<string, Look>()
  return (column: AnyColumn, row: RowMarkers, striped: boolean, isDate = false): Look => {
    const strong = Boolean(column.strong || row.strong)
    // Whatever the look below depends on has to be part of this key, or different cells would
    // share one style. The column's type, alignment and direction are covered by column.key alone,
    // so the columns given to one instance need distinct keys; rtl is fixed for each instance.
    const key = [column.key, strong, row._muted, striped, isDate].join('|')
    const known = looks.get(key)
    if (known) return known
    // A date brings its own format in place of the column's number format, which is why isDate is
    // told apart cell by cell.
    const look: Look = {
      ...(isDate ? { numFmt: 'yyyy-mm-dd' } : numberFormat(column)),
      font: { ...plain(row._muted ? CANCELLED : undefined), bold: strong, strike: row._muted },
      alignment: {
        horizontal: horizontal(column, rtl),
        vertical: 'top',
        wrapText: !isNumericType(column.type),
        ...(column.ltr && { readingOrder: 'ltr' }),
      },
      border,
      ...(striped && { fill: fill(XLSX_COLOURS.zebra) }),
    }
    looks.set(key, look)
    return look
  }
}
