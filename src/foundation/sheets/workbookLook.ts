import { type AnyColumn, isNumericType, type RowMarkers } from '../lists/table/columns'
import type { Line, Look } from './workbook/sheet'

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

const XLSX_NUMBER_FORMATS = {
  money: '#,##0.00;[Red]-#,##0.00',
  num: '#,##0;[Red]-#,##0',
  qty: '#,##0.000;[Red]-#,##0.000',
  pct: '0.0"%"',
}

const plain = (colour: string, size?: number): Look['font'] => ({ colour, size })
const bold = (colour: string, size?: number): Look['font'] => ({ colour, size, bold: true })
const thin: Line = { style: 'thin', colour: XLSX_COLOURS.border }
const borders = { top: thin, left: thin, bottom: thin, right: thin }
const centred = { horizontal: 'center', vertical: 'middle', wrap: true } as const

export const LOOKS = {
  company: { font: bold(navy, 16), ...centred },
  identity: { font: plain(muted, 9), ...centred },
  title: { font: bold(white, 13), fill: blue, ...centred },
  subtitle: { font: plain(navy, 11), ...centred },
  filters: { font: plain(navy, 9.5), fill: ice, ...centred },
  kpiLabel: { font: plain(muted, 9), fill: ice, borders, ...centred },
  kpiValue: { font: bold(navy, 12), borders, ...centred },
  badKpiValue: { font: bold(XLSX_COLOURS.red, 12), borders, ...centred },
  header: { font: bold(white), fill: navy, borders, ...centred },
  group: { font: bold(navy), fill: GROUP_FILL },
  balance: { font: bold(navy), fill: ice, borders },
  total: { font: bold(white), fill: blue, borders },
  notes: { font: { ...plain(muted, 9), italic: true }, wrap: true },
} satisfies Record<string, Look>

/** A text across a sheet: by itself it would begin where its own language does, and not where the sheet's does. */
export const bandLook = (look: Look, rtl: boolean): Look =>
  rtl ? { horizontal: 'right', direction: 'rtl', ...look } : { horizontal: 'left', direction: 'ltr', ...look }

const numberFormat = ({ type }: AnyColumn) => (isNumericType(type) ? XLSX_NUMBER_FORMATS[type] : undefined)

/** Numbers line up at their units in both languages; texts begin where their language begins. */
const horizontal = ({ type, align }: AnyColumn, rtl: boolean) =>
  isNumericType(type) || (rtl && !align) ? 'right' : (align ?? 'left')

/** A cell of a balance, subtotal or totals row. */
export const specialCellLook = (column: AnyColumn, look: Look, rtl: boolean): Look => ({
  ...look,
  format: numberFormat(column),
  horizontal: horizontal({ ...column, align: undefined }, rtl),
  vertical: 'middle',
})

/** The looks of the cells of a record, each row of them made once: the writer knows them by their objects. */
export function recordLooks(columns: AnyColumn[], rtl: boolean) {
  const known = new Map<string, Look[]>()

  const cellLook = (column: AnyColumn, row: RowMarkers, striped: boolean, isDate: boolean): Look => ({
    format: isDate ? 'yyyy-mm-dd' : numberFormat(column),
    font: {
      colour: row._muted ? CANCELLED : undefined,
      bold: Boolean(column.strong || row.strong),
      strike: row._muted,
    },
    horizontal: horizontal(column, rtl),
    vertical: 'top',
    wrap: !isNumericType(column.type),
    direction: column.ltr ? 'ltr' : undefined,
    borders,
    fill: striped ? XLSX_COLOURS.zebra : undefined,
  })

  return (row: RowMarkers, striped: boolean, cells: unknown[]): Look[] => {
    let key = `${row.strong ? 's' : ''}${row._muted ? 'm' : ''}${striped ? 'z' : ''}`
    cells.forEach((cell, position) => {
      if (cell instanceof Date) key += `,${position}`
    })
    let looks = known.get(key)
    if (!looks) {
      looks = columns.map((column, position) => cellLook(column, row, striped, cells[position] instanceof Date))
      known.set(key, looks)
    }
    return looks
  }
}
