/*
 * Checks that the database itself decides who signed a row and when, whatever the client sends.
 * The first test writes a row with false names and dates into each company table as a staff
 * member, then reads back what was stored. The second issues vouchers on a shared login and on an
 * employee's own, and compares the signature returned. Both use one database and create their own
 * owner in it, so neither needs the other's rows.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { newOwner, newStaff, serverOf } from './callers'
import { companyTables, insert, withFiles, withoutTriggers } from './companyTables'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const YESTERYEAR = '2020-01-01'

test('nobody signs for a colleague, dates a row or gives it another id, in any table', async () => {
  const tables = await companyTables(db)
  const owner = await newOwner(db)
  // The id differs from the name, so a stored "Sara" can only have been looked up from the
  // employee and not copied from the login's staff_id.
  const staff_id = `sara ${owner.id}`
  await owner.query("insert into employees (id, name) values ($1, 'Sara')", [staff_id])
  const sara = await newStaff(db, owner, { staff_id, is_admin: true })
  const faults: string[] = []

  await withoutTriggers(db, tables, async () => {
    // Of the triggers that are off here, these two are switched on again, so a row of sample
    // values isn't held up by a table's other triggers while signing and dating still work.
    await db.exec(`do $$
      declare it record;
      begin
        for it in select tgrelid::regclass as stored, tgname from pg_trigger where tgname in ('signed', 'stamped') loop
          execute format('alter table %s enable trigger %I', it.stored, it.tgname);
        end loop;
      end $$`)

    for (const { name, stored, full } of tables) {
      const { rows: columns } = await db.query<{ column: string; type: string }>(
        `select attname as column, atttypid::regtype as type from pg_attribute where attrelid = $1::regclass`,
        [stored],
      )
      // Picks columns by type and by the end of their name. The lookbehinds are anchored at the
      // start: "created_by" matches and "sent_by" doesn't, just as "created_at" matches and
      // "due_at" doesn't.
      const named = (type: string, names: RegExp) =>
        columns.filter(column => column.type === type && names.test(column.column)).map(({ column }) => column)
      // "sent_by" is an employee's id, and what is planned is what people say.
      // Three people for a price are told apart by their ids, which are no names either.
      const signatures = name === 'ecom_price_requests' ? [] : named('text', /(?<!^sent)_by$|^author$/)
      const moments = named('timestamp with time zone', /(?<!^starts|^due|^expires)_at$/)
      // Later spreads win, so the false names and dates replace the sample values of the same
      // columns. The fixed id lets the row be found again in every table.
      const forged = {
        ...{ ...full, id: 77, tenant_id: owner.id },
        ...Object.fromEntries(signatures.map(column => [column, 'The owner'])),
        ...Object.fromEntries(moments.map(column => [column, YESTERYEAR])),
      }
      const writes = await sara.query(insert(name, forged)).then(
        () => true,
        () => false,
      )
      // What only procedures write is signed all the same.
      if (!writes) await serverOf(db, sara).query(insert(stored, forged))
      // Reads through the database connection and not as Sara, so her own rights can't hide the
      // row. The id is compared as text because its type may differ between tables.
      const read = async () => {
        const { rows } = await db.query<{ row: Record<string, unknown> }>(
          `select to_jsonb(it) as row from ${stored} as it where tenant_id = $1 and id::text = '77'`,
          [owner.id],
        )
        return rows[0]?.row
      }
      const row = await read()
      for (const column of signatures) if (row[column] !== 'Sara') faults.push(`${name}: ${column} is ${row[column]}`)
      // Dates are checked only where Sara could insert the row herself. For a row that the server
      // wrote, the signature alone counts.
      if (writes) {
        for (const column of moments) if (`${row[column]}`.startsWith(YESTERYEAR)) faults.push(`${name}: ${column}`)
      }
      // An update may be refused with 42501, which is insufficient privilege, or run without
      // effect. If the id did change to 78, read() would find no row 77, and undefined would
      // differ from the old created_at.
      for (const change of ["id = '78'", `created_at = '${YESTERYEAR}'`]) {
        await sara.query(`update ${name} set ${change} where id::text = '77'`).catch(error => {
          if (error.code !== '42501') throw error
        })
        if ((await read())?.created_at !== row.created_at) faults.push(`${name}: ${change}`)
      }
    }
  })
  expect(await withFiles(faults), 'columns that a migration adds later need app.cover_columns').toEqual([])
}, 120_000)

test('on a shared login whoever gave a PIN at the screen signs, and on an own one its employee', async () => {
  const owner = await newOwner(db)
  const employ = async (name: string, login_pin: string) => {
    const sql = 'insert into employees (name, login_pin) values ($1, $2) returning id'
    return (await owner.query<{ id: string }>(sql, [name, login_pin]))[0].id
  }
  const [sara, omar] = [await employ('Sara', '1234'), await employ('Omar', '')]
  const clerk = await newStaff(db, owner, { staff_id: omar, permissions: { views: ['treasury_bank'] } })
  // The headers are set anew on each call, so an employee named in one call doesn't carry over to
  // the next. The name sent has spaces around it, yet "The owner" is expected without them.
  const issue = async (atScreen?: string, by = owner) => {
    by.caller.headers = atScreen ? { 'x-employee': atScreen } : undefined
    const voucher = {
      kind: 'receipt',
      date: '2026-05-01',
      party_name: 'Noor',
      amount: 5,
      method: 'cash',
      purpose: 'Tea',
    }
    const [{ signed }] = await by.query("select issue_voucher($1) -> 'voucher' ->> 'created_by' as signed", [
      { ...voucher, id: crypto.randomUUID(), created_by: ' The owner ' },
    ])
    return signed
  }
  expect(await issue()).toBe('The owner')
  // Her id alone proves nothing, and neither does a PIN that she gave elsewhere.
  expect(await issue(sara)).toBe('The owner')
  await owner.query("select staff_gate_verify_pin($1, '1234')", [sara])
  expect(await issue(sara)).toBe('Sara')
  // The PIN counts for the session in which it was given. With another session_id the same header
  // no longer makes Sara the signer, and the old value is put back for the calls that follow.
  const { session_id } = owner.caller.claims
  owner.caller.claims.session_id = 'another'
  expect(await issue(sara)).toBe('The owner')
  owner.caller.claims.session_id = session_id
  // Nobody unlocks anything as an employee without a PIN, or as somebody else on a login of his own.
  expect(await issue(omar)).toBe('The owner')
  // The clerk's login belongs to Omar, so his name is signed even though the header names Sara,
  // whose PIN was accepted on the owner's login.
  expect(await issue(sara, clerk)).toBe('Omar')
})
