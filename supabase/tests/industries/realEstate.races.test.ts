/*
 * Races several calls for the same unit, instalment or lease, and checks that they end as if they
 * had come one after another. The tests share one database, opened before them and closed after,
 * and build their data with newLandlord, which makes a new owner. The selects without a filter
 * count on an owner seeing only his own rows, so what earlier tests left behind doesn't disturb
 * them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

async function newLandlord() {
  const owner = await newOwner(db)
  await owner.query("insert into re_properties (id, name) values ($1, 'Tower')", [owner.id])
  await owner.query("insert into re_units (id, property_id, unit_no) values ($1, $1, 'A1')", [owner.id])
  await owner.query("insert into re_tenants (id, name) values ($1, 'Noor')", [owner.id])
  // One month, paid monthly, makes one instalment of 100, so the first row is the whole schedule.
  // A refused lease rejects before that row is read, and that rejection is what the races count.
  const letUnit = async (id: string) => {
    const terms = { start_date: '2026-01-01', months: 1, monthly_rent: 100, frequency: 'monthly' }
    await owner.query('select create_lease($1)', [{ id, unit_id: owner.id, renter_id: owner.id, ...terms }])
    return (await owner.query<{ id: string }>('select id from re_installments where lease_id = $1', [id]))[0].id
  }
  return { owner, letUnit }
}
const done = (all: PromiseSettledResult<unknown>[]) => all.filter(({ status }) => status === 'fulfilled').length

test('a unit that several let at the same moment has one renter', async () => {
  const { owner, letUnit } = await newLandlord()
  // The ids differ, so these are six leases for the same month and not one lease sent six times. A
  // second winner would also leave a second instalment.
  expect(done(await Promise.allSettled([1, 2, 3, 4, 5, 6].map(at => letUnit(`${at} ${owner.id}`))))).toBe(1)
  expect(await owner.query('select count(*)::int from re_installments')).toEqual([{ count: 1 }])
})

test('collections at the same moment all count, up to what is owed, and one that is sent again counts once', async () => {
  const { owner, letUnit } = await newLandlord()
  const instalment = await letUnit(owner.id)
  const collect = (receipt: number) =>
    owner.query("select collect_rent($1, $2, 30, 'cash')", [`${receipt} ${owner.id}`, instalment])
  // The repeats of receipts 1 and 2 are answered without an error but add nothing: four calls
  // succeed, and 2 × 30 = 60 is paid.
  expect(done(await Promise.allSettled([1, 1, 2, 2].map(collect)))).toBe(4)
  expect(await owner.query('select paid_amount::int as paid from re_installments')).toEqual([{ paid: 60 }])
  // Of the 100, 40 is still owed. One more 30 fits, and the other three find only 10 left.
  expect(done(await Promise.allSettled([3, 4, 5, 6].map(collect)))).toBe(1)
})

test('a lease is either deleted or collected from', async () => {
  for (let turn = 0; turn < 8; turn++) {
    const { owner, letUnit } = await newLandlord()
    const instalment = await letUnit(owner.id)
    // If the collection comes first, the lease can't be deleted any more; if the deletion does,
    // there is no instalment to collect. Eight turns, each with a new lease, give both orders a
    // chance to occur.
    const both = await Promise.allSettled([
      owner.query("select collect_rent($1, $2, 30, 'cash')", [`receipt ${owner.id}`, instalment]),
      owner.query('select delete_lease($1)', [owner.id]),
    ])
    expect(done(both)).toBe(1)
  }
})
