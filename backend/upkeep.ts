import type { PGlite } from './database'

/**
 * What a database server does in the background and the embedded one doesn't: removes rows that changes have replaced,
 * counts anew where much has changed, so that queries find the fastest way, and shortens the log.
 */
export async function tidy(db: PGlite): Promise<void> {
  const worn = await db.query<{ name: string }>(
    `select relid::regclass::text as name from pg_stat_all_tables join pg_class on pg_class.oid = relid
     where schemaname <> 'pg_toast'
       and greatest(n_dead_tup, n_mod_since_analyze) > 50 + 0.1 * greatest(n_live_tup, reltuples)`,
  )
  for (const { name } of worn.rows) await db.exec(`vacuum (analyze) ${name}`)

  const log = await db.query<{ long: boolean }>(
    'select pg_current_wal_lsn() - redo_lsn > 32 * 1024 * 1024 as long from pg_control_checkpoint()',
  )
  if (log.rows[0].long) await db.exec('checkpoint')
}
