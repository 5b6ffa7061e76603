import { randomUUID } from 'node:crypto'
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { WebSocket } from 'ws'
import { cached } from './cache'
import { dumped, migrate, openDatabase, type PGlite } from './database'
import type { Mail } from './mails'
import { type Backend, type BackendOptions, createBackend } from './server'

// Node.js 20 has none, and the client refuses to start without one.
Object.assign(globalThis, { WebSocket })

/** The migrated database as a file, made anew when a migration changes. */
export function migratedCopy(): Promise<string> {
  return cached('database', ['supabase/migrations', 'backend/platform.sql', 'package-lock.json'], async path => {
    const db = await openDatabase()
    await migrate(db)
    await writeFile(path, await dumped(db))
    await db.close()
  })
}

/** The same database, which in tests does something more before each of its answers is there. Measurements don't wait for it. */
export function beforeAnswers(db: PGlite, more: () => unknown): PGlite {
  if (!process.env.VITEST) return db
  async function answered<Answer>(work: Promise<Answer>): Promise<Answer> {
    const answer = await work
    await more()
    return answer
  }
  return {
    ...db,
    query: (...question) => answered(db.query(...question)),
    exec: (...commands) => answered(db.exec(...commands)),
    transaction: work => answered(db.transaction(work)),
  }
}

function untilNextMillisecond(): void {
  const now = Date.now()
  while (Date.now() === now);
}

/**
 * A database in memory with all migrations applied. It tells time by the millisecond, a real server by the microsecond: on a
 * quick machine rows that were written one after the other would have the same, and come in any order.
 */
export async function testDatabase(): Promise<PGlite> {
  return beforeAnswers(await openDatabase({ copy: await readFile(await migratedCopy()) }), untilNextMillisecond)
}

export interface TestBackend extends Backend {
  db: PGlite
  dataDir: string
  /** The official client. With another key than the public one it is that key's owner. */
  client(key?: string): SupabaseClient
  /** The client of a new owner who has just signed up. */
  owner(): Promise<SupabaseClient>
}

/** The official client, as one signed-in device. */
export function connect(url: string, key: string): SupabaseClient {
  return createClient(url, key, { auth: { persistSession: false, autoRefreshToken: false } })
}

/** The whole local backend over a database of its own, or over another one's. */
export async function testBackend(options: Partial<BackendOptions> = {}): Promise<TestBackend> {
  const db = options.db ?? (await testDatabase())
  const dataDir = await mkdtemp(join(tmpdir(), 'backend-'))
  const backend = await createBackend({ db, dataDir, secret: randomUUID(), log: console.error, ...options })
  const client = (key = backend.anonKey) => connect(backend.url, key)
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
      if (!options.db) await db.close()
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}

/** The newest mail to an address. */
export async function latestMail(dataDir: string, address: string): Promise<Mail | undefined> {
  const folder = join(dataDir, 'mails')
  const names = await readdir(folder).catch(() => [])
  for (const name of names.sort().reverse()) {
    const mail: Mail = JSON.parse(await readFile(join(folder, name), 'utf8'))
    if (mail.to === address) return mail
  }
}
