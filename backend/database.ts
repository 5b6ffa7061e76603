import { closeSync, fsyncSync, openSync } from 'node:fs'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { PGlite, type Transaction } from '@electric-sql/pglite'
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto'

const HERE = import.meta.dirname
const MIGRATIONS_DIR = join(HERE, '..', 'supabase', 'migrations')

/** Who asks: the database role that a request runs under, and what its token says. */
export interface Caller {
  role: 'anon' | 'authenticated' | 'service_role'
  claims: Record<string, unknown>
}

export type { PGlite, Transaction }

/** Opens the embedded database: in a folder, from a copy of another one, or empty in memory. */
export async function openDatabase(from: { dataDir?: string; copy?: Blob } = {}): Promise<PGlite> {
  const db = await PGlite.create({
    dataDir: from.dataDir,
    loadDataDir: from.copy,
    extensions: { pgcrypto },
    startParams: [...PGlite.defaultStartParams.filter(param => param !== '-F'), '-c', 'wal_sync_method=fsync'],
  })
  reachDisk(db)
  // It copies its list of parsers for every query. Each table has added one for lists of its rows, which nobody needs.
  const rowTypes = await db.query<{ typarray: number }>("select typarray from pg_type where typtype = 'c'")
  for (const { typarray } of rowTypes.rows) delete db.parsers[typarray]
  return db
}

/** Its file layer passes on no order to write to the disk: a power cut would take documents that were told as saved. */
function reachDisk(db: PGlite): void {
  const { NODEFS } = db.Module.FS.filesystems
  NODEFS.stream_ops.fsync = (stream: { nfd?: number; node: object }) => {
    try {
      const file = stream.nfd ?? openSync(NODEFS.realPath(stream.node), 'r')
      fsyncSync(file)
      if (stream.nfd === undefined) closeSync(file)
      return 0
    } catch {
      // Not every system can do it for folders, which Postgres knows by this number (EINVAL); the other is a lost write (EIO).
      return stream.nfd === undefined ? 28 : 29
    }
  }
  const { write } = NODEFS.stream_ops
  NODEFS.stream_ops.write = (stream: { node: object }, ...what: unknown[]) => {
    try {
      return write(stream, ...what)
    } catch (error) {
      // Without its log Postgres would wait for itself for ever. Started again, it holds all that was told as saved.
      if (!/\Wpg_wal\W/.test(NODEFS.realPath(stream.node))) throw error
      console.error('The database cannot write to the disk any more. Make room on it, then start again.')
      process.exit(1)
    }
  }
}

/** Names of the migrations in the order in which the hosted service applies them. */
async function migrationNames(): Promise<string[]> {
  const files = await readdir(MIGRATIONS_DIR)
  return files.filter(name => name.endsWith('.sql')).sort()
}

/** Applies what the database lacks, each migration in a transaction of its own. Gives the names applied. */
export async function migrate(db: PGlite, names?: string[]): Promise<string[]> {
  await db.exec('create schema if not exists local')
  await db.exec(
    'create table if not exists local.migrations (name text primary key, applied_at timestamptz default now())',
  )
  const done = new Set(
    (await db.query<{ name: string }>('select name from local.migrations')).rows.map(row => row.name),
  )
  if (!done.has('platform')) await applyFile(db, 'platform', join(HERE, 'platform.sql'), 'postgres')

  const applied: string[] = []
  for (const name of names ?? (await migrationNames())) {
    if (done.has(name)) continue
    await applyFile(db, name, join(MIGRATIONS_DIR, name), 'deployer')
    applied.push(name)
  }
  return applied
}

async function applyFile(db: PGlite, name: string, path: string, role: string): Promise<void> {
  const sql = await readFile(path, 'utf8')
  try {
    await db.transaction(async tx => {
      await tx.exec(`set local role ${role}`)
      await tx.exec(sql)
      await tx.exec('reset role')
      await tx.query('insert into local.migrations (name) values ($1)', [name])
    })
  } catch (error) {
    throw new Error(`${name}: ${error instanceof Error ? error.message : error}`, { cause: error })
  }
}

/** Runs one request in one transaction under the caller's own role and claims, so that row-level security decides. */
export function asCaller<T>(db: PGlite, caller: Caller, work: (tx: Transaction) => Promise<T>): Promise<T> {
  return db.transaction(async tx => {
    await tx.query("select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)", [
      caller.role,
      JSON.stringify({ ...caller.claims, role: caller.role }),
    ])
    return work(tx)
  })
}
