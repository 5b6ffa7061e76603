import { migrationFiles, type PGlite } from '../backend/database'

export interface Table {
  name: string
  /** Where its rows lie: the table itself, or the one behind a view. */
  stored: string
  /** A value for each column that a new row must fill. */
  values: Record<string, string>
  /** A value for every column. */
  full: Record<string, string>
  /** A column that clients may change. */
  open: string | null
}

/** A value for each type of column. */
export const SAMPLES: Record<string, string> = {
  uuid: '00000000-0000-0000-0000-000000000000',
  jsonb: '[]',
  date: '2026-01-01',
  timestamptz: '2026-01-01',
  bool: 'true',
  text: 'x',
  _text: '{}',
}

const TABLES = `
  select shown.relname as name, stored.oid::regclass::text as stored, (
    select coalesce(json_object_agg(attname, typname), '{}')
    from pg_attribute join pg_type on pg_type.oid = atttypid
    where attrelid = stored.oid and attnum > 0 and attnotnull and not atthasdef and attidentity = ''
  ) as values, (
    select json_object_agg(attname, typname)
    from pg_attribute join pg_type on pg_type.oid = atttypid
    where attrelid = stored.oid and attnum > 0 and not attisdropped and attgenerated = ''
  ) as full, (
    select max(attname) from pg_attribute
    where attrelid = shown.oid and attnum > 0 and has_column_privilege('authenticated', shown.oid, attnum, 'update')
  ) as open
  from pg_class shown
  join pg_class stored on stored.oid =
    case shown.relkind when 'v' then to_regclass('app.' || shown.relname) else shown.oid end
  where shown.relnamespace = 'public'::regnamespace and shown.relkind in ('r', 'v')
    and exists (select from pg_attribute where attrelid = shown.oid and attname = 'tenant_id')
    and shown.relname <> 'tenant_companies' -- the operators' own list of them
  order by shown.relname`

/** Every table with rows of companies, each ready to take a row that says nothing sensible. */
export async function companyTables(db: PGlite): Promise<Table[]> {
  const { rows } = await db.query<Table>(TABLES)
  for (const { stored, values, full } of rows) {
    const { rows: checks } = await db.query<{ conname: string }>(
      "select conname from pg_constraint where conrelid = $1::regclass and contype in ('c', 'f')",
      [stored],
    )
    for (const { conname } of checks) await db.exec(`alter table ${stored} drop constraint "${conname}"`)
    for (const row of [values, full]) {
      for (const [column, type] of Object.entries(row)) row[column] = SAMPLES[type] ?? '1'
    }
  }
  return rows
}

/** Without the triggers of their tables rows can be stored that say nothing sensible. */
export async function withoutTriggers<Result>(
  db: PGlite,
  tables: Table[],
  work: () => Promise<Result>,
): Promise<Result> {
  const switchTriggers = (how: string) =>
    db.exec(tables.map(({ stored }) => `alter table ${stored} ${how} trigger user`).join(';'))
  await switchTriggers('disable')
  const result = await work()
  await switchTriggers('enable')
  return result
}

/** Faults that begin with the name of a table or a procedure, behind the migration that makes it. */
export async function withFiles(faults: Iterable<string>): Promise<string[]> {
  const files = await migrationFiles()
  return Array.from(faults, fault => {
    const making = new RegExp(`^create (or replace )?(table|function) (public|app)\\.${/\w+/.exec(fault)}\\b`, 'm')
    return `${files.findLast(({ sql }) => making.test(sql))?.name}: ${fault}`
  })
}

export const insert = (table: string, row: Record<string, unknown>) =>
  `insert into ${table} (${Object.keys(row)}) values (${Object.values(row).map(value => `'${value}'`)})`
