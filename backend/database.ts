import { createHash } from 'node:crypto'
import { closeSync, fsyncSync, openSync } from 'node:fs'
import { readdir, readFile, statfs } from 'node:fs/promises'
import { join } from 'node:path'
import { PGlite as Embedded } from '@electric-sql/pglite'
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto'
import { CopiedFiles } from './copiedFiles'
import { lastingDatabase, type PGlite } from './lastingDatabase'

const HERE = import.meta.dirname
const MIGRATIONS_DIR = join(HERE, '..', 'supabase', 'migrations')

/** Who asks: the database role that a request runs under, and what its token says. */
export interface Caller {
  role: 'anon' | 'authenticated' | 'service_role'
  claims: Record<string, unknown>
  /** Of the request. */
  headers?: Record<string, string>
}

export type { PGlite }

export interface Transaction {
  query<Row>(sql: string, values?: unknown[]): Promise<{ rows: Row[] }>
  exec(sql: string): Promise<unknown>
}

/** What the embedded database and a real server have in common. */
export interface Database extends Transaction {
  transaction<T>(work: (tx: Transaction) => Promise<T>): Promise<T>
}

/** Opens the embedded database: in a folder, from a copy of another one, or empty in memory. */
export async function openDatabase({ dataDir, copy }: { dataDir?: string; copy?: Uint8Array } = {}): Promise<PGlite> {
  return lastingDatabase(await openEmbedded(dataDir, copy), async worn => {
    const latest = dataDir ? undefined : await dumped(worn)
    if (!worn.closed) await worn.close()
    return openEmbedded(dataDir, latest)
  })
}

/** All that a database holds, for `openDatabase` to copy. */
export const dumped = async (db: Pick<PGlite, 'dumpDataDir'>): Promise<Uint8Array> =>
  new Uint8Array(await (await db.dumpDataDir('none')).arrayBuffer())

async function openEmbedded(dataDir?: string, copy?: Uint8Array): Promise<Embedded> {
  // A Blob that holds the copy itself takes a second longer, because Node.js puts it together from small pieces.
  const archive = copy && Object.assign(new Blob(), { arrayBuffer: async () => copy })
  const files = copy && !dataDir ? { fs: new CopiedFiles(copy) } : { dataDir, loadDataDir: archive }
  // What lies in memory needs no second copy there, and to lay out a large one takes as long as all else of the start.
  const buffers = dataDir ? [] : ['-c', 'shared_buffers=16MB']
  const db = await Embedded.create({
    ...files,
    extensions: { pgcrypto },
    startParams: [
      ...Embedded.defaultStartParams.filter(param => param !== '-F'),
      '-c',
      'wal_sync_method=fsync',
      ...buffers,
    ],
  }).catch(async error => {
    throw dataDir && (await isFull(dataDir)) ? new Error(NO_ROOM) : error
  })
  reachDisk(db)
  keepFilesOpen(db)
  // It copies its list of parsers for every query. Each table has added one for lists of its rows, which nobody needs.
  const rowTypes = await db.query<{ typarray: number }>("select typarray from pg_type where typtype = 'c'")
  for (const { typarray } of rowTypes.rows) delete db.parsers[typarray]
  return db
}

const NO_ROOM = 'The database cannot write to the disk any more. Make room on it, then start again.'

/** Whether a disk lacks the room for one more file of the database's log. */
async function isFull(dir: string): Promise<boolean> {
  const { bavail, bsize } = await statfs(dir)
  return bavail * bsize < 16 * 1024 * 1024
}

/**
 * By itself it keeps 48 files open, and saving one invoice reads a hundred. A server asks the system how many it may have.
 * Files of others count among them, so that telling of some as closed leaves as many more for its own.
 */
function keepFilesOpen(db: Embedded): void {
  for (let more = 0; more < 500; more++) db.Module._ReleaseExternalFD()
}

/** Its file layer passes on no order to write to the disk: a power cut would take documents that were told as saved. */
function reachDisk(db: Embedded): void {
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
      console.error(NO_ROOM)
      process.exit(1)
    }
  }
}

interface SqlFile {
  name: string
  sql: string
}

/** What the hosted service brings by itself, which takes a superuser. */
export const platformFile = () => readSql('platform.sql', join(HERE, 'platform.sql'))

/** The migrations in the order in which the hosted service applies them. */
export async function migrationFiles(): Promise<SqlFile[]> {
  const names = (await readdir(MIGRATIONS_DIR)).filter(name => name.endsWith('.sql')).sort()
  return Promise.all(names.map(name => readSql(name, join(MIGRATIONS_DIR, name))))
}

const readSql = async (name: string, path: string): Promise<SqlFile> => ({ name, sql: await readFile(path, 'utf8') })

/** Applies the migrations that the database lacks, each in a transaction of its own. Gives their names. */
export async function migrate(db: PGlite, migrations?: SqlFile[]): Promise<string[]> {
  await db.exec(`
    create schema if not exists local;
    create table if not exists local.migrations (name text primary key, applied_at timestamptz default now());
    alter table local.migrations add column if not exists hash text`)
  const { rows } = await db.query<{ name: string; hash: string | null }>('select name, hash from local.migrations')
  const applied = new Map(rows.map(({ name, hash }) => [name, hash]))
  const files = [await platformFile(), ...(migrations ?? (await migrationFiles()))]

  const now = new Map(files.map(({ name, sql }) => [name, hashOf(sql)]))
  const changed = [...applied].find(([name, hash]) => now.has(name) && now.get(name) !== hash)
  if (changed) {
    throw new Error(
      `This database was made by another version, whose ${changed[0]} isn't the one here. ` +
        'Go back to that version, or begin anew with "npm run fresh", which deletes all data.',
    )
  }
  const newer = [...applied.keys()].find(name => !now.has(name))
  if (newer) {
    throw new Error(
      `A newer version has updated this database: ${newer} isn't here. ` +
        'Start that version, or put the copy from before the update in the place of this data. ' +
        '"npm run fresh" begins anew, and deletes all data.',
    )
  }
  const missing = files.filter(({ name }) => !applied.has(name))
  for (const file of missing) await applyFile(db, file)
  return missing.map(({ name }) => name)
}

const hashOf = (sql: string) => createHash('sha256').update(sql).digest('hex')

async function applyFile(db: PGlite, { name, sql }: SqlFile): Promise<void> {
  try {
    await db.transaction(async tx => {
      await tx.exec(`set local role ${name === 'platform.sql' ? 'postgres' : 'deployer'}`)
      await tx.exec(sql)
      await tx.exec('reset role')
      await tx.query('insert into local.migrations (name, hash) values ($1, $2)', [name, hashOf(sql)])
    })
  } catch (error) {
    throw new Error(`${name}: ${error instanceof Error ? error.message : error}`, { cause: error })
  }
}

/** Runs one request in one transaction under the caller's own role and claims, so that row-level security decides. */
export function asCaller<T>(db: Database, caller: Caller, work: (tx: Transaction) => Promise<T>): Promise<T> {
  return db.transaction(async tx => {
    await tx.query(
      `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
         set_config('request.headers', $3, true)`,
      [caller.role, JSON.stringify({ ...caller.claims, role: caller.role }), JSON.stringify(caller.headers ?? {})],
    )
    return work(tx)
  })
}
