/*
 * Plays a working day and calls the stable functions that need no arguments against a copy of a
 * large company's database, then fails on big table reads and on plans costly enough for JIT. The
 * first test wraps the database so that each transaction is measured by Postgres's own row
 * counters before and after its work. The second reads the printed plans that arrive as notices.
 * Both collect offenders in a set, for which withFiles must give an empty list.
 */
import { randomUUID } from 'node:crypto'
import { cp, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Database, openDatabase, type PGlite, type Transaction } from '../backend/database'
import { resetClock } from '../scripts/bench/company/clock'
import { companyOfYears, OWNER, SHORT } from '../scripts/bench/company/companyOfYears'
import { workForDays } from '../scripts/bench/company/lastQuarter'
import { withFiles } from './companyTables'

// A company that has worked for years saves as quickly as a new one: nothing that is saved goes through whole tables.

const MANY = 2000

let folder: string
let db: PGlite
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'years-'))
  await cp(await companyOfYears(SHORT), folder, { recursive: true })
  db = await openDatabase({ dataDir: folder })
}, 300_000)
afterAll(async () => {
  resetClock()
  await db.close()
  await rm(folder, { recursive: true })
})

/**
 * These counters belong to the current transaction, so they have to be read inside it.
 * idx_tup_fetch is null for a table without indexes, and without coalesce its sequential reads
 * would be lost in the sum.
 */
const READ = `
  select relid::regclass::text as name, seq_tup_read + coalesce(idx_tup_fetch, 0) as rows
  from pg_stat_xact_user_tables where schemaname in ('public', 'app')`

async function rowsRead(tx: Transaction): Promise<Map<string, number>> {
  const { rows } = await tx.query<{ name: string; rows: string }>(READ)
  return new Map(rows.map(({ name, rows }) => [name, Number(rows)]))
}

test('no procedure that a company calls all day reads a table of many rows whole', async () => {
  const whole = new Set<string>()
  const watched: Database = {
    query: db.query,
    exec: db.exec,
    transaction: work =>
      db.transaction(async tx => {
        const before = await rowsRead(tx)
        let asked = ''
        const answer = await work({
          exec: sql => tx.exec(sql),
          query: (sql, values) => {
            asked = sql
            return tx.query(sql, values)
          },
        })
        // Takes the first name between two opening brackets: "select to_jsonb(post_x($1))" gives
        // post_x, while a plain "select post_x($1)" gives nothing and is passed over. Just the
        // last query is kept in asked, so the rows of the whole transaction are put down to that
        // one.
        const procedure = /\((\w+)\(/.exec(asked)?.[1]
        for (const [name, rows] of await rowsRead(tx)) {
          if (procedure && rows - (before.get(name) ?? 0) >= MANY) whole.add(`${procedure}: ${name}`)
        }
        return answer
      }),
  }
  await workForDays(watched, OWNER, 1)
  expect(await withFiles(whole), 'they lack an index or a narrower question').toEqual([])
}, 120_000)

// On a real server Postgres compiles what it expects to take long, and that takes as long again.
test('no figure over years of documents waits for its query to be compiled', async () => {
  const { rows } = await db.query<{ name: string }>(
    `select proname as name from pg_proc
     where pronamespace = 'public'::regnamespace and provolatile = 's' and pronargs = pronargdefaults`,
  )
  // Some are for the operators alone.
  await db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [OWNER.claims.sub])
  const session_id = randomUUID()
  await db.query('insert into auth.sessions (id, user_id) values ($1, $2)', [session_id, OWNER.claims.sub])
  // What costs so much after a hundred days costs too much after ten years.
  await db.exec('set client_min_messages = log; set debug_print_plan = on; set jit_above_cost = 1500')
  const compiled = new Set<string>()
  for (const { name } of rows) {
    // With debug_print_plan each plan arrives as a log message with its tree in the detail, also
    // for queries inside the function. The planner sets jitFlags above 0 once the cost exceeds
    // jit_above_cost, whether or not anything is then compiled.
    const onNotice = ({ detail = '' }) => {
      if (/:jitFlags [1-9]/.test(detail)) compiled.add(name)
    }
    await db
      .transaction(async tx => {
        // The true in set_config limits role and claims to this transaction, so the next function
        // starts from the session's own role.
        const claims = JSON.stringify({ ...OWNER.claims, session_id })
        await tx.query(`select set_config('role', 'authenticated', true), set_config('request.jwt.claims', $1, true)`, [
          claims,
        ])
        await tx.query(`select ${name}()`, [], { onNotice })
      })
      .catch(error => {
        throw new Error(`${name}: ${error.message}`, { cause: error })
      })
  }
  await db.exec('reset all')
  expect(await withFiles(compiled), 'they lack a quicker query or "set jit = off"').toEqual([])
}, 120_000)
