/*
 * Tries the database's public functions, tables, views and sequences as callers who have no
 * business with a company's data, on a real Postgres server. The first test asks for them as a
 * visitor and compares what answers with `OPEN_TO_VISITORS`. The second fills six companies with
 * demo data, then calls the procedures that run with their definer's rights as owners of other
 * companies, passing the ids of those six. Both read their lists from the catalog, so a new
 * function is tried without being named here.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../backend/realPostgres'
import { newOwner, OPEN_TO_VISITORS, visitor } from './callers'

// What strangers get of a service that was deployed like the hosted one, which gives everybody all that it doesn't hold back.

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('a visitor is answered by nothing that isn’t meant for him', async () => {
  // Builds a call for each function with typed nulls, such as `public.f(null::text,
  // null::integer)`, so that the right overload is found. Trigger functions are left out, as they
  // can't be called directly. For tables, views and sequences `closed` is empty, because the
  // refusal names a different sort of object for each.
  const { rows } = await db.query<{ name: string; closed: string; call: string }>(
    `select proname as name, 'function ' || proname as closed, format('public.%I(%s)', proname, (
       select string_agg('null::' || type::regtype, ', ' order by place)
       from unnest(proargtypes) with ordinality as args (type, place))) as call
     from pg_proc where pronamespace = 'public'::regnamespace and prorettype <> 'trigger'::regtype
     union all
     select relname, '', 'public.' || quote_ident(relname) from pg_class
     where relnamespace = 'public'::regnamespace and relkind in ('r', 'v', 'S')`,
  )
  // A set, since overloads share one name.
  const answering = new Set<string>()
  for (const { name, closed, call } of rows) {
    const refusal = await visitor(db)
      .query(`select * from ${call}`)
      .then(
        () => '',
        error => error.message,
      )
    // A function has to be refused itself. If the error is about a table inside it, or about a
    // null argument, the function did run and counts as answering.
    if (!refusal.startsWith(`permission denied for ${closed}`)) answering.add(name)
  }
  // Equal in both directions: something listed as open that no longer answers fails as well.
  expect([...answering].sort()).toEqual(Object.keys(OPEN_TO_VISITORS).sort())
})

test('no procedure tells a company of another or changes anything there, whatever it is asked about', async () => {
  const victims: string[] = []
  // Several activities, so that the tables of particular trades have rows too.
  for (const activity of ['retail', 'restaurant', 'contracting', 'clinic', 'realestate', 'manufacturing']) {
    const victim = await newOwner(db)
    await victim.query('select demo_seed($1)', [activity])
    victims.push(victim.id)
  }
  // Those that run with more rights than their caller, with the tables that they or the functions they call name.
  const { rows: procedures } = await db.query<{ name: string; args: string[]; types: string[]; named: string[] }>(
    `with sources as materialized (
       select *, prosrc || coalesce(pg_get_function_sqlbody(oid), '') as source
       from pg_proc where pronamespace in ('public'::regnamespace, 'app'::regnamespace)
     ), words as materialized (
       select distinct sources.oid, proname, word[1] as word
       from sources, regexp_matches(source, '\\m(?:public|app)\\.(\\w+)', 'g') as word
     )
     select asked.proname as name, coalesce(proargnames[1 : pronargs], '{}') as args,
       array(select format_type(type, null) from unnest(proargtypes) as type) as types, (
         select array_agg(distinct coalesce(called.word, own.word))
         from words as own left join words as called on called.proname = own.word where own.oid = asked.oid) as named
     from sources as asked
     where pronamespace = 'public'::regnamespace and prosecdef and prorettype <> 'trigger'::regtype
       and has_function_privilege('authenticated', oid, 'execute')`,
  )
  // Were the query to find next to nothing, the loop below would pass without having tried
  // anything.
  expect(procedures.length).toBeGreaterThan(250)

  const { rows: stored } = await db.query<{ name: string; place: string }>(
    `select relname as name, oid::regclass::text as place from pg_class
     where relnamespace in ('public'::regnamespace, 'app'::regnamespace) and relkind = 'r'
       and 2 = (select count(*) from pg_attribute where attrelid = pg_class.oid and attname in ('id', 'tenant_id'))`,
  )
  // Works out one expression per table over the rows of the seeded companies. Tables without such
  // rows give null and are left out.
  const read = async (what: string) => {
    const found = new Map<string, string>()
    for (const { name, place } of stored) {
      const sql = `select ${what} as it from ${place} as stored where tenant_id = any ($1)`
      const { rows } = await db.query<{ it: string | null }>(sql, [victims])
      if (rows[0].it) found.set(name, rows[0].it)
    }
    return found
  }
  const ids = await read('min(id::text)')
  // A fingerprint of each table's rows; the order by id keeps it the same as long as the rows are.
  const before = await read("md5(string_agg(stored::text, ' ' order by id))")
  const { rows: references } = await db.query<{ name: string }>(
    `select distinct attname as name from pg_attribute where attname ~ '_id$' and atttypid = 'text'::regtype`,
  )

  const told: string[] = []
  for (const { name, args, types, named } of procedures) {
    const intruder = await newOwner(db)
    for (const table of named ?? []) {
      const id = ids.get(table)
      if (!id) continue
      // The id stands under the name of every text column that ends in `_id`, so whichever
      // reference a procedure looks up in its JSON, it finds this one.
      const line = { ...Object.fromEntries(references.map(reference => [reference.name, id])), id, qty: 1, amount: 1 }
      // Keyed by type name as `format_type` spells it; a parameter of a type not listed gets null.
      const values: Record<string, unknown> = {
        ...{ text: id, 'text[]': [id], uuid: victims[0], boolean: true, date: '2026-06-01', integer: 1, numeric: 1 },
        jsonb: { ...line, date: '2026-06-01', lines: [line], items: [line] },
      }
      const given = types.map((type, at) => (args[at] === 'p_sums' ? null : (values[type] ?? null)))
      const call = `select ${name}(${args.map((arg, at) => `${arg} => $${at + 1}`)})::text as answer`
      // A call that fails tells nothing, so it counts as no answer.
      const answers = await intruder.query<{ answer: string | null }>(call, given).catch(() => [])
      // The id came from the caller, so its echo is taken out before the answer is searched.
      const words = answers
        .map(({ answer }) => answer)
        .join()
        .replaceAll(id, '')
      if (/demo-/i.test(words) || victims.some(victim => words.includes(victim))) told.push(`${name} of ${table}`)
    }
  }
  expect(told).toEqual([])
  // A write by any of the calls to these companies' rows changes a fingerprint; the difference
  // names the table, not the procedure.
  expect(await read("md5(string_agg(stored::text, ' ' order by id))")).toEqual(before)
}, 120_000)
