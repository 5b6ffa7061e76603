/*
 * Follows cheques from being written down to clearing, bouncing or cancelling, and checks what
 * each step does to the cashbox, supplier payments and ledger. `write` inserts a cheque as a given
 * user and `move` changes its status through `move_cheque`; `book` and `left` then read the money
 * as the owner. Their queries have no filter by company and rely on `beforeEach` creating a new
 * owner for each test. Where a test needs a state that users can't reach themselves, it writes
 * through `db` directly.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { CHEQUE_TRANSITIONS } from '../../../src/accounting/cheques/cheques'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

/**
 * The calendar day at UTC+3: the clock is moved three hours ahead before the UTC date is cut off.
 * At 22:30 UTC on 31 January this gives 1 February.
 */
const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
/**
 * `changes` is spread last and so overrides the defaults. Columns and values come from the same
 * object in the same order, which keeps the placeholders aligned.
 */
async function write(by: User, changes: Record<string, unknown> = {}): Promise<string> {
  const cheque = {
    ...{ id: crypto.randomUUID(), direction: 'in', cheque_no: '100', bank_name: 'Rajhi', party_name: 'Noor' },
    ...{ amount: 1000, due_date: '2026-01-31', ...changes },
  }
  await by.query(
    `insert into cheques (${Object.keys(cheque)}) values (${Object.keys(cheque).map((_, at) => `$${at + 1}`)})`,
    Object.values(cheque),
  )
  return cheque.id
}
const move = (by: User, id: string, status: string) => by.query('select move_cheque($1, $2)', [id, status])
const book = () =>
  owner.query(`select description, amount::float, method, ref, to_char(date, 'YYYY-MM-DD') as date from cashbox`)

/**
 * The balances that must agree after a cheque has moved: cashbox, supplier payments, and account
 * 1010 in the ledger. Only the supplier sum falls back to 0, because an incoming cheque has no
 * such rows; the other two are null until something is booked.
 */
const left = async () =>
  (
    await owner.query(
      `select (select sum(amount)::float from cashbox) as money,
         (select coalesce(sum(amount), 0)::float from supplier_payments) as supplier,
         (select sum(debit - credit)::float from journal_lines where account = '1010') as posted`,
    )
  )[0]

test.each([
  ['in', ['deposited', 'cleared'], { description: 'تحصيل من العميل: Noor', amount: 1000, ref: '' }],
  ['out', ['cleared'], { description: 'سداد للمورد: Noor', amount: -1000, ref: 'CHQ 100' }],
])('money moves once, when a cheque %s clears', async (direction, way, paid) => {
  const id = await write(owner, { direction })
  for (const status of way) {
    // Checked before each step, so a deposit alone must not book anything.
    expect(await book()).toEqual([])
    await move(owner, id, status)
    // The same move again must neither fail nor book the money twice.
    await move(owner, id, status)
  }
  // The money carries the day of clearing, not the cheque's due date.
  expect(await book()).toEqual([{ ...paid, method: 'bank', date: today }])
  expect(await owner.query('select amount::int from supplier_payments')).toEqual(
    direction === 'out' ? [{ amount: 1000 }] : [],
  )
  // 42501 is PostgreSQL's code for insufficient privilege: even the owner can't delete a cleared
  // cheque.
  await expect(owner.query('delete from cheques')).rejects.toMatchObject({ code: '42501' })

  // What bounces after it cleared takes its money back, and brings it again when it clears a second time.
  const clerk = await newStaff(db, owner, { permissions: { views: ['treasury_bank'] } })
  // The treasury view is enough to deposit a cheque, but not to take back money that has cleared.
  await expect(move(clerk, id, 'bounced')).rejects.toThrow('not_allowed')
  for (const round of [2, 3]) {
    await move(owner, id, 'bounced')
    await move(owner, id, 'bounced')
    expect(await left()).toEqual({ money: 0, supplier: 0, posted: 0 })
    // An incoming cheque can be deposited again straight after bouncing, while an outgoing one has
    // to return to pending before it clears.
    for (const status of direction === 'in' ? way : ['pending', ...way]) await move(owner, id, status)
    // The first clearing leaves one row, and each round adds one that takes the money back and one
    // that brings it again: 3 rows after round 2, 5 after round 3.
    expect(await book(), `${round}`).toHaveLength(2 * round - 1)
    const supplier = direction === 'out' ? 1000 : 0
    expect(await left()).toEqual({ money: paid.amount, supplier, posted: paid.amount })
  }
})

// The last case uses the default bank `Rajhi`, and the company has an account of that name. Still
// no account is picked, since on an incoming cheque that is the customer's bank. For an own cheque
// the name does count, whatever its case or trailing space.
test.each([
  ['the account that was chosen', ['Rajhi', 'SNB'], { terminal: 'SNB' }, 'SNB'],
  ['the only one', ['SNB'], {}, 'SNB'],
  ['the bank of an own cheque', ['Rajhi', 'SNB'], { direction: 'out', bank_name: 'rajhi ' }, 'Rajhi'],
  ['none, where a customer’s bank says nothing', ['Rajhi', 'SNB'], {}, null],
])('a cheque moves its money on %s', async (_, accounts, cheque, terminal) => {
  await owner.query('insert into bank_accounts (bank_name) select unnest($1::text[])', [accounts])
  const id = await write(owner, cheque)
  // Only the outgoing case sets a direction. The others are incoming and must be deposited before
  // they can clear.
  if (!('direction' in cheque)) await move(owner, id, 'deposited')
  await move(owner, id, 'cleared')
  expect(await owner.query('select terminal from cashbox')).toEqual([{ terminal }])
})

test('a bank account that gets its right name keeps its money, also that of a closed year', async () => {
  await owner.query("insert into bank_accounts (id, bank_name) values ($1, 'Rajhy'), ($2, 'SNB')", [
    `${owner.id}r`,
    `${owner.id}s`,
  ])
  const id = await write(owner, { direction: 'out', terminal: 'Rajhy' })
  await move(owner, id, 'cleared')
  const voucher = { kind: 'payment', party_type: 'other', party_name: 'Noor', purpose: 'Rent', amount: 5, date: today }
  for (const method of ['bank', 'cash']) {
    await owner.query('select issue_voucher($1)', [
      JSON.stringify({ ...voucher, id: `${owner.id}${method}`, method, terminal: 'Rajhy' }),
    ])
  }
  // Puts the old name into the stored correction as well, so the rename has to reach inside the
  // JSON and not just the column.
  await db.query("update cashbox set corrected = jsonb_build_object('terminal', terminal) where tenant_id = $1", [
    owner.id,
  ])
  // Locks everything written so far, including today's rows. The rename must still go through, as
  // it changes no amounts.
  await owner.query('insert into period_locks (locked_through) values ($1)', [today])
  const rename = (name: string, by = owner) =>
    by.query('update bank_accounts set bank_name = $1 where id = $2', [name, `${owner.id}r`])
  await rename('Rajhi')

  const named = (table: string) =>
    owner.query(`select terminal, count(*)::int from ${table} group by terminal order by terminal`)
  expect(
    await owner.query(
      "select distinct terminal from cashbox where method = 'bank' and corrected ->> 'terminal' = terminal",
    ),
  ).toEqual([{ terminal: 'Rajhi' }])
  // A cash box that bears the same name is another place.
  expect(await named('cashbox')).toEqual([
    { terminal: 'Rajhi', count: 2 },
    { terminal: 'Rajhy', count: 1 },
  ])
  expect(await named('cash_vouchers')).toEqual([
    { terminal: 'Rajhi', count: 1 },
    { terminal: 'Rajhy', count: 1 },
  ])
  expect(await named('cheques')).toEqual([{ terminal: 'Rajhi', count: 1 }])
  // `snb` collides with the existing `SNB`, so names are unique regardless of case; 23505 is a
  // unique violation.
  await expect(rename('snb')).rejects.toMatchObject({ code: '23505' })
  await expect(rename('Mine', await newStaff(db, owner, { permissions: { views: ['crm'] } }))).rejects.toThrow()
})

test('a cheque moves only as the page lets it', async () => {
  const statuses = ['pending', 'deposited', 'cleared', 'bounced', 'cancelled']
  const ways = new Set<string>()
  for (const direction of ['in', 'out']) {
    for (const before of statuses) {
      // Two directions with 5 × 4 pairs of different statuses make 40 attempts, each on a cheque
      // with its own number, because number and bank may not repeat.
      for (const after of statuses.filter(status => status !== before)) {
        const id = await write(owner, { direction, cheque_no: `${direction}${before}${after}` })
        // Sets the starting status past the procedure, so pairs are also tried from states that
        // would take several moves to reach.
        await db.query('update cheques set status = $1 where id = $2', [before, id])
        await move(owner, id, after).then(
          () => ways.add(`${direction}: ${before} ${after}`),
          error => expect(String(error)).toContain('cheque_moved'),
        )
      }
    }
  }
  // Flattens the page's table into the same strings, such as `in: pending deposited`. Comparing
  // both sets whole fails when the page offers a move the database refuses, and also when the
  // database allows one the page doesn't offer.
  const known = Object.entries(CHEQUE_TRANSITIONS).flatMap(([direction, moves]) =>
    Object.entries(moves).flatMap(([before, next]) => next.map(after => `${direction}: ${before} ${after}`)),
  )
  expect([...ways].sort()).toEqual(known.sort())
})

test('a cheque whose money can’t be booked hasn’t cleared', async () => {
  const id = await write(owner, { direction: 'out' })
  await owner.query('insert into period_locks (locked_through) values ($1)', [today])
  await expect(move(owner, id, 'cleared')).rejects.toThrow('period_locked')
  // The refusal undoes the whole move: the cheque remains pending and has no status date.
  expect(await owner.query('select status, status_date from cheques')).toEqual([
    { status: 'pending', status_date: null },
  ])
})

test('a cheque is written down once, by its number and bank', async () => {
  await write(owner)
  // The same number is accepted for the other direction, for another bank and without a bank.
  await write(owner, { direction: 'out' })
  await write(owner, { bank_name: 'SNB' })
  await write(owner, { bank_name: null })
  const taken = { code: '23505' }
  // Spaces around the number and bank and the case of the bank's name don't make it a different
  // cheque.
  await expect(write(owner, { cheque_no: ' 100 ', bank_name: ' rajhi' })).rejects.toMatchObject(taken)
  await expect(write(owner, { bank_name: '' })).rejects.toMatchObject(taken)
  await write(await newOwner(db))
  // A positive amount below one halala breaks a check constraint, which is code 23514.
  await expect(write(owner, { cheque_no: '7', amount: 0.004 })).rejects.toMatchObject({ code: '23514' })
})

test('who asks again for a deposit without an answer does not present a cheque anew that a colleague marked as bounced', async () => {
  const id = await write(owner)
  // The last argument is the status the caller believes the cheque has. A repeat that finds it
  // already deposited passes, but one that finds it bounced is refused, although a bounced cheque
  // may otherwise be deposited again.
  const deposit = () => owner.query("select move_cheque($1, 'deposited', null, 'pending')", [id])
  await deposit()
  await deposit()
  await move(owner, id, 'bounced')
  await expect(deposit()).rejects.toThrow('cheque_moved')
  expect(await owner.query('select status from cheques')).toEqual([{ status: 'bounced' }])
})

test('only whoever keeps the money has cheques, and nobody moves one without its procedure', async () => {
  const cashier = await newStaff(db, owner, { permissions: { views: ['treasury_bank'] } })
  const seller = await newStaff(db, owner, { permissions: { views: ['sales'] } })
  const stranger = await newOwner(db)
  const refused = { code: '42501' }
  const id = await write(cashier)
  await expect(write(seller, { cheque_no: '2' })).rejects.toMatchObject(refused)
  await expect(move(seller, id, 'deposited')).rejects.toMatchObject(refused)
  // Another company's owner gets the same answer as for a cheque that has moved on, while the
  // seller of this company is told that the right is missing.
  await expect(move(stranger, id, 'deposited')).rejects.toThrow('cheque_moved')
  await expect(owner.query("update cheques set status = 'cleared'")).rejects.toMatchObject(refused)
  await expect(write(owner, { cheque_no: '3', status: 'cleared' })).rejects.toMatchObject(refused)
  // The party can be corrected while the cheque is pending; once it is deposited, the same update
  // is refused.
  await cashier.query("update cheques set party_name = 'Amal'")
  await move(cashier, id, 'deposited')
  await expect(cashier.query("update cheques set party_name = 'Noor'")).rejects.toMatchObject(refused)
  const other = await write(cashier, { cheque_no: '4' })
  await move(cashier, other, 'cancelled')
  // A cancelled cheque can be deleted, so the seller, who may read cheques but not write them,
  // sees just number 100 below.
  await cashier.query('delete from cheques where id = $1', [other])
  expect(await seller.query('select cheque_no from cheques')).toEqual([{ cheque_no: '100' }])
})
