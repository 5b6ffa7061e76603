/*
 * Checks the rules of leases and rent through the database functions that make, end, delete and
 * collect, and through the pages and figures that report on them. One database serves all the
 * tests, while beforeEach makes a new owner with a property, three units and a renter. The helpers
 * read that owner when they are called, so they belong inside a test. A typical test builds terms
 * with lease, sends them with letUnit, reads the instalments with schedule and pays them with
 * collect.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { Lease, LeaseInstalment } from '../../../src/foundation/backend/schema'
import { addMonths, todayISO } from '../../../src/foundation/text/dates'
import type { RealEstateFigures } from '../../../src/industries/realestate/jsonColumns'
import { type RentTerms, rentSchedule } from '../../../src/industries/realestate/rentSchedule'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query("insert into re_properties (id, name) values ($1, 'Tower')", [owner.id])
  // Ids begin with the owner's id, so the same suffixes can be used again for the next owner in
  // the same database. The third unit is inactive, for the case of a unit that can't be let.
  await owner.query(
    `insert into re_units (id, property_id, unit_no, kind, active)
     values ($1 || 'u1', $1, 'A1', 'apartment', true), ($1 || 'u2', $1, 'A2', 'shop', true), ($1 || 'u3', $1, 'A3', 'shop', false)`,
    [owner.id],
  )
  await owner.query("insert into re_tenants (id, name) values ($1 || 'r', 'Noor')", [owner.id])
})
afterAll(() => db.close())

/**
 * The unit and renter are given as suffixes, and one that was not inserted, such as 'x', makes an
 * id that nobody has. The other fields given come last and replace the defaults. A new id is made
 * at each call, so sending the same lease twice means keeping the object.
 */
const lease = ({ unit = 'u1', renter = 'r', ...more }: Record<string, unknown> = {}) => ({
  ...{ id: crypto.randomUUID(), unit_id: `${owner.id}${unit}`, renter_id: `${owner.id}${renter}` },
  ...{ start_date: '2025-01-01', months: 12, monthly_rent: 1000, frequency: 'monthly', ...more },
})
async function letUnit(terms: object, user = owner): Promise<Lease> {
  return (await user.query<{ made: Lease }>('select to_jsonb(create_lease($1)) as made', [terms]))[0].made
}
/**
 * The casts give plain numbers and a date as text, so that rows can be compared with what
 * rentSchedule returns.
 */
const schedule = (lease_id: string) =>
  owner.query<LeaseInstalment>(
    `select id, seq, due_date::text, amount::float8, vat::float8, total::float8, paid_amount::float8
     from re_installments where lease_id = $1 order by seq`,
    [lease_id],
  )
/**
 * The receipt is the id of the payment: the same one again means the same payment sent twice, not
 * another one.
 */
const collect = (receipt: string, installment: string, amount: number, method = 'cash', user = owner) =>
  user.query('select collect_rent($1, $2, $3, $4)', [receipt, installment, amount, method])
const paid = async (id: string) =>
  (
    await owner.query<{ paid: number }>('select paid_amount::float8 as paid from re_installments where id = $1', [id])
  )[0].paid

test.each<[string, RentTerms]>([
  ['each month', { start_date: '2026-01-01', months: 12, monthly_rent: 50, frequency: 'monthly' }],
  [
    'with VAT',
    { start_date: '2026-01-01', months: 12, monthly_rent: 49.99, frequency: 'quarterly', vat_applies: true },
  ],
  ['from the last of a month', { start_date: '2026-01-31', months: 3, monthly_rent: 100.004, frequency: 'monthly' }],
  ['from a leap day', { start_date: '2024-02-29', months: 24, monthly_rent: 333.335, frequency: 'annual' }],
  [
    'with halalas that don’t divide',
    { start_date: '2026-03-30', months: 120, monthly_rent: 33.337, frequency: 'monthly' },
  ],
])('the schedule of rent due %s is the one that the form showed', async (_, terms) => {
  const { id } = await letUnit(lease({ ...terms }))
  // Only the id is left out, since the form can't know it. Order, due dates, amounts, VAT and what
  // is paid must be equal to the last digit.
  const stored = (await schedule(id)).map(({ id: _id, ...instalment }) => instalment)
  expect(stored).toEqual(rentSchedule(terms))
  const [{ whole }] = await owner.query('select sum(amount)::float8 as whole from re_installments')
  // Rounding may not add up over the instalments. At 33.337 for 120 months the whole is 4000.44,
  // while 120 instalments of 33.34 would make 4000.80.
  expect(whole).toBeCloseTo(Math.round(terms.monthly_rent * terms.months * 100) / 100, 6)
})

test('a lease is stored once, with what the registers say', async () => {
  // These labels, the end and the status are sent wrong on purpose. The stored lease takes its
  // names from the registers, and its end from the terms: 12 months from 2025-01-01 last until
  // 2025-12-31.
  const sent = lease({ unit_label: 'X', renter_name: 'X', end_date: '2030-01-01', status: 'ended', tenant_id: 'x' })
  const { tenant_id, ...terms } = sent as Record<string, unknown>
  const made = await letUnit(terms)
  expect(made).toMatchObject({
    ...{ unit_label: 'Tower · A1', renter_name: 'Noor', end_date: '2025-12-31', status: 'active', deposit: 0 },
  })
  // The same id with the same terms is taken as a repeat and adds no second schedule. With another
  // rent it is refused, so a changed lease can't pass for the saved one.
  await letUnit(terms)
  expect(await schedule(made.id)).toHaveLength(12)
  await expect(letUnit({ ...terms, monthly_rent: 1 })).rejects.toThrow('saved_before')
})

// Each case meets a lease of u1 that runs from 2025-01-01 to 2025-12-31, both days included.
// Twelve months from 2024-01-01 end the day before it, but from 2024-01-02 they end on its first
// day. The cases about wrong terms mostly use u2, which is free, so that the overlap isn't what
// refuses them. Ten months don't divide into quarters, and 121 is one more than the longest lease
// in the schedules above.
test.each([
  ['from the last day of another lease', { start_date: '2025-12-31' }, 'unit_leased'],
  ['from the day after', { start_date: '2026-01-01' }, null],
  ['until the day before', { start_date: '2024-01-01' }, null],
  ['until its first day', { start_date: '2024-01-02' }, 'unit_leased'],
  ['within it', { start_date: '2025-03-01', months: 1 }, 'unit_leased'],
  ['that isn’t in use', { unit: 'u3' }, 'unit_gone'],
  ['of somebody else', { unit: 'x' }, 'unit_gone'],
  ['to nobody', { unit: 'u2', renter: 'x' }, 'renter_gone'],
  ['by quarters for ten months', { unit: 'u2', months: 10, frequency: 'quarterly' }, 'lease_uneven'],
  ['by the week', { unit: 'u2', frequency: 'weekly' }, 'lease_uneven'],
  ['for ever', { unit: 'u2', months: 121 }, 'months'],
  ['for no time', { unit: 'u2', months: 0 }, 'months'],
  ['for nothing', { unit: 'u2', monthly_rent: 0 }, 'monthly_rent'],
  ['for less', { unit: 'u2', deposit: -1 }, 'deposit'],
])('a unit is let %s', async (_, terms, refusal) => {
  await letUnit(lease())
  const made = letUnit(lease(terms))
  if (refusal) await expect(made).rejects.toThrow(refusal)
  else expect((await made).status).toBe('active')
})

test('an ended lease frees its unit and keeps its debts; ending it twice is one end', async () => {
  const { id } = await letUnit(lease())
  // The second end passes without an error. After it no other status is accepted, not even one
  // that doesn't exist.
  for (let time = 0; time < 2; time++) await owner.query("select move_lease($1, 'ended')", [id])
  for (const status of ['active', 'cancelled', 'sold']) {
    await expect(owner.query('select move_lease($1, $2)', [id, status])).rejects.toThrow('lease_moved')
  }
  // These are the same unit and dates as before, which would be refused with unit_leased if the
  // ended lease still held the unit.
  await letUnit(lease())
  expect(await schedule(id)).toHaveLength(12)
})

test('each payment counts once, and nobody pays more than he owes', async () => {
  // VAT makes each instalment 1000 + 150 = 1150.
  const { id } = await letUnit(lease({ unit: 'u2', vat_applies: true }))
  const [first, second] = await schedule(id)
  await collect('a', first.id, 500)
  // This repeat must not count, or only 150 would be left and the checks for 650 below would fail.
  // A receipt is bound to its amount and its instalment, so changing either is refused.
  await collect('a', first.id, 500)
  await expect(collect('a', first.id, 400)).rejects.toThrow('saved_before')
  await expect(collect('a', second.id, 500)).rejects.toThrow('saved_before')
  // After 500 of 1150, 650 is owed. NaN is refused as too much because Postgres sorts it above all
  // other numbers, so a check for amounts of zero or less doesn't catch it. Receipt 'b' can be
  // tried again and again, since a refused payment doesn't use it up.
  for (const [amount, method, refusal] of [
    [650.01, 'cash', 'rent_above_owed: المبلغ أكبر من المتبقي، وهو 650.00'],
    [0, 'cash', 'no_rent_amount'],
    [-5, 'cash', 'no_rent_amount'],
    [Number.NaN, 'cash', 'rent_above_owed'],
    [5, 'gold', 'payment_method'],
  ] as const) {
    await expect(collect('b', first.id, amount, method)).rejects.toThrow(refusal)
  }
  // The amount is rounded to 650.00 before it is compared, so the extra 0.004 neither exceeds the
  // debt nor gets stored.
  await collect('c', first.id, 650.004, 'cheque')
  await expect(collect('d', first.id, 1)).rejects.toThrow('rent_settled')
  expect([await paid(first.id), await paid(second.id)]).toEqual([1150, 0])
  // 42501 is the Postgres code for insufficient privilege: even the owner can't write what is paid
  // directly, past the checks in collect_rent.
  await expect(owner.query('update re_installments set paid_amount = 0')).rejects.toMatchObject({ code: '42501' })
})

test('a lease of which rent was collected stays; another goes with its schedule', async () => {
  const [kept, gone] = [await letUnit(lease()), await letUnit(lease({ unit: 'u2' }))]
  const [{ id }] = await schedule(kept.id)
  await collect('a', id, 1)
  await expect(owner.query('select delete_lease($1)', [kept.id])).rejects.toThrow('lease_collected')
  await owner.query('select delete_lease($1)', [gone.id])
  expect(await schedule(gone.id)).toEqual([])
  // The kept lease still ties the unit and the renter, and the units tie the property. Each delete
  // must name its own reason.
  for (const [table, code] of [
    ['re_properties', 'property_has_units'],
    ['re_units', 'unit_has_leases'],
    ['re_tenants', 'renter_has_leases'],
  ]) {
    await expect(owner.query(`delete from ${table}`)).rejects.toThrow(code)
  }
})

test('renters, their leases and their rent are told to nobody without the view, however he asks', async () => {
  const { id } = await letUnit(lease())
  const [{ id: instalment }] = await schedule(id)
  // One asker is in the company and may approve, but lacks the view; the other owns a different
  // company. Both get empty answers to questions instead of errors, also from the functions that
  // build pages and figures.
  const accountant = await newStaff(db, owner, { permissions: { views: ['sales'], approvals: ['finance'] } })
  const stranger = await newOwner(db)
  for (const user of [accountant, stranger]) {
    for (const question of [
      'select id from re_tenants',
      'select id from re_leases',
      'select id from re_installments',
      "select id from jsonb_to_recordset(renters_page() -> 'rows') as row (id text)",
      "select id from jsonb_to_recordset(leases_page() -> 'rows') as row (id text)",
      "select id from jsonb_to_recordset(rent_page('every') -> 'rows') as row (id text)",
      "select 1 where (realestate_figures() ->> 'overdueCount')::int > 0",
    ]) {
      expect(await user.query(question), question).toEqual([])
    }
    // Two refusals are accepted because a user may be stopped by his permissions or by not finding
    // the row; either way nothing is changed.
    await expect(collect('a', instalment, 1, 'cash', user)).rejects.toThrow(/not_allowed|rent_gone/)
    await expect(user.query("select move_lease($1, 'ended')", [id])).rejects.toThrow(/not_allowed|lease_moved/)
    await expect(letUnit(lease({ unit: 'u2' }), user)).rejects.toThrow(/not_allowed|renter_gone/)
    // Whether this fails or does nothing is left open. The count of twelve instalments at the end
    // proves that the lease survived.
    await user.query('select delete_lease($1)', [id]).catch(() => {})
  }
  const reader = await newStaff(db, owner, { permissions: { views: ['realestate'] } })
  expect(await reader.query('select name from re_tenants')).toEqual([{ name: 'Noor' }])
  // The view alone lets a reader see renters, but not take rent.
  await expect(collect('a', instalment, 1, 'cash', reader)).rejects.toMatchObject({ code: '42501' })
  expect(await schedule(id)).toHaveLength(12)
})

test('the figures of today', async () => {
  // Dates are counted from the first of the current month, so the test holds on any day it runs.
  const month = `${todayISO().slice(0, 8)}01`
  const from = (months: number) => addMonths(month, months)
  // Ends within the next weeks; the other unit's begins next month.
  const { id } = await letUnit(lease({ start_date: from(-11) }))
  await letUnit(lease({ unit: 'u2', start_date: from(1), monthly_rent: 7 }))
  // The first lease has twelve instalments, from eleven months ago to this month. One is paid in
  // full and one in part, which leaves eleven open, the last of them due on the first of this
  // month.
  const due = await schedule(id)
  await collect('a', due[0].id, 1000)
  await collect('b', due[1].id, 400)
  const ask = async () =>
    (await owner.query<{ figures: RealEstateFigures }>('select realestate_figures() as figures'))[0].figures
  // An instalment that is due today isn't late yet.
  const late = month === todayISO() ? 10 : 11
  // The inactive unit isn't counted, and the lease that begins next month adds neither to the
  // occupied units nor to the monthly rent. Collected is counted by when money came in: 1000 +
  // 400, though both were due long ago.
  expect(await ask()).toMatchObject({
    ...{ empty: false, units: 2, occupied: 1, contractedMonthly: 1000, dueMonthAmount: 1000, collectedMonth: 1400 },
    ...{ overdueCount: late, overdueAmount: late * 1000 - 400, expiringCount: 1, expiring: [{ renter_name: 'Noor' }] },
  })
  // The longest overdue comes first, with what is left of it after the part payment.
  expect((await ask()).overdueList.map(({ due_date, remaining }) => [due_date, remaining]).slice(0, 2)).toEqual([
    [due[1].due_date, 600],
    [due[2].due_date, 1000],
  ])
  // The lists behind them count the same.
  const listed = async (pages: string) =>
    (await owner.query<{ count: number }>(`select (${pages} ->> 'count')::int as count`))[0].count
  const filters = ['all_open', 'overdue', 'month', 'paid', 'every', 'collected']
  // Two leases make 24 instalments, of which one is settled, so 23 are open. Two have received
  // money, whether in full or in part.
  expect(await Promise.all(filters.map(filter => listed(`rent_page('${filter}')`)))).toEqual([23, late, 1, 1, 24, 2])
  expect(await listed('units_page(p_active => true, p_leased => true)')).toBe(1)
  expect(await listed('units_page(p_active => true, p_leased => false)')).toBe(1)
  expect([await listed('leases_page()'), await listed('leases_page(p_current => true)')]).toEqual([2, 1])
  // Whoever ends a lease reads first what stays open.
  const open = await owner.query<{ count: number; amount: number }>(
    "select sum(open_count)::int as count, sum(open_amount)::float as amount from jsonb_to_recordset(leases_page() -> 'rows') as row (open_count int, open_amount numeric)",
  )
  const left =
    "select sum(remaining)::float as amount from jsonb_to_recordset(rent_page('all_open') -> 'rows') as row (remaining numeric)"
  // Both ways of adding up must agree: 11 × 1000 − 400 from the first lease and 12 × 7 from the
  // second make 10684.
  expect(open).toEqual([{ count: 23, ...(await owner.query<{ amount: number }>(left))[0] }])
})
