import { createHash, randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { WebSocket } from 'ws'
import { MIGRATIONS_DIR, migrate, migrationNames, openDatabase, type PGlite } from './database'
import { type Backend, type BackendOptions, createBackend } from './server'

// Node.js 20 has none, and the client refuses to start without one.
Object.assign(globalThis, { WebSocket })

const CACHE_DIR = join(import.meta.dirname, '..', '.cache')

/** Makes the migrated database once and keeps it as a file, whose name changes with the migrations. Gives its path. */
export async function migratedCopy(): Promise<string> {
  const files = [
    join(import.meta.dirname, 'platform.sql'),
    ...(await migrationNames()).map(name => join(MIGRATIONS_DIR, name)),
  ]
  const hash = createHash('sha256')
  for (const file of files) hash.update(await readFile(file)).update('\0')
  const path = join(CACHE_DIR, `database-${hash.digest('hex').slice(0, 16)}.tar`)
  if (existsSync(path)) return path

  const db = await openDatabase()
  await migrate(db)
  const copy = await db.dumpDataDir('none')
  await db.close()
  await mkdir(CACHE_DIR, { recursive: true })
  // Several runs may make it at the same time; each finishes its own file before it takes the name.
  const unfinished = `${path}.${randomUUID()}`
  await writeFile(unfinished, Buffer.from(await copy.arrayBuffer()))
  await rename(unfinished, path)
  await removeOldCopies()
  return path
}

async function removeOldCopies(): Promise<void> {
  const aDayAgo = Date.now() - 24 * 60 * 60_000
  for (const name of await readdir(CACHE_DIR)) {
    const file = join(CACHE_DIR, name)
    if (name.startsWith('database-') && (await stat(file)).mtimeMs < aDayAgo) await rm(file, { force: true })
  }
}

/** A database in memory with all migrations applied. */
export async function testDatabase(): Promise<PGlite> {
  return openDatabase({ copy: new Blob([await readFile(await migratedCopy())]) })
}

export interface TestBackend extends Backend {
  db: PGlite
  dataDir: string
  /** The official client. With another key than the public one it is that key's owner. */
  client(key?: string): SupabaseClient
  /** The client of a new owner who has just signed up. */
  owner(): Promise<SupabaseClient>
}

/** The whole local backend over a database of its own. */
export async function testBackend(options: Partial<BackendOptions> = {}): Promise<TestBackend> {
  const db = options.db ?? (await testDatabase())
  const dataDir = await mkdtemp(join(tmpdir(), 'backend-'))
  const backend = await createBackend({ db, dataDir, secret: randomUUID(), log: console.error, ...options })
  const client = (key = backend.anonKey) =>
    createClient(backend.url, key, {
      auth: { persistSession: false, autoRefreshToken: false },
    })
  return {
    ...backend,
    db,
    dataDir,
    client,
    async owner() {
      const owner = client()
      const { error } = await owner.auth.signUp({ email: `${randomUUID()}@company.test`, password: 'correct horse' })
      if (error) throw error
      return owner
    },
    async close() {
      await backend.close()
      await db.close()
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}
