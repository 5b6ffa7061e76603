import type { PGlite } from '../../../backend/database'

const QUARTERS = 39

interface Column {
  name: string
  type: string
}

const TABLES = `
  select stored.oid::regclass::text as name, json_agg(json_build_object('name', attname, 'type', typname)) as columns
  from pg_class as stored
  join pg_attribute on attrelid = stored.oid and attnum > 0 and not attisdropped
  join pg_type on pg_type.oid = atttypid
  where relkind = 'r' and relnamespace in ('public'::regnamespace, 'app'::regnamespace)
    and attidentity = '' and attgenerated = ''
  group by stored.oid having bool_or(attname = 'tenant_id')`

/** What stands in texts and belongs to one quarter alone, with what stands there in the one before by "back" others. */
const MARKS = [
  // Documents have random ids, which may stand within others. Registers have plain ones, and stay.
  {
    found: '-4[0-9a-f]{3}-[89ab]',
    earlier: (text: string) =>
      `regexp_replace(${text}, '-4([0-9a-f]{3}-[89ab])', '-' || chr(case when back < 20 then 103 else 45 end + back) || '\\1', 'g')`,
  },
  // Numbers of documents, of which a quarter has up to 10,000 of each kind.
  {
    found: '-39\\d{4}\\M',
    earlier: (text: string) =>
      `regexp_replace(${text}, '-39(\\d{4})\\M', '-' || lpad((39 - back)::text, 2, '0') || '\\1', 'g')`,
  },
  {
    found: '^20\\d\\d-(0[1-9]|1[0-2])$',
    earlier: (text: string) => `to_char(to_date(${text}, 'YYYY-MM') - back * interval '3 months', 'YYYY-MM')`,
  },
]

/**
 * Copies all that was written since a day to the years before. What was there earlier, as items and customers, stays as
 * it is.
 */
export async function copyToEarlierYears(db: PGlite, since: string): Promise<void> {
  await db.exec('set session_replication_role = replica')
  const { rows: tables } = await db.query<{ name: string; columns: Column[] }>(TABLES)
  for (const { name, columns } of tables) {
    const keeps = (column: string) => columns.some(({ name }) => name === column)
    const ofThen = keeps('created_at') ? `created_at >= '${since}'` : 'true'
    const values: string[] = []
    for (const { name: column, type } of columns) {
      let value = `"${column}"`
      if (type === 'date') value = `(${value} - back * interval '3 months')::date`
      if (type === 'timestamptz') value = `${value} - back * interval '3 months'`
      if (type === 'text') {
        for (const { found, earlier } of MARKS) {
          const marked = await db.query(`select from ${name} where ${ofThen} and "${column}" ~ '${found}' limit 1`)
          if (marked.rows.length) value = earlier(value)
        }
      }
      values.push(value)
    }
    const { rows } = await db.query<{ count: number }>(`select count(*)::int from ${name} where ${ofThen}`)
    // The last days of long months fall on one day of a short one, of which some tables hold one row.
    const { affectedRows = 0 } = await db.query(
      `insert into ${name} (${columns.map(column => `"${column.name}"`)})
       select ${values} from generate_series(${QUARTERS}, 1, -1) as back, ${name} where ${ofThen}
       on conflict do nothing`,
    )
    // Without an id it is something that there is once, whenever that was.
    if (keeps('id') && affectedRows < 0.95 * QUARTERS * rows[0].count) {
      throw new Error(`The rows of ${name} can't be told from those of earlier years`)
    }
  }
  await db.exec('set session_replication_role = origin')
}
