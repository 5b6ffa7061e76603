/*
 * Asks the database itself which documents it takes: how it numbers them, what it refuses in a
 * closed period, and how it keeps companies and ids apart. One database serves all tests here, but
 * each test starts with a new owner, and so with a company of its own that no other test has
 * touched. Most documents are written through server, which keeps the owner's claims under the
 * role service_role, while questions of rights are put as the owner, staff or a stranger.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { newOwner, newStaff, serverOf, type User } from './callers'

let db: PGlite
let owner: User
let server: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  server = serverOf(db, owner)
})
afterAll(() => db.close())

/**
 * A number of null is printed as the SQL null, which leaves the numbering to the database; a given
 * one is put in quotes.
 */
const invoice = (number: string | null = null, date = '2026-05-01') =>
  `insert into invoices (number, date, customer_name, items, total)
   values (${number && `'${number}'`}, '${date}', 'C', '[]', 1) returning number`
/**
 * No test stores an invoice 'i': a note gets its number without it.
 */
const note = (type: string, date = '2026-05-01') =>
  `insert into invoice_notes (invoice_id, type, date, reason, items, total)
   values ('i', '${type}', '${date}', 'Returned', '[]', 1) returning number`

test('documents are numbered by company and kind, without gaps and without repeats', async () => {
  expect(await owner.query('select document_numbering_enabled() as on')).toEqual([{ on: true }])
  expect(await server.query(invoice())).toEqual([{ number: 'INV-000001' }])
  // A document that wasn't stored leaves its number to the next one.
  await expect(
    server.run(async tx => {
      // These two use up 2 and 3 until the error rolls them back, and the counter has to go back
      // with them. A Postgres sequence wouldn't do that, and would leave a gap.
      await tx.query(invoice())
      await tx.query(invoice())
      throw new Error('given up')
    }),
  ).rejects.toThrow('given up')
  // A number that is sent along moves the counter too, or the next invoice would be given 2 again.
  // Sending one that is in use breaks a unique constraint, which is code 23505.
  await server.query(invoice('INV-000002'))
  expect(await server.query(invoice())).toEqual([{ number: 'INV-000003' }])
  await expect(server.query(invoice('INV-000003'))).rejects.toMatchObject({ code: '23505' })

  expect(await server.query(note('credit'))).toEqual([{ number: 'CN-000001' }])
  expect(await server.query(note('debit'))).toEqual([{ number: 'DN-000001' }])
  expect(await serverOf(db, await newOwner(db)).query(invoice())).toEqual([{ number: 'INV-000001' }])
})

test('numbers go on growing after a million documents', async () => {
  await server.query(invoice())
  // The invoice before this makes sure that there is a counter to change. Six digits are only the
  // least width: padding with lpad to six would cut 1000000 down to 100000 and repeat an old
  // number.
  await db.query('update voucher_counters set last = 999999 where tenant_id = $1', [owner.id])
  expect(await server.query(invoice())).toEqual([{ number: 'INV-1000000' }])
})

test('an issued invoice stays as it is, and says so', async () => {
  await server.query(invoice())
  // Code 42501 is a missing privilege, which Postgres checks before it looks for rows. So the
  // update is refused although no invoice has this id.
  await expect(owner.query("update invoices set total = 0 where id = 'none'")).rejects.toMatchObject({ code: '42501' })
  await expect(owner.query('delete from invoices')).rejects.toMatchObject({ code: '42501' })
})

test('a closed period takes no document, loses none, and lets none move in or out', async () => {
  const expense = (date: string) => `insert into expenses (description, amount, date) values ('E', 1, '${date}')`
  const receipt = (date: string) => `insert into cashbox (description, amount, date) values ('R', 1, '${date}')`
  // These rows have to be stored before the lock, which would refuse the two of March. They lie on
  // both sides of its edge: the locked day itself is closed, the day after it open.
  await server.query(expense('2026-03-31'))
  await server.query(expense('2026-04-01'))
  await server.query(receipt('2026-03-31'))
  const lock = (date: string | null) =>
    owner.query(
      `insert into period_locks (tenant_id, locked_through) values ($1, $2)
       on conflict (tenant_id) do update set locked_through = excluded.locked_through`,
      [owner.id, date],
    )
  await lock('2026-03-31')

  // All of these run as the server, so the lock has to hold for the role of procedures as well,
  // not just for pages. The updates cross the edge both ways, from 31 March to 2 April and from 1
  // April to 30 March.
  for (const refused of [
    invoice(null, '2026-03-31'),
    note('credit', '2026-03-31'),
    `insert into purchases (number, date, supplier_name, items, subtotal, vat_total, total, payment_method)
     values ('P', '2026-03-31', 'S', '[]', 1, 0, 1, 'cash')`,
    receipt('2026-03-31'),
    "update cashbox set date = '2026-04-02'",
    expense('2026-01-01'),
    "update expenses set date = '2026-04-02' where date = '2026-03-31'",
    "update expenses set date = '2026-03-30' where date = '2026-04-01'",
    "update expenses set amount = 2 where date = '2026-03-31'",
    "delete from expenses where date = '2026-03-31'",
    "select post_journal_entry('je-x', '2026-03-31', '', 'manual', null, '[]')",
  ]) {
    await expect(server.query(refused), refused).rejects.toThrow('period_locked')
  }
  await server.query(invoice(null, '2026-04-01'))
  await server.query("update expenses set date = '2026-04-02' where date = '2026-04-01'")
  await serverOf(db, await newOwner(db)).query(invoice(null, '2026-03-31'))

  const staff = await newStaff(db, owner, { permissions: { views: ['settings'] } })
  // Being allowed to see the settings isn't enough to open a period again.
  await expect(staff.query('update period_locks set locked_through = null')).rejects.toMatchObject({ code: '42501' })
  await lock(null)
  await server.query("delete from expenses where date = '2026-03-31'")
  // The first lock inserted the row and only the second changed it, so the trail holds one update,
  // with the date that was given up.
  const trail = await owner.query(
    "select changed_fields, old_values, actor_email from audit_log where table_name = 'period_locks' and action = 'UPDATE'",
  )
  expect(trail).toEqual([
    {
      changed_fields: ['locked_through'],
      old_values: { locked_through: '2026-03-31' },
      actor_email: owner.caller.claims.email,
    },
  ])
})

test('a refusal tells nothing of another company', async () => {
  await owner.query("insert into period_locks (locked_through) values ('2026-03-31')")
  // The credit note below asks for 4322, one more than was sold. If the amount were checked before
  // the rights, the refusal would give away something about the total.
  const [sold] = await server.query(`insert into invoices (date, customer_name, items, total)
    values ('2026-05-01', 'C', '[]', 4321) returning id`)
  const [branch] = await owner.query("insert into branches (name) values ('Theirs') returning id")
  // The second stranger has a login to this very company, as an admin even, but an inactive one,
  // which must be worth no more than none.
  for (const stranger of [await newOwner(db), await newStaff(db, owner, { active: false, is_admin: true })]) {
    // Hands back the pending expectation, so that each caller names the refusal it wants. The $1
    // in each statement is the id of the company that is intruded on.
    const plant = (sql: string) => expect(stranger.query(sql, [owner.id]), sql).rejects
    await plant(
      `insert into expenses (tenant_id, description, amount, date) values ($1, 'E', 1, '2026-01-01')`,
    ).toThrow('permission denied')
    await plant(
      `insert into invoice_notes (tenant_id, invoice_id, type, date, reason, items, total)
       values ($1, '${sold.id}', 'credit', '2026-05-01', 'Returned', '[]', 4322)`,
    ).toThrow('permission denied')
    // As if there were no such branch.
    await plant(
      `insert into warehouses (tenant_id, code, name, branch_id) values ($1, 'W', 'W', '${branch.id}')`,
    ).toThrow(/branch_not_in_tenant|not_allowed/)
  }
})

test('a branch of another company is refused by the name that the pages look for', async () => {
  const neighbour = await newOwner(db)
  const [theirs] = await neighbour.query("insert into branches (name) values ('Theirs') returning id")
  const [mine] = await owner.query("insert into branches (name) values ('Mine') returning id, code")
  expect(mine.code).toBe('BR01')
  const warehouse = (code: string, branch: unknown) =>
    owner.query('insert into warehouses (code, name, branch_id) values ($1, $1, $2)', [code, branch])
  await warehouse('W1', mine.id)
  await warehouse('W2', null)
  await expect(warehouse('W3', theirs.id)).rejects.toThrow('branch_not_in_tenant')
  // There is no employee yet, so the update touches no row and has nothing to refuse. The same
  // statement fails below once one exists.
  await expect(owner.query('update employees set branch_id = $1', [theirs.id])).resolves.toEqual([])
  await owner.query("insert into employees (name) values ('E')")
  await expect(owner.query('update employees set branch_id = $1', [theirs.id])).rejects.toThrow('branch_not_in_tenant')
})

test('an id belongs to one document, and holds no "/", whoever sends it', async () => {
  const call = (procedure: string, document: object) => owner.query(`select ${procedure}($1)`, [document])
  const id = (kind: string) => `${kind} ${owner.id}`
  const day = '2026-05-01'
  const unpaid = { id: id('expense'), date: day, amount: 10, description: 'Rent', paid: false }
  const voucher = {
    ...{ id: id('voucher'), kind: 'payment', date: day, party_name: 'Ali', amount: 9, method: 'cash', purpose: 'Tea' },
  }
  await call('post_expense', unpaid)
  await call('issue_voucher', voucher)

  const payment = (id: string) => owner.query("select record_customer_payment($1, 'Noor', 5, 'cash', $2)", [id, day])
  const money = { date: day, description: 'Found', amount: 5, method: 'cash' }
  // Two of these ids extend a stored one with a "/", the third is taken as it stands. Either
  // refusal will do, whichever check comes first.
  for (const taken of [`${unpaid.id}/card`, `${voucher.id}/void`, unpaid.id]) {
    await expect(payment(taken), taken).rejects.toThrow(/bad_id|id_taken/)
    await expect(call('post_cash_movement', { ...money, id: taken }), taken).rejects.toThrow(/bad_id|id_taken/)
  }
  // Also where a page writes the row by itself: the money of an advance bears the id of its request.
  await owner.query("insert into employees (id, name) values ($1, 'Sara')", [id('sara')])
  const ask = (request: string) =>
    owner.query(
      "insert into hr_requests (id, employee_id, type, status, amount) values ($1, $2, 'advance', 'pending_dept', 5)",
      [request, id('sara')],
    )
  // The rule works in both directions: a request can't take the id of an expense, and a payment
  // can't take that of a request.
  await expect(ask(unpaid.id)).rejects.toThrow('id_taken')
  await ask(id('advance'))
  await expect(payment(id('advance'))).rejects.toThrow('id_taken')

  // After all these attempts the expense can still be paid and the voucher voided; a refusal here
  // would fail the test.
  await owner.query("select pay_expense($1, 'cash', $2)", [unpaid.id, day])
  await owner.query("select void_voucher($1, 'Wrong')", [voucher.id])
})

test('every procedure that stores a document under the id that a page sends asks whether it is taken', async () => {
  // Searches the source text of the procedures for inserts into the tables that app.documents
  // lists. A new procedure has to call app.already_stored or app.take_id, or join the list below
  // with its reason. The list is in alphabetical order because the names are sorted before they
  // are compared.
  const { rows } = await db.query<{ proname: string }>(`
    select proname from pg_proc
    where pronamespace = 'public'::regnamespace
      and prosrc ~ ('insert into public\\.(' || (select string_agg(name, '|') from app.documents) || ')\\M')
      and prosrc !~ 'app\\.(already_stored|take_id)\\('`)
  // The order of a quote, a sale of the till and what takes a return or a refund back get their ids here; those
  // of a phone's requests are its own alone.
  expect(rows.map(({ proname }) => proname).sort()).toEqual([
    ...['award_quote', 'ecom_take_back_refund', 'mobile_submit', 'pos_checkout', 'take_back_purchase_return'],
  ])
})
