/*
 * Checks rules that must hold for whole families of database procedures. The tests find the
 * procedures in PostgreSQL's own catalogue and build a call for each, so that one added later is
 * tested without a change here. Paged lists must give the same rows and sums apart as together,
 * and searches and questions for changes must refuse oversized input.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { newOperator } from './callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

interface Part {
  rows: unknown[] | null
  count: number | null
  summary?: object | null
}

test('every list that comes in pages gives its rows alone, and alone what all of them come to', async () => {
  // He owns a company like everybody else, and so may ask for all of them.
  const owner = await newOperator(db)
  // Fills the company, so that the lists have something to compare.
  await owner.query("select demo_seed('retail')")
  // Arguments with defaults come last, so cutting them off leaves the names that a call must give.
  // The backslash makes the underscore literal in the pattern.
  const { rows: procedures } = await db.query<{ name: string; required: string[] }>(
    `select proname as name, coalesce(proargnames[1 : pronargs - pronargdefaults], '{}') as required
     from pg_proc where pronamespace = 'public'::regnamespace and proname like '%\\_page'`,
  )
  // Without this a pattern that finds nothing would let the loop pass untested.
  expect(procedures.length).toBeGreaterThan(8)
  for (const { name, required } of procedures) {
    // Gives null to each required argument by name, then adds the extra ones; the array turns into
    // text with commas between.
    const call = (...args: string[]) => `${name}(${[...required.map(arg => `${arg} => null`), ...args]})`
    const [{ both, rows, sums }] = await owner.query<Record<'both' | 'rows' | 'sums', Part>>(
      `select ${call()} as both, ${call('p_sums => false')} as rows, ${call('p_sums => true')} as sums`,
    )
    expect([name, rows.rows, sums.count, sums.summary]).toEqual([name, both.rows, both.count, both.summary])
    // Null, an absent key and an empty list all count as not given.
    expect([name, rows.count ?? null, rows.summary ?? null, sums.rows ?? []]).toEqual([name, null, null, []])
    expect(both.count).toBeGreaterThanOrEqual(both.rows!.length)
  }
})

test('no search, and no question for what changed, keeps the server busy for minutes', async () => {
  const asker = await newOperator(db, 'recovery')
  const { rows: searches } = await db.query<{ name: string; args: string[]; typed: string }>(
    `select proname as name, proargnames[1 : pronargs] as args, typed
     from pg_proc cross join unnest('{p_q,p_text}'::text[]) as typed
     where pronamespace = 'public'::regnamespace and typed = any (proargnames[1 : pronargs])
       and has_function_privilege('authenticated', oid, 'execute')`,
  )
  expect(searches.length).toBeGreaterThan(30)
  for (const { name, args, typed } of searches) {
    // The search argument gets the long text and the others null, as in f(p_q => $1, p_x => null).
    const given = args.map(arg => `${arg} => ${arg === typed ? '$1' : 'null'}`)
    // Two characters 600 times make 1200.
    await expect(asker.query(`select ${name}(${given})`, ['أ '.repeat(600)]), name).rejects.toThrow('search_too_long')
  }
  const question = { table: 'invoices', tenant: asker.id, since: '0' }
  // The same question 1001 times, so it is their number that is refused.
  const questions = JSON.stringify(Array(1001).fill(question))
  await expect(asker.query('select table_changes($1)', [questions])).rejects.toThrow('too_many_tables')
})
