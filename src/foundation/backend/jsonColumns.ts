import type { StaffPermissions } from '../access/permissions'

/** Forms store what was typed, so a number can stand as text. */
export type Figure = number | string

/** What a page wants to know of a table that it read at an earlier moment. */
interface ChangesQuestion {
  table: string
  /** Null for tables that companies share. */
  tenant: string | null
  /** Null asks only what moment it is. */
  since: string | null
  /** Of a page that holds only the documents since a day. */
  from?: string
  /** Columns that aren't read. */
  without?: string[]
  /** Also name all rows, which tells what was deleted. */
  ids?: boolean
}

interface TableChanges {
  /** How many rows there are by now. */
  count: number
  /** Those that are new or changed since; null when they are so many that the table is better read again. */
  rows: { id: string | number }[] | null
  ids: (string | number)[] | null
}

/**
 * What the JSON columns of the tables hold, and the JSON arguments and answers of the procedures.
 * Each module adds its own in a `jsonColumns.ts` of its folder. `npm run types` reads the names from
 * all of them; what isn't listed is typed as unknown.
 */
export interface JsonColumns {
  'employees.permissions': StaffPermissions
  'staff_logins.permissions': StaffPermissions
  'platform_settings.publisher_info': Record<string, string>
  database_features: { numbering: boolean; moment: string; columns: Record<string, string[]> }
  'table_changes.p_tables': ChangesQuestion[]
  table_changes: { moment: string; tables: (TableChanges | null)[] }
  'save_changes.p_changes': object
  'save_changes.p_before': object
  save_changes: { saved: object | null; met: object | null }
}
