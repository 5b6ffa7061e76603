import { riyadhTimestamp } from '../../foundation/text/dates'
import { textOf } from '../../foundation/text/numbers'
import { isProtected } from './protectedColumns'
import type { StoredRow, StoredTable } from './readTables'
import { BACKUP_COLOURS, type BackupSheetSpec, type BackupValue } from './sheetSpec'
import { EXTRA_TABLES } from './tables'

const BINARY = '[binary omitted]'
const isBinary = (value: unknown): boolean =>
  typeof value === 'string' && value.startsWith('data:') && value.length > 2000

/** The moment on Riyadh's clock, in a form that other systems read as well. */
const momentText = (moment: string) => `${riyadhTimestamp(moment).slice(0, 19)}+03:00`
const MOMENT = /^\d{4}-\d{2}-\d{2}T[\d:.]+(Z|[+-]\d{2}:\d{2})$/

/** What a sheet shows of a stored value as it is. */
export function storedCell(value: unknown): BackupValue {
  if (value === null || value === undefined) return null
  if (typeof value === 'number' || typeof value === 'boolean') return value
  if (typeof value === 'object') {
    return JSON.stringify(value, (name, inner) => {
      if (isProtected(name)) return undefined
      return isBinary(inner) ? BINARY : inner
    })
  }
  const text = String(value)
  if (isBinary(text)) return BINARY
  return MOMENT.test(text) ? momentText(text) : text
}

/** Wide enough for the name and for what the first rows hold. */
function widthOf(column: string, rows: StoredRow[]): number {
  const lengths = rows.slice(0, 100).map(row => textOf(storedCell(row[column])).length + 2)
  return Math.min(40, Math.max(12, column.length + 4, ...lengths))
}

/** A sheet for each further table that has rows, or should have some. */
export const extraSpecs = (tables: Map<string, StoredTable>): BackupSheetSpec[] =>
  EXTRA_TABLES.flatMap(([table, ar, en], place) => {
    const stored = tables.get(table)
    if (!stored || (stored.rows.length === 0 && stored.status === 'ok')) return []
    const { columns, rows, status } = stored
    return {
      name: `X${String(place + 1).padStart(2, '0')} ${ar} - ${en}`.slice(0, 31),
      tab: BACKUP_COLOURS.muted,
      columns: columns.map(key => ({
        key,
        ar: key,
        en: '',
        type: 'text' as const,
        width: widthOf(key, rows),
      })),
      count: rows.length,
      record: (position: number) => columns.map(column => storedCell(rows[position][column])),
      counts: () => true,
      status,
    }
  })
