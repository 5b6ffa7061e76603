import { isIsoDate } from '../../foundation/text/dates'
import { num, textOf } from '../../foundation/text/numbers'
import type { TableStatus } from './readTables'

export const BACKUP_COLOURS = {
  navy: 'FF0F52BA',
  navyDark: 'FF0B3F94',
  azure: 'FF3B82F6',
  ice: 'FFF0F5FF',
  zebra: 'FFF6F9FF',
  border: 'FFD2DCEE',
  head: 'FFDCEBFF',
  headLine: 'FF7FB0F0',
  total: 'FFEAF2FF',
  text: 'FF0F172A',
  muted: 'FF64748B',
  amber: 'FFFEF3C7',
  amberText: 'FF92400E',
  white: 'FFFFFFFF',
}

const MONEY = '#,##0.00;[Red]-#,##0.00'

/** The number format of each type of column, and what the list of all columns calls it. */
export const COLUMN_TYPES = {
  text: { format: '', named: 'text' },
  money: { format: MONEY, named: 'decimal(2)' },
  qty: { format: '#,##0.##', named: 'decimal' },
  int: { format: '0', named: 'integer' },
  date: { format: 'yyyy-mm-dd', named: 'date' },
  pct: { format: '0.##', named: 'decimal' },
}
export type ColumnType = keyof typeof COLUMN_TYPES

export type BackupValue = string | number | boolean | Date | null

export interface BackupColumn {
  key: string
  ar: string
  /** Empty where the header is the name of a stored column. */
  en: string
  type: ColumnType
  /** In characters. */
  width: number
}

export interface BackupSheetSpec {
  name: string
  tab: string
  columns: BackupColumn[]
  /** How many records there are. */
  count: number
  /** The cells of a record. */
  record: (position: number) => BackupValue[]
  /** Whether a record counts in the totals: cancelled documents don't. */
  counts: (position: number) => boolean
  /** Whether all of the table is there. */
  status: TableStatus
}

/** A field of the record, or what is worked out from it. */
type Value<Row> = (keyof Row & string) | ((row: Row) => unknown)

/** A column as its sheet lists it. The value is left out where the key is the field. */
export type ColumnOf<Row> =
  | [key: keyof Row & string, ar: string, en: string, type: ColumnType, width: number]
  | [key: string, ar: string, en: string, type: ColumnType, width: number, value: Value<Row>]

function cellOf(type: ColumnType, value: unknown): BackupValue {
  if (type === 'text') return typeof value === 'number' || typeof value === 'boolean' ? value : textOf(value)
  // Sums of fractions end in wrong digits.
  if (type !== 'date') return Math.round(num(value) * 1e6) / 1e6
  const day = textOf(value).slice(0, 10)
  return isIsoDate(day) ? new Date(`${day}T00:00:00Z`) : null
}

interface SheetOf<Row> {
  name: string
  tab: string
  columns: ColumnOf<Row>[]
  rows: Row[]
  counts?: (row: Row) => boolean
}

export function sheetOf<Row>({ name, tab, columns, rows, counts = () => true }: SheetOf<Row>): BackupSheetSpec {
  const values = columns.map(([key, , , type, , value = key as keyof Row & string]) => (row: Row) => {
    return cellOf(type, typeof value === 'function' ? value(row) : row[value])
  })
  return {
    name,
    tab,
    columns: columns.map(([key, ar, en, type, width]) => ({ key, ar, en, type, width })),
    count: rows.length,
    record: position => values.map(value => value(rows[position])),
    counts: position => counts(rows[position]),
    status: 'ok',
  }
}

/** Whose backup it is, and of when. */
export interface BackupMeta {
  company: string
  vatNo: string
  crNo: string
  address: string
  phone: string
  /** A data URL. */
  logo: string
  /** Of who took it. */
  email: string
  exportedAt: string
  appVersion: string
}

const NO_TOTAL = /balance|price|cost|sale|qty_total|min_stock|unit/i

/** Quantities and amounts are summed, unless a sum of them says nothing. */
export const isTotalled = ({ key, type }: BackupColumn): boolean =>
  (type === 'money' || type === 'qty') && !NO_TOTAL.test(key)

export const headerOf = ({ ar, en }: BackupColumn): string => (en ? `${ar} / ${en}` : ar)

/** A document that was taken back, as `app.bill_counts` tells it. */
export const isCancelled = ({ status }: { status?: string | null }): boolean =>
  /^\s*(cancell?ed|void)\s*$/i.test(textOf(status))
