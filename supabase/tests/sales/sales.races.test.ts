/*
 * Sets sales, returns, stock counts, closings and cancellations going side by side in one Postgres
 * database and checks the sums afterwards. The helpers send one kind of request for a given user;
 * the tests start many with Promise.all or allSettled and compare totals that would be off if a
 * request were lost or counted twice. Each test makes its own owner and reads back that company's
 * rows alone, so the tests share the database but no figures.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

const TILLS = 16
const SALES = 12 // of each till
const UNITS = 5 // of each sale

const invoice = (id: string, lines: object[]) => ({
  ...{ id, date: '2026-05-02', customer_name: 'Sara', payment_method: 'cash' },
  items: lines.map((line, at) => ({ id: `${at}`, unit_price: 100, ...line })),
})

const unitsFrom = (first: number) => Array.from({ length: UNITS }, (_, at) => first + at + 1)

async function sell(till: User, id: string, units: number[]) {
  const sale = invoice(id, [
    { item_code: 'BAG', qty: 1 },
    { item_code: 'MILK', qty: 3 },
    { item_code: 'PHONE', qty: units.length, serial_no: units.join() },
  ])
  // A page that gets no answer sends it again while the first is still on its way.
  await Promise.all([1, 2].map(() => till.query('select post_invoice($1)', [sale])))
  // Waits for both answers above: it is given nothing but the id, so the invoice has to be stored
  // by then.
  await till.query('select consume_tracked_stock($1)', [id])
}

/** Fails after the sale got its number, which the next one takes. */
const sellInVain = (till: User) =>
  expect(
    till.run(async tx => {
      await tx.query('select post_invoice($1)', [invoice(randomUUID(), [{ item_code: 'BAG', qty: 1 }])])
      // Thrown inside run, so that the whole transaction is undone and the number becomes free
      // again. The list of numbers without gaps at the end depends on it.
      throw new Error('cut off')
    }),
  ).rejects.toThrow('cut off')

const takeBack = (till: User, id: string) =>
  till.query('select post_invoice_note($1)', [
    {
      ...{ id: `back ${id}`, invoice_id: id, type: 'credit', date: '2026-05-02', reason: 'Returned' },
      items: [{ id: '0', qty: 1 }],
    },
  ])

/** Finds one piece more of each item. */
const count = (till: User, items: string[]) =>
  till.query('select from inventory_apply($1)', [items.map(id => ({ id, qty: 1 }))])

/**
 * The days run from 1 to 16 April and the sales are dated 2 May, so no closing refuses a sale. A
 * company has one row of locks, which all these calls write to at once.
 */
const closeEarlierPeriod = (owner: User, day: number) =>
  owner.query(
    `insert into period_locks (locked_through) values (make_date(2026, 4, $1))
     on conflict (tenant_id) do update set locked_through = excluded.locked_through`,
    [day],
  )

test('tills that sell, take back and count the same goods at once lose nothing and count nothing twice', async () => {
  const owner = await newOwner(db)
  await owner.query(
    `insert into inventory (id, code, name, qty, tracking)
     values ('bag', 'BAG', 'Bag', 0, null), ('milk', 'MILK', 'Milk', 0, 'lot'), ('phone', 'PHONE', 'Phone', 0, 'serial')`,
  )
  await owner.query(
    `insert into stock_lots (item_code, lot_no, qty) select 'MILK', lot, 100 from generate_series(1, 20) as lot`,
  )
  await owner.query(
    `insert into stock_serials (item_code, serial_no, status)
     select 'PHONE', unit, 'in_stock' from generate_series(1, $1::int) as unit`,
    [SALES * UNITS],
  )
  const permissions = { views: ['invoices', 'inventory'], approvals: ['finance'] }
  const tills = await Promise.all(Array.from({ length: TILLS }, () => newStaff(db, owner, { permissions })))

  await Promise.all(
    tills.map(async (till, place) => {
      for (let sale = 0; sale < SALES; sale++) {
        const id = `${place}-${sale}`
        await sell(till, id, unitsFrom(sale * UNITS)) // which all tills claim
        // Half of the tills name the items in the opposite order, which would end in deadlocks if
        // the rows were locked in the order they are named.
        await count(till, place % 2 ? ['bag', 'milk', 'phone'] : ['phone', 'milk', 'bag'])
        if (sale % 2) await takeBack(till, id)
        if (sale % 4 === 0) await sellInVain(till)
        if (sale % 8 === 0) await closeEarlierPeriod(owner, place + 1)
      }
    }),
  )

  const sales = TILLS * SALES
  const numbers = (prefix: string, last: number) =>
    Array.from({ length: last }, (_, at) => `${prefix}-${String(at + 1).padStart(6, '0')}`)
  const [found] = await owner.query(
    `select
       (select array_agg(number order by number) from invoices) as invoices,
       (select array_agg(number order by number) from invoice_notes) as notes,
       (select array_agg(qty::int order by id) from inventory) as stock,
       (select sum(amount)::int from cashbox) as cash,
       (select sum(qty)::int from stock_lots) as lots,
       (select count(*)::int from stock_serials where status = 'sold') as units`,
  )
  // Stock is listed as bag, milk, phone. In 192 sales one bag goes out and one is counted in,
  // which leaves the 96 taken back; milk loses 3 and gains 1, so -384; phones lose 5 and gain 1,
  // so -768. Cash is 115 for 9 pieces a sale less the returned bags: 115 * 1632. All tills claim
  // the same 60 serial numbers, so 60 are sold, not 960.
  expect(found).toEqual({
    invoices: numbers('INV', sales),
    notes: numbers('CN', sales / 2),
    stock: [sales / 2, -2 * sales, sales - UNITS * sales],
    cash: 115 * ((4 + UNITS) * sales - sales / 2),
    lots: 20 * 100 - 3 * sales,
    units: SALES * UNITS,
  })
})

test('two sales of the same units, scanned in another order, never wait for each other', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into inventory (code, name, tracking) values ('PHONE', 'Phone', 'serial')")
  await owner.query(
    `insert into stock_serials (item_code, serial_no, status)
     select 'PHONE', unit, 'in_stock' from generate_series(1, 200) as unit`,
  )
  for (let round = 0; round < 10; round++) {
    const units = Array.from({ length: 20 }, (_, at) => `${round * 20 + at + 1}`)
    const sales = [units, units.toReversed()].map((scanned, at) =>
      invoice(`${round} ${at}`, [{ item_code: 'PHONE', qty: 20, serial_no: scanned.join() }]),
    )
    // Posted one after the other, so that the two sales race for nothing but the units.
    for (const sale of sales) await owner.query('select post_invoice($1)', [sale])
    const told = await Promise.all(
      sales.map(({ id }) => owner.query('select consume_tracked_stock($1) as missing', [id])),
    )
    // The first to come gets all 20 and misses none, the other misses all 20. A split such as 7
    // and 13 would mean that both took units at the same time.
    expect(
      told
        .flat()
        .map(({ missing }) => (missing as string[]).length)
        .sort(),
    ).toEqual([0, 20])
  }
})

test('an invoice that two colleagues cancel while a third credits its debit note is taken back once', async () => {
  const owner = await newOwner(db)
  for (let round = 0; round < 10; round++) {
    const id = `cancelled ${round}`
    const note = { invoice_id: id, date: '2026-05-02', reason: 'Typed wrong' }
    const items = [{ id: '0', qty: 1, unit_price: 5000 }]
    await owner.query('select post_invoice($1)', [invoice(id, [{ qty: 1 }])])
    await owner.query('select post_invoice_note($1)', [{ ...note, id: `charge ${id}`, type: 'debit', items }])
    const credit = { ...note, id: `credit ${id}`, type: 'credit', debit_note_id: `charge ${id}`, items }
    // One cancellation has to fail, hence allSettled. How the credit ends is left open: either it
    // or the cancellation takes the debit note back, and the sum below is the same.
    const [first, second] = await Promise.allSettled([
      owner.query('select cancel_invoice($1)', [{ ...note, id: `first ${id}` }]),
      owner.query('select cancel_invoice($1)', [{ ...note, id: `second ${id}` }]),
      owner.query('select post_invoice_note($1)', [credit]),
    ])
    expect([first.status, second.status].sort()).toEqual(['fulfilled', 'rejected'])
  }
  // Four movements a round: 115 and 5750 come in, and both go out once.
  expect(await owner.query(`select sum(amount)::int as cash, count(*)::int as movements from cashbox`)).toEqual([
    { cash: 0, movements: 40 },
  ])
})
