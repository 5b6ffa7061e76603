/*
 * Checks who can read and write a company's rows, over the tables that `companyTables` finds and
 * not over a list kept here. The tests fill the tables with sample rows, try them as other owners,
 * staff, operators and visitors, and mostly collect what got through as text, so that one run
 * names every breach. The first three share a database; the last two make their own, because they
 * compare what is seen or reported and need data that the others haven't touched.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { newOperator, newOwner, newStaff, type User, visitor } from './callers'
import { companyTables, insert, SAMPLES, type Table, withoutTriggers } from './companyTables'

let db: PGlite
let tables: Table[]
beforeAll(async () => {
  db = await testDatabase()
  tables = await companyTables(db)
  // With an empty list the loops over the tables would pass without checking anything.
  expect(tables.length).toBeGreaterThan(80)
})
afterAll(() => db.close())

/**
 * Only Postgres's code for missing rights, 42501, is a refusal. Success, an update that meets no
 * row, and errors such as a broken constraint all give false: rights didn't stop the statement.
 */
const refused = (user: User, sql: string) =>
  user.query(sql).then(
    () => false,
    error => error.code === '42501',
  )

/** What companies send to the service's operators. Of all else that is a company's they see nothing. */
const SENT_TO_OPERATORS = ['service_requests', 'unlock_requests']

test('no company reaches the rows of another, in any table', async () => {
  expect(await withoutTriggers(db, tables, leaksBetweenCompanies)).toEqual([])
}, 120_000)

async function leaksBetweenCompanies(): Promise<string[]> {
  const [victim, intruder] = [await newOwner(db), await newOwner(db)]
  const dismissed = await newStaff(db, victim, { active: false })
  const operator = await newOperator(db)
  const leaks: string[] = []
  // Who agreed to join a group shares the totals that its procedure gives, and no row.
  await db.query(
    `insert into group_members (tenant_id, group_id, invited_email, display_name, status, member_tenant_id)
     values ($1, 'group', 'a@b.test', 'Member', 'accepted', $2)`,
    [intruder.id, victim.id],
  )

  for (const { name, stored, values } of tables) {
    // The row is written past the logins' rights and kept as JSON text, to be compared once
    // everybody has tried. `returning` knows the table by its bare name, so a schema before it is
    // cut off.
    const {
      rows: [{ id, state }],
    } = await db.query<{ id: string; state: string }>(
      `${insert(stored, { ...values, tenant_id: victim.id })} returning id, to_jsonb(${stored.split('.').at(-1)})::text as state`,
    )
    // A refusal is sorted out first, since the second query would throw on it. Being allowed to
    // ask isn't reading yet: a row of this company has to come back.
    const reads = async (user: User) =>
      !(await refused(user, `select * from ${name}`)) &&
      (await user.query(`select * from ${name} where tenant_id = '${victim.id}'`)).length > 0

    const { rows: rights } = await db.query<{ write: boolean }>(
      "select has_table_privilege('authenticated', $1, 'insert') as write",
      [`public.${name}`],
    )
    const own = { ...values, tenant_id: intruder.id }
    // Each pair holds a fault and whether it was found. The order matters: the insert under
    // 'closed to everybody' leaves the intruder a row of his own, which 'given away' then tries to
    // hand over. Where logins can't insert there is no such row, and an update that meets nothing
    // isn't refused, hence the `rights[0].write`.
    const checks: [string, boolean | Promise<boolean>][] = [
      ['its owner cannot read it', !(await reads(victim))],
      ['read', await reads(intruder)],
      ['read by a visitor', await reads(visitor(db))],
      ['read by a disabled login', await reads(dismissed)],
      ['read by the operator, or hidden from him', (await reads(operator)) !== SENT_TO_OPERATORS.includes(name)],
      ['planted by the operator', !(await refused(operator, insert(name, { ...values, tenant_id: victim.id })))],
      ['planted', !(await refused(intruder, insert(name, { ...values, tenant_id: victim.id })))],
      // Proves that it was the company, and nothing else about the row, that was refused.
      ['closed to everybody', rights[0].write && (await refused(intruder, insert(name, own)))],
      ['given away', !(await refused(intruder, `update ${name} set tenant_id = '${victim.id}'`)) && rights[0].write],
    ]
    // A view takes no upserts.
    if (stored === name) {
      // Uses the id of the other company's row, so the insert conflicts and would turn into an
      // update that moves the row to the intruder.
      const upsert = `${insert(name, { ...own, id })} on conflict on constraint ${name}_pkey do update set tenant_id = excluded.tenant_id`
      checks.push(['taken over', !(await refused(intruder, upsert))])
    }
    // The results of these writes are ignored, as meeting no row is as good as a refusal. The
    // comparison below tells whether one took effect.
    await refused(intruder, `update ${name} set tenant_id = '${intruder.id}' where id = '${id}'`)
    for (const user of [intruder, operator]) await refused(user, `delete from ${name} where id = '${id}'`)
    const { rows: left } = await db.query<{ state: string }>(
      `select to_jsonb(stored)::text as state from ${stored} as stored where tenant_id = $1`,
      [victim.id],
    )
    // Exactly one row with the same text must be left. A deleted, altered or added row shows here,
    // whichever login did it.
    checks.push(['changed', left.length !== 1 || left[0].state !== state])
    for (const [leak, found] of checks) if (found) leaks.push(`${name}: ${leak}`)
  }

  return leaks
}

test('who has no right writes nothing but requests, also in a row without its defaults', async () => {
  const clerk = await newStaff(db, await newOwner(db))
  // Columns that may be null and have a default. Generated ones can't be written, and those with a
  // number of 0 or less are the system's own.
  const { rows } = await db.query<{ stored: string; columns: string[] }>(
    `select attrelid::regclass::text as stored, array_agg(attname::text) as columns from pg_attribute
     where attnum > 0 and not attnotnull and atthasdef and attgenerated = '' group by attrelid`,
  )
  const left = new Map(rows.map(({ stored, columns }) => [stored, columns]))
  const taken: string[] = []
  for (const { name, stored, values } of tables) {
    const { tenant_id, ...needed } = values
    const empty = left.get(stored) ?? []
    const given = Object.values(needed).map(value => `'${value}'`)
    // Writing null explicitly keeps the default from filling in. With `name` needed and `status`
    // defaulted this gives `(name,status) values ('x',null)`.
    const row = `(${[...Object.keys(needed), ...empty]}) values (${[...given, ...empty.map(() => 'null')]})`
    // No column to write means no statement to try.
    if (row.startsWith('()')) continue
    if (!(await refused(clerk, `insert into ${name} ${row}`))) taken.push(name)
  }
  expect(taken).toEqual(['requests'])
})

/** Columns of rows that are about a person, and columns that tell what isn't everybody's business. */
const PRIVATE = new RegExp(
  'employee_id|sender_id|request_id|entity_id|applicant|commission|salary|allowance|wage|net_paid|gosi|iban|bank_code|' +
    'passport|permit|iqama|kafala|national_id|id_number|letter_text|_values',
)
/** The company's own accounts. */
const COMMON = ['bank_accounts.iban']

test('a login without rights writes no row of others, and reads nothing private', async () => {
  const owner = await newOwner(db)
  const clerk = await newStaff(db, owner, { staff_id: 'clerk' })
  const leaks: string[] = []

  // Sample texts become 'text 98' or 'text 99', so that the row tried later doesn't collide with
  // the stored one on a unique text.
  const rowOf = ({ full }: Table, id: number) => {
    const texts = Object.entries(full).map(([column, value]) => [column, value === SAMPLES.text ? `text ${id}` : value])
    return { ...Object.fromEntries(texts), id, tenant_id: owner.id }
  }
  await withoutTriggers(db, tables, () =>
    db.exec(tables.map(table => insert(table.stored, rowOf(table, 98))).join(';')),
  )

  for (const table of tables) {
    const { name, full, open } = table
    const seen = await clerk.query(`select * from ${name}`)
    // A column counts as read only if a value comes through; one that is blanked to null for this
    // login passes.
    const told = Object.keys(full).filter(column => PRIVATE.test(column) && seen.some(shown => shown[column] !== null))
    for (const column of told) if (!COMMON.includes(`${name}.${column}`)) leaks.push(`${name}: ${column} read`)

    // What nobody sees can't be changed; what everybody sees must be refused aloud, or a page would call it saved.
    const writes = {
      inserted: insert(name, rowOf(table, 99)),
      ...(open && { changed: `update ${name} set ${open} = ${open}` }),
      deleted: `delete from ${name}`,
    }
    for (const [write, sql] of Object.entries(writes)) {
      // An insert has to be refused whatever the clerk sees, while an update or delete counts only
      // where rows were visible to him.
      if (!(await refused(clerk, sql)) && (write === 'inserted' || seen.length > 0)) leaks.push(`${name}: ${write}`)
    }
  }
  expect(leaks).toEqual([])
}, 120_000)

test('of tables that name no company the operator sees what any other user sees', async () => {
  const whole = await testDatabase() // the other tests' has lost its constraints
  const owner = await newOwner(whole)
  await newStaff(whole, owner)
  await owner.query("select demo_seed('retail')")
  const [operator, stranger] = [await newOperator(whole), await newOwner(whole)]
  const { rows } = await whole.query<{ name: string }>(
    `select relname as name from pg_class
     where relnamespace = 'public'::regnamespace and relkind in ('r', 'v')
       and not exists (select from pg_attribute where attrelid = pg_class.oid and attname = 'tenant_id')`,
  )
  // Where a table can't be read, the error code takes the place of the count, so that a difference
  // in refusals shows too.
  const seenBy = async (user: User) => {
    const seen: Record<string, unknown> = {}
    for (const { name } of rows) {
      seen[name] = await user.query(`select count(*) from ${name}`).catch(({ code }) => code)
    }
    return seen
  }
  expect(await seenBy(operator)).toEqual(await seenBy(stranger))
  await whole.close()
})

test('no figure of a company follows what others do', async () => {
  const whole = await testDatabase()
  const company = await newOwner(whole)
  // Leaves out volatile functions, so that asking for the figures doesn't itself change them.
  const { rows: procedures } = await whole.query<{ name: string; args: string[]; types: string[] }>(
    `select proname as name, coalesce(proargnames[1 : pronargs], '{}') as args,
       array(select format_type(type, null) from unnest(proargtypes) as type) as types
     from pg_proc where pronamespace = 'public'::regnamespace and provolatile <> 'v'
       and has_function_privilege('authenticated', oid, 'execute')`,
  )
  const figures = async () => {
    const told: Record<string, string> = {}
    for (const { name, args, types } of procedures) {
      // With several dates the first becomes 2000-01-01 and the rest 2099-12-31, a span around all
      // the data. A single date has `first` equal to `last` and becomes 2099-12-31.
      const [first, last] = [types.indexOf('date'), types.lastIndexOf('date')]
      const given = types.map((type, at) => {
        if (type === 'date') return at === first && first < last ? '2000-01-01' : '2099-12-31'
        // Of a month or a document nothing is asked.
        return type === 'integer' ? (args[at] === 'p_offset' ? 0 : 20) : null
      })
      const call = `select ${name}(${args.map((arg, at) => `${arg} => $${at + 1}`)})::text as answer`
      // A function that fails answers with its error code, which has to stay the same as well.
      const answers = await company.query<{ answer: string }>(call, given).catch(error => [{ answer: error.code }])
      const words = answers.map(({ answer }) => answer).join()
      // Points in time and moments differ from one round to the next, so they are cut out. A date
      // without a time stays and is compared.
      told[name] = words.replace(/\d{4}-\d\d-\d\d[T ][\d:.+]+|"moment": "\d+"/g, '')
    }
    return told
  }
  // Taken before the other companies are filled, so that whatever differs afterwards comes from
  // them.
  const alone = await figures()
  for (const activity of ['retail', 'clinic', 'realestate', 'manufacturing']) {
    await (await newOwner(whole)).query('select demo_seed($1)', [activity])
  }
  expect(await figures()).toEqual(alone)
  await whole.close()
}, 120_000)
