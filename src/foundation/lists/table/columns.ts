import type { ReactNode } from 'react'
import { type Bilingual, type Lang, storedLang } from '../../text/language'
import { withoutMarks } from '../../text/ltr'
import { OWNER_NAME, shownPerson } from '../../text/names'
import { formatInt, formatMoney, num, numberFormat, textOf } from '../../text/numbers'
import { shownName } from '../../text/storedNames'

type NumericType = 'money' | 'num' | 'qty' | 'pct'

/** How a column is summed up; any other text or number is shown as it stands. */
type ColumnTotal = 'sum' | 'avg' | 'count' | 'first' | 'last' | (string & {}) | number

/**
 * A column as tables, paper and files read it.
 * The accessors are methods, so that columns of different records fit into one report.
 */
export interface AnyColumn<Row extends object = object> {
  /** The field to read when there is no accessor; it names the column either way. */
  key: string
  label: string | Bilingual
  type?: NumericType | 'text' | 'date'
  total?: ColumnTotal
  value?(row: Row): unknown
  /** Read only without `value`. */
  text?(row: Row): unknown
  /** The currency of an amount that isn't in riyals. */
  currency?(row: Row): string | null | undefined
  /** How the screen shows the value. Paper and files take the value itself. */
  render?(row: Row, lang: Lang): ReactNode
  /** What it draws one below the other: that takes no more room than the longest. */
  lines?(row: Row): string[]
  align?: 'center'
  strong?: boolean
  /** Smallest width in a workbook, in characters. */
  width?: number
  noExport?: boolean
  noSort?: boolean
  sort?: boolean
  ltr?: boolean
  /** Whether a record's name leads somewhere itself, so that it isn't the button for what its row opens. */
  isLink?(row: Row): boolean
  /**
   * Its part on a phone, where each record is a card: what heads it (else the first strong text and the last strong
   * figure), a detail that needs no label, or one that the opened record tells early enough. On a laptop that one is among
   * the first that leave.
   */
  card?: 'name' | 'figure' | 'plain' | 'none'
}

/** The fields of a record; any text where the kind of record isn't known. */
export type FieldOf<Row extends object> = [keyof Row] extends [never] ? string : keyof Row & string

interface FieldColumn<Row extends object> extends AnyColumn<Row> {
  key: FieldOf<Row>
  /** Where the kind of record isn't known, the column was checked before. */
  render?: [keyof Row] extends [never] ? AnyColumn<Row>['render'] : undefined
}

/** The compiler names this type where a key is misspelt, or a drawn cell has nothing that paper and files could say. */
type NoFieldBut<Accessor extends 'value' | 'text', Row extends object> = AnyColumn<Row> &
  Required<Pick<AnyColumn<Row>, Accessor>>

/** What only the screen has use for, such as a button. */
interface ScreenColumn<Row extends object> extends AnyColumn<Row> {
  noExport: true
}

/**
 * One column of a record list, on the screen, on paper and in files.
 * Its key is a field of the record; a column with an accessor may have any other name, and one that is drawn needs one.
 */
export type ReportColumn<Row extends object> =
  FieldColumn<Row> | NoFieldBut<'value', Row> | NoFieldBut<'text', Row> | ScreenColumn<Row>

/** Fields by which a row of a report differs from a plain record. */
export interface RowMarkers {
  /** A heading over the rows that follow. */
  _group?: string
  /** Sums of the rows before it, by column key, and what they are called. */
  _subtotal?: Record<string, unknown>
  _label?: string
  /** Cancelled: shown struck through. */
  _muted?: boolean
  strong?: boolean
}

export type ReportRow<Row extends object = object> = Row | RowMarkers

/** Headings and subtotals stand between the records of a report and aren't counted. */
export function isDataRow<Row extends object>(row: ReportRow<Row>): row is Row {
  const { _group, _subtotal }: RowMarkers = row
  return !_group && !_subtotal
}

export const isNumericType = (type: string | undefined): type is NumericType =>
  type === 'money' || type === 'num' || type === 'qty' || type === 'pct'

export const isMissing = (value: unknown): boolean => value === null || value === undefined || value === ''

export function cellValue<Row extends object>(column: AnyColumn<Row>, row: Row): unknown {
  if (column.value) return column.value(row)
  const text = column.text ? column.text(row) : Reflect.get(row, column.key)
  if (typeof text !== 'string') return text
  return text === OWNER_NAME ? shownPerson(text, storedLang()) : shownName(text)
}

const [whole, tenths, hundredths] = [0, 1, 2].map(digits => numberFormat(digits, digits))

/** A value as its column shows it: one formatter for cells, totals and balances. */
export function formatValue(type: string | undefined, value: unknown): string {
  if (isMissing(value)) return ''
  const number = isNumericType(type) ? Number(value) : Number.NaN
  if (!Number.isFinite(number)) return textOf(value)
  if (type === 'qty') return formatInt(number)
  const shown = Math.abs(number) < 0.005 ? 0 : number
  if (type === 'pct') return `${tenths(shown)}%`
  return (type === 'num' && Number.isInteger(shown) ? whole : hundredths)(shown)
}

/** What paper and files hold of a cell: a foreign amount with its currency, so that nobody adds it to riyals. */
export function writtenValue<Row extends object>(column: AnyColumn<Row>, row: Row): unknown {
  const value = cellValue(column, row)
  const currency = column.currency?.(row)
  return isMissing(value) || !currency || currency === 'SAR' ? value : withoutMarks(formatMoney(value, currency))
}

export const formatCell = <Row extends object>(column: AnyColumn<Row>, row: Row): string =>
  formatValue(column.type, writtenValue(column, row))

/** Totals and balances come as numbers to format, or as texts that stay as they are. */
export const formatTotal = (column: AnyColumn, value: unknown): string =>
  typeof value === 'string' ? value : formatValue(column.type, value)

/** What a reader should see as a loss; less than half a halala isn't one. */
export function isNegative<Row extends object>(column: AnyColumn<Row>, row: Row): boolean {
  if (!isNumericType(column.type)) return false
  return num(column.value ? column.value(row) : Reflect.get(row, column.key)) < -0.004
}

export const hasTotal = (column: Pick<AnyColumn, 'total'>): boolean => !isMissing(column.total)

function columnTotal<Row extends object>(column: AnyColumn<Row>, rows: Row[]): unknown {
  switch (column.total) {
    case 'sum': {
      if (!isNumericType(column.type)) return 0
      const parts = column.type === 'qty' ? 1000 : 100
      return rows.reduce((sum, row) => sum + Math.round(num(cellValue(column, row)) * parts), 0) / parts
    }
    case 'avg': {
      const values = rows.map(row => cellValue(column, row)).filter(value => !isMissing(value))
      return values.length ? values.reduce<number>((sum, value) => sum + num(value), 0) / values.length : 0
    }
    case 'count':
      return rows.length
    case 'first':
    case 'last': {
      const row = rows.at(column.total === 'first' ? 0 : -1)
      return (row && cellValue(column, row)) ?? ''
    }
    default:
      return column.total
  }
}

/** The totals of all columns that have one, by column key. */
export function columnTotals<Row extends object>(
  columns: AnyColumn<Row>[],
  rows: ReportRow<Row>[],
  totalWhere?: (row: Row, at: number, rows: Row[]) => boolean,
): Record<string, unknown> {
  const records = rows.filter(isDataRow<Row>)
  const counted = totalWhere ? records.filter(totalWhere) : records
  return Object.fromEntries(columns.filter(hasTotal).map(column => [column.key, columnTotal(column, counted)]))
}
