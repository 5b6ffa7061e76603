import { rmSync } from 'node:fs'
import { cp, mkdtemp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openDatabase, type PGlite } from '../../../backend/database'
import { type TestBackend, testBackend } from '../../../backend/testing'
import { tidy } from '../../../backend/upkeep'
import { startApp } from '../../../tests/app'
import { companyOfYears, login } from './companyOfYears'

let opened: Promise<PGlite> | undefined

async function open(): Promise<PGlite> {
  const dataDir = await mkdtemp(join(tmpdir(), 'company-'))
  process.once('exit', () => rmSync(dataDir, { recursive: true, force: true })) // also after a failure
  await cp(await companyOfYears(), dataDir, { recursive: true })
  return openDatabase({ dataDir })
}

/** The company's database, on the disk. All measurements of a run share it, and what they add stays. */
function sharedDatabase(): Promise<PGlite> {
  opened ??= open()
  return opened
}

export async function closeCompany(): Promise<void> {
  await (await opened)?.close()
}

/** The company behind the local backend, with its owner's client. */
export async function openCompany() {
  const backend = await testBackend({ db: await sharedDatabase() })
  return { backend, client: await signedIn(backend, login.email) }
}

/** With its pages and a browser. */
export async function openCompanyApp() {
  const app = await startApp({ db: await sharedDatabase() })
  return { app, client: await signedIn(app.backend, login.email) }
}

async function signedIn(backend: TestBackend, email: string) {
  const client = backend.client()
  const { error } = await client.auth.signInWithPassword({ ...login, email })
  if (error) throw error
  return client
}

/** Another company beside it, for what the first one hasn't: its owner's client, address and id. */
export async function newCompany(backend: TestBackend) {
  const client = backend.client()
  const email = `${Date.now()}@company.test`
  const { data, error } = await client.auth.signUp({ ...login, email })
  if (error) throw error
  return { client, email, owner: data.user!.id }
}

/** Writes many rows at once, past all that watches single documents. */
export async function fill({ db }: TestBackend, sql: string): Promise<void> {
  await db.exec(`
    set session_replication_role = replica;
    ${sql}
    set session_replication_role = origin;
    select pg_stat_force_next_flush()`)
  await tidy(db)
}
