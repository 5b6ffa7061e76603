import type { SupabaseClient } from '@supabase/supabase-js'
import { readAllRows } from '../../foundation/backend/readAllRows'
import type { Database } from '../../foundation/backend/schema'
import { isProtected } from './protectedColumns'

export interface StoredRow {
  id: string | number
  [column: string]: unknown
}

/**
 * Whether all rows of a table are there: some couldn't be read, the caller may not read them, they didn't stand still long
 * enough, or they are more than a sheet holds.
 */
export type TableStatus = 'ok' | 'failed' | 'hidden' | 'mismatch' | 'cut'

export interface StoredTable {
  /** Without the columns that no backup holds. */
  columns: string[]
  /** The oldest first. */
  rows: StoredRow[]
  status: TableStatus
}

interface HeldTable {
  name: string
  columns: string[]
  rows: Map<StoredRow['id'], StoredRow>
  status: TableStatus
}

/** A sheet has 1,048,576 lines, some of them above and below the records. */
export const MAX_RECORDS = 1_048_500
// The user goes on working meanwhile, and a browser sends few requests at a time.
const TABLES_AT_ONCE = 3
const ROUNDS = 4

/**
 * Reads tables of the company whole, as they are at one moment: first page by page, then what was written meanwhile.
 * Tables that this installation lacks are left out of the answer. `onRows` hears how many rows were read, out of how many.
 */
export async function readTables(
  client: SupabaseClient<Database>,
  tenant: string,
  names: string[],
  onRows: (read: number, of: number) => void = () => {},
): Promise<Map<string, StoredTable>> {
  const { data, error } = await client.rpc('backup_tables', { p_tables: names })
  if (error) throw error
  const tables = Object.entries(data.tables).map(([name, { columns, hidden }]): HeldTable => {
    const shown = columns.filter(column => !isProtected(column))
    return { name, columns: shown, rows: new Map(), status: hidden ? 'hidden' : 'ok' }
  })
  const expected = Object.values(data.tables).reduce((sum, { rows }) => sum + rows, 0)
  const told = () => {
    const read = tables.reduce((sum, { rows }) => sum + rows.size, 0)
    onRows(read, Math.max(read, expected))
  }

  async function readWhole(table: HeldTable): Promise<void> {
    const { name, columns } = table
    const backend: SupabaseClient = client
    const hold = (part: StoredRow[]) => {
      for (const row of part) table.rows.set(row.id, row)
      told()
    }
    table.rows.clear()
    try {
      const select = () => backend.from(name).select(columns.join()).eq('tenant_id', tenant)
      const { rows } = await readAllRows<StoredRow>(select, { pagesAtOnce: 1, most: MAX_RECORDS, onPart: hold })
      hold(rows)
      if (table.rows.size >= MAX_RECORDS) table.status = 'cut'
    } catch (error) {
      console.warn(`[backup] ${table.name}`, error)
      table.status = 'failed'
    }
  }

  const waiting = [...tables]
  await Promise.all(
    Array.from({ length: TABLES_AT_ONCE }, async () => {
      for (let table = waiting.shift(); table; table = waiting.shift()) await readWhole(table)
    }),
  )

  let since = data.moment
  let open = tables.filter(({ status }) => status === 'ok' || status === 'hidden')
  for (let round = 0; open.length > 0 && round < ROUNDS; round++) {
    // What was deleted only the ids of all rows tell, and they are many.
    const ids = round > 0
    const { data, error } = await client.rpc('table_changes', {
      p_tables: open.map(({ name }) => ({ table: name, tenant, since, ids })),
    })
    if (error) continue
    since = data.moment
    const unsettled: HeldTable[] = []
    for (const [place, table] of open.entries()) {
      const changes = data.tables[place]
      if (changes?.rows) takeChanges(table, changes.rows, changes.ids)
      else await readWhole(table)
      if (table.status === 'failed') continue
      if (changes?.count !== table.rows.size || !changes.rows) unsettled.push(table)
    }
    open = unsettled
  }
  for (const table of open) if (table.status === 'ok') table.status = 'mismatch'

  return new Map(
    tables.map(({ name, columns, rows, status }) => [name, { columns, rows: [...rows.values()].sort(byAge), status }]),
  )
}

function takeChanges({ columns, rows }: HeldTable, changed: StoredRow[], ids: StoredRow['id'][] | null): void {
  for (const row of changed) {
    rows.set(row.id, { id: row.id, ...Object.fromEntries(columns.map(column => [column, row[column]])) })
  }
  if (!ids) return
  const left = new Set(ids)
  for (const id of rows.keys()) if (!left.has(id)) rows.delete(id)
}

function byAge(a: StoredRow, b: StoredRow): number {
  const [left, right] = [String(a.created_at), String(b.created_at)]
  if (left !== right) return left < right ? -1 : 1
  return a.id < b.id ? -1 : 1
}
