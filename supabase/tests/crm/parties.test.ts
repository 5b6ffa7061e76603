/*
 * Checks that a document which names a customer, supplier or employee ends up with the right
 * party's id. The places to try come from app.party_columns, and the setup switches off the other
 * triggers of those tables before a test runs. The cases are written once, against a Register that
 * changes parties and a Names function that writes a document, and then run for each place and
 * kind of party. One counter supplies the ids for parties and documents alike.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, serverOf, type User } from '../../callers'
import { companyTables, type Table } from '../../companyTables'

let db: PGlite
let tables: Table[]
/**
 * Says which columns of a table hold the party's id and name. party_kind is the kind itself, such
 * as customer, or, if it begins with party_, the column in which each row states its kind.
 */
interface Place {
  table_name: string
  party_kind: string
  id_column: string
  name_column: string
}
let places: Place[]
beforeAll(async () => {
  db = await testDatabase()
  places = (await db.query<Place>('select * from app.party_columns order by table_name')).rows
  tables = await companyTables(db)
  // Only whom a row means is tried here; what else a table holds about it, other tests do.
  const { rows } = await db.query<{ stored: string; name: string }>(
    `select tgrelid::regclass::text as stored, tgname as name from pg_trigger
     where not tgisinternal and tgrelid = any (select coalesce(to_regclass('app.' || table_name), to_regclass('public.' || table_name))
       from app.party_columns) and tgname !~ '^(account_|about_)'`,
  )
  // Triggers whose names begin with account_ or about_ stay on, and so do the internal ones that
  // keep foreign keys. A table is looked up in app first and in public if app has none of that
  // name.
  for (const { stored, name } of rows) await db.exec(`alter table ${stored} disable trigger "${name}"`)
})
afterAll(() => db.close())

/** Whose names these columns hold goes by something else. */
const OTHERS: Record<string, string> = {
  ecom_orders_in: 'whoever buys in an online store is known by the order',
  platform_invoices: 'the operators’ own customers',
  shipments: 'either a customer or a supplier, as a note for the carrier',
}

test('every document that names a customer, a supplier or an employee keeps the id', async () => {
  const { rows } = await db.query<{ table: string; column: string }>(
    `select relname as table, attname as column from pg_attribute join pg_class on pg_class.oid = attrelid
     where relkind = 'r' and relnamespace in ('public'::regnamespace, 'app'::regnamespace)
       and attname in ('customer_name', 'supplier_name', 'party_name', 'employee_name', 'custodian_name')
       and not exists (select from app.party_columns where table_name = relname and name_column = attname)
       and not exists ( -- chosen by the id, which brings the name along
         select from pg_attribute as id where id.attrelid = pg_class.oid and id.attname = 'employee_id')`,
  )
  // The found tables are sorted but the keys of OTHERS are not, so OTHERS has to be kept in
  // alphabetical order. A new table with such a name column fails here until it is listed in
  // app.party_columns, gets an employee_id, or is entered in OTHERS with a reason.
  expect(rows.map(({ table }) => table).sort()).toEqual(Object.keys(OTHERS))
})

const AMAL = 'شركة الأمل'
/**
 * It never starts over, since rows of earlier cases stay in the database and a reused id would
 * collide.
 */
let ids = 0

interface Register {
  add: (name: string, values?: object) => Promise<string>
  rename: (id: string, name: string) => Promise<unknown>
  remove: (id: string) => Promise<unknown>
}

/**
 * The table is the kind with an s, so customer leads to customers. The row carries its tenant_id
 * itself.
 */
function registerOf(owner: User, kind: string): Register {
  const table = `${kind}s`
  const server = serverOf(db, owner)
  return {
    async add(name, values = {}) {
      const row = { id: `${kind} ${++ids}`, tenant_id: owner.id, name, ...values }
      // jsonb_populate_record gives null for columns the row doesn't mention, so their defaults
      // don't apply and created_at has to be supplied. It grows by a second with each id, which
      // makes the party added first the older one.
      await server.query(`insert into ${table} select * from jsonb_populate_record(null::${table}, $1)`, [
        { created_at: new Date(Date.UTC(2026, 0, 1) + ids * 1000), ...row },
      ])
      return row.id
    },
    rename: (id, name) => server.query(`update ${table} set name = $2 where id = $1`, [id, name]),
    remove: id => server.query(`delete from ${table} where id = $1`, [id]),
  }
}

/**
 * Writes a document with this name, and this id if given, and returns the id that was stored, or
 * null if nobody was found.
 */
type Names = (name: string, id?: string) => Promise<string | null>

/** What happens, and who of those named first, second … each document then belongs to. */
const CASES: Record<string, (register: Register, names: Names, isEmployee: boolean) => Promise<void>> = {
  async 'spelled in other letters, with marks and blanks that nobody sees'(register, names) {
    const amal = await register.add(AMAL)
    for (const name of ['شركة الامل', 'شركه  الأمل', `\u200f${AMAL}\u00a0`, 'شركة\tالأمل'])
      expect(await names(name), name).toBe(amal)
    // A longer name that merely begins the same is somebody else, so no id is stored.
    expect(await names('شركة الأمل للتجارة')).toBeNull()
  },
  async 'in another case'(register, names) {
    const noor = await register.add('Noor Trading')
    expect(await names(' NOOR  trading')).toBe(noor)
  },
  async 'two of one name'(register, names) {
    // The name alone leads to the older of the two, while an id that comes with the document
    // decides between them.
    const [first, second] = [await register.add('محمد'), await register.add('محمد')]
    expect([await names('محمد'), await names('محمد', second), await names('محمد', first)]).toEqual([
      first,
      second,
      first,
    ])
  },
  async 'renamed, while another one takes the former name'(register, names, isEmployee) {
    const noor = await register.add('Noor')
    await register.rename(noor, 'Noor Trading')
    // A former name still leads to the renamed party as long as nobody else bears it. For
    // employees nothing is expected at this point.
    if (!isEmployee) expect(await names('Noor')).toBe(noor)
    const other = await register.add('Noor')
    // Whoever bears the name now goes before the one who used to.
    expect([await names('Noor'), await names('Noor Trading')]).toEqual([other, noor])
  },
  async 'gone from the register, and back'(register, names, isEmployee) {
    const noor = await register.add('Noor')
    await register.remove(noor)
    // Nobody inherits what a former colleague of his name was paid.
    expect(await names('Noor')).toBe(isEmployee ? null : noor)
    const again = await register.add('Noor')
    expect(await names('noor')).toBe(again)
  },
  async 'the id of another company’s'(register, names) {
    // The stranger is entered as a customer whatever kind is being tried. His id must give way to
    // the party of that name in the document's own company.
    const stranger = await registerOf(await newOwner(db), 'customer').add('Noor')
    const own = await register.add('Noor')
    expect(await names('Noor', stranger)).toBe(own)
  },
}

test.each(Object.entries(CASES))('all documents of somebody are one party’s: %s', async (_, happens) => {
  for (const { table_name, party_kind, id_column, name_column } of places) {
    // A table that states the kind in a column is tried for customers and again for suppliers.
    const varies = party_kind.startsWith('party_')
    const { stored, full } = tables.find(({ name }) => name === table_name)!
    for (const kind of varies ? ['customer', 'supplier'] : [party_kind]) {
      // A new company for each round leaves no parties of an earlier case to be found by the same
      // names.
      const owner = await newOwner(db)
      const names: Names = async (name, id) => {
        // Each x becomes a value of its own, such as x12 and then x13, because a case writes
        // several documents and a column that must be unique would refuse the second.
        const filled = Object.entries(full).map(([column, value]) => [column, value === 'x' ? `x${++ids}` : value])
        const given = { [id_column]: id ?? null, [name_column]: name, ...(varies && { [party_kind]: kind }) }
        const direction = kind === 'customer' ? 'in' : 'out' // of a cheque
        // A table whose sample id is all digits gets a bare number, the others get text.
        const number = /^\d+$/.test(full.id) ? ++ids : `row ${++ids}`
        // Later entries win, so the name and id under trial replace the sample's values. Keys for
        // which the table has no column, such as direction outside cheques, are dropped by
        // jsonb_populate_record.
        const row = {
          ...Object.fromEntries(filled),
          ...given,
          direction,
          id: number,
          tenant_id: owner.id,
          customer_code: '',
        }
        const { rows } = await db.query<{ party: string | null }>(
          `insert into ${stored} (${Object.keys(full)}) select ${Object.keys(full)} from jsonb_populate_record(null::${stored}, $1)
           returning ${id_column} as party`,
          [row],
        )
        return rows[0].party
      }
      // One test walks through all places, so the table and kind are put before the message. The
      // original error stays as the cause.
      await happens(registerOf(owner, kind), names, kind === 'employee').catch(error => {
        throw new Error(`${table_name} (${kind}): ${error.message}`, { cause: error })
      })
    }
  }
})

test('nobody takes a colleague’s name or number by a grant for the directory', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into employees (id, name) values ($1, 'Sara'), ($2, 'Huda')", [
    `s${owner.id}`,
    `h${owner.id}`,
  ])
  const permissions = { grants: ['shared_services.directory.edit'] }
  // staff_id ties the user to the employee row, so it is her own row that she edits below.
  const sara = await newStaff(db, owner, { staff_id: `s${owner.id}`, permissions })
  const change = (column: string, value: string) =>
    sara.query(`update employees set ${column} = $1 where id = $2`, [value, `s${owner.id}`])
  // The grant is enough for the phone, which shows that the two refusals after it concern the
  // columns and not the row.
  await change('phone', '0500000001')
  await expect(change('name', 'Huda')).rejects.toThrow('not_allowed')
  await expect(change('employee_code', 'E-1')).rejects.toThrow('not_allowed')
})
