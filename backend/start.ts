/*
 * Brings the service up in one process: data folder, pages and database first, then the HTTP
 * server and three repeated tasks. The order counts: the data folder yields the secret that signs
 * tokens, migrations precede queries on their tables, and the URL exists only once the server
 * listens. Server and tasks share one database handle, so stopping closes it last.
 */
import { once } from 'node:events'
import { readFile, writeFile } from 'node:fs/promises'
import { createServer } from 'node:net'
import { join, resolve } from 'node:path'
import { builtPages } from './buildPages'
import { PROJECT_DIR } from './cache'
import { migrate, openDatabase, type PGlite } from './database'
import { openDataFolder } from './dataFolder'
import { runDueJobs } from './jobs'
import { sendQueuedRequests } from './queuedRequests'
import { repeat } from './repeat'
import { type BackendOptions, createBackend } from './server'
import { removeStrayFiles } from './storage'
import { tidy } from './upkeep'

const FIRST_PORT = 4173
const log = (line: string) => console.log(line)

/** The whole service on this machine: pages, database, sign-in, files and jobs. `--fresh` forgets all data first. */
async function start(): Promise<void> {
  if (process.env.PORT) await refuseTakenPort(Number(process.env.PORT))
  const dataDir = resolve(process.env.DATA_DIR ?? join(PROJECT_DIR, '.data'))
  const secret = await openDataFolder(dataDir, process.argv.includes('--fresh'))
  const pagesDir = await builtPages(log)

  log('Opening the database …')
  const db = await openDatabase({ dataDir: join(dataDir, 'database') })
  const applied = await migrate(db)
  if (applied.length) log(`Applied ${applied.length} files of SQL`)
  await approveOperators(db)
  // Must run before the server listens: an upload writes its file ahead of its row, and a sweep in
  // between would take that file away.
  await removeStrayFiles({ db, dataDir })

  const settings = await readFile(join(PROJECT_DIR, 'supabase', 'config.toml'), 'utf8')
  // Matches text instead of parsing TOML: the line must begin exactly so, and `#
  // enable_confirmations = true` leaves this false.
  const confirmEmail = /^enable_confirmations = true/m.test(settings)
  const backend = await listen({ db, dataDir, secret, pagesDir, confirmEmail, log })
  // The port can differ from one start to the next, so the database and the `address` file are
  // told anew each time.
  await db.query('select public.functions_are_at($1)', [backend.url])
  await writeFile(join(dataDir, 'address'), backend.url)
  const logError = (error: unknown) => log(String(error))
  const stopJobs = repeat(5_000, () => runDueJobs(db), logError)
  const stopRequests = repeat(5_000, () => sendQueuedRequests(db), logError)
  const stopUpkeep = repeat(60_000, () => tidy(db), logError)

  log(`\n  ${backend.url}\n`)
  log('No mail leaves this machine: the links of mails appear here. Stop with Ctrl+C.')

  async function stop() {
    await Promise.all([stopJobs(), stopRequests(), stopUpkeep()])
    await backend.close()
    await db.close()
    process.exit()
  }
  process.once('SIGINT', stop).once('SIGTERM', stop)
}

/** Lets the accounts of these addresses take the operator's seats, at `/owner.html`. */
async function approveOperators(db: PGlite): Promise<void> {
  const { OPERATOR_EMAIL, OPERATOR_SECOND_EMAIL } = process.env
  if (!OPERATOR_EMAIL) return
  // Overwrites both addresses, so leaving out the second one clears an earlier one. Without
  // OPERATOR_EMAIL the stored row stays as it was.
  await db.query(
    `insert into app.platform_owner_config (primary_email, recovery_email) values ($1, $2)
     on conflict (only_one) do update set primary_email = excluded.primary_email, recovery_email = excluded.recovery_email`,
    [OPERATOR_EMAIL, OPERATOR_SECOND_EMAIL || null],
  )
}

/** Before the pages are built and the database is opened, which takes a while. */
async function refuseTakenPort(port: number): Promise<void> {
  const server = createServer().listen(port, '127.0.0.1')
  // `once` rejects when the server emits `error`, so a failed bind arrives in this catch.
  await once(server, 'listening').catch(error => {
    throw error.code === 'EADDRINUSE'
      ? new Error(`Another program uses port ${port}. Stop it, or name another PORT.`)
      : error
  })
  server.close()
}

/** On the port that PORT names, else on the first free one from the usual one on. */
async function listen(options: BackendOptions) {
  if (process.env.PORT) return createBackend({ ...options, port: Number(process.env.PORT) })
  // With 4173 taken, createBackend rejects with EADDRINUSE and 4174 is tried. Another error ends
  // the search, or a real failure would repeat on every port.
  for (let port = FIRST_PORT; ; port++) {
    try {
      return await createBackend({ ...options, port })
    } catch (error) {
      if (!(error instanceof Error && 'code' in error && error.code === 'EADDRINUSE')) throw error
    }
  }
}

start().catch(error => {
  console.error(error instanceof Error ? error.message : error)
  process.exit(1)
})
