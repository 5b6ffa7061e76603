import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import type { PosShift } from '../../../src/foundation/backend/schema'
import { addCartLine, cartTotals, emptyCart, type SaleItem, settlePayment } from '../../../src/pos/offlineOutbox/cart'
import { buildSale } from '../../../src/pos/offlineOutbox/posInvoice'
import { newOwner, newStaff, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

const TILLS = 4
const SALES = 40 // of each till

const item = (code: string, tracking: SaleItem['tracking'] = null): SaleItem => ({
  ...{ id: code, code, name: code, barcode: null, sale_price: 10, qty: 0, tracking, asset_category: null },
})
const GOODS = [item('BAG'), item('CUP'), item('MILK', 'lot')]

function saleOf(shift: PosShift, goods: SaleItem[]) {
  const cart = goods.reduce((filled, sold) => addCartLine(filled, sold), emptyCart())
  const { total } = cartTotals(cart)
  const paid = settlePayment({ total, cash: total - 4, card: 4 })
  if (!paid.ok) throw new Error(paid.error)
  const place = { shift, cashier: shift.cashier_name, customers: [], settings: null, numbering: true }
  return { ...buildSale(cart, paid, place, randomUUID()), offline: true, offline_at: new Date().toISOString() }
}

const openShift = async (user: User, name: string, register: string) =>
  (await user.query<PosShift>('select * from pos_open_shift($1, $2, 0, $3)', [randomUUID(), name, register]))[0]

async function shop() {
  const owner = await newOwner(db)
  const [branch] = await owner.query<{ id: string }>("insert into branches (name) values ('Shop') returning id")
  // Registers added at the same moment don't take each other's number.
  const registers = await Promise.all(
    Array.from({ length: TILLS }, async () => {
      const sql = "insert into pos_registers (name, branch_id) values ('Till', $1) returning id, code"
      return (await owner.query<{ id: string; code: string }>(sql, [branch.id]))[0]
    }),
  )
  expect(new Set(registers.map(({ code }) => code)).size).toBe(TILLS)
  await owner.query(
    `insert into inventory (code, name, sale_price, qty, tracking)
     values ('BAG', 'Bag', 10, 0, null), ('CUP', 'Cup', 10, 0, null), ('MILK', 'Milk', 10, 0, 'lot')`,
  )
  await owner.query(
    "insert into stock_lots (item_code, lot_no, qty) select 'MILK', n, 30 from generate_series(1, 9) as n",
  )
  return { owner, registers }
}

test('tills that sell the same goods at once, each sale sent by two devices, sell each once', async () => {
  const { owner, registers } = await shop()
  const tills = await Promise.all(
    registers.map(async ({ id }, place) => {
      const user = await newStaff(db, owner, { staff_id: `${place}`, permissions: { views: ['pos', 'invoices'] } })
      await owner.query(
        'insert into pos_register_access (register_id, employee_id, employee_name) values ($1, $2, $2)',
        [id, `${place}`],
      )
      return { user, shift: await openShift(user, `Cashier ${place}`, id) }
    }),
  )

  const answers = await Promise.all(
    tills.map(async ({ user, shift }, place) => {
      const numbers: string[] = []
      for (let at = 0; at < SALES; at++) {
        const sale = saleOf(shift, (place + at) % 2 ? GOODS : GOODS.toReversed())
        const send = (device: User) =>
          device.query<{ number: string }>("select pos_checkout($1) -> 'invoice' ->> 'number' as number", [sale])
        // Somebody closes the shift from another device, while sales are still on their way.
        const closing =
          at === SALES / 2 ? owner.query('select pos_close_shift($1, 0)', [shift.id]) : Promise.resolve(undefined)
        const told = await Promise.all([send(user), send(user), send(owner), closing])
        const [first, ...others] = told.slice(0, 3).map(rows => rows?.[0].number)
        expect(others).toEqual([first, first])
        numbers.push(first as string)
      }
      return numbers
    }),
  )

  const sales = TILLS * SALES
  expect(answers.flat().sort()).toEqual(
    Array.from({ length: sales }, (_, at) => `INV-${String(at + 1).padStart(6, '0')}`),
  )
  const [found] = await owner.query(
    `select
       (select count(*)::int from pos_sales) as sales,
       (select array_agg(qty::int) from inventory) as stock,
       (select sum(qty)::int from stock_lots) as lots,
       (select sum(amount)::float from cashbox) as money,
       (select sum(debit)::float from journal_lines where account in ('1000', '1010')) as posted,
       (select array_agg(distinct expected_cash::float) from pos_shifts) as drawers`,
  )
  expect(found).toEqual({
    ...{ sales, stock: [-sales, -sales, -sales], lots: 9 * 30 - sales },
    ...{ money: sales * 34.5, posted: sales * 34.5, drawers: [SALES * 30.5] },
  })
})

test('while a till sells, two managers complete its returns: each is paid once, from its drawer', async () => {
  const { owner, registers } = await shop()
  const manager = await newStaff(db, owner, { permissions: { views: ['invoices'], approvals: ['finance'] } })
  const shift = await openShift(owner, 'Sami', registers[0].id)
  const sell = (goods: SaleItem[]) => owner.query('select pos_checkout($1)', [saleOf(shift, goods)])
  for (const _ of GOODS) await sell(GOODS)
  const sold = await owner.query<{ id: string; line: string }>("select id, items -> 0 ->> 'id' as line from invoices")
  const requests = sold.map(({ id, line }) => ({
    ...{ id: randomUUID(), invoice_id: id, reason: 'Torn', shift_id: shift.id, lines: [{ line_id: line, qty: 1 }] },
  }))
  for (const request of requests) {
    await owner.query('select request_sales_return($1)', [request])
    await owner.query("select decide_sales_return($1, true, 'Owner')", [request.id])
  }
  await Promise.all([
    ...requests.flatMap(({ id }) => [
      owner.query("select pos_complete_return($1, 'Owner', $2)", [id, shift.id]),
      manager.query("select complete_sales_return($1, 'Manager')", [id]),
    ]),
    ...Array.from({ length: 12 }, (_, at) => sell(at % 2 ? GOODS : GOODS.toReversed())),
  ])
  expect(await owner.query('select count(*)::int, sum(amount)::float as back from pos_returns')).toEqual([
    { count: requests.length, back: requests.length * 11.5 },
  ])
})

test('of two cashiers who open a shift on one register at the same moment, one is told of the other', async () => {
  const { owner, registers } = await shop()
  for (const { id } of registers) {
    const told = await Promise.allSettled(['Sami', 'Noor'].map(name => openShift(owner, name, id)))
    expect(told.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
    const refusal = told.find(answer => answer.status === 'rejected')
    expect(refusal?.reason.message).toMatch(/^shift_open: .*(Sami|Noor)/)
  }
})

test('of two approvers who decide on a deposit at the same moment, one is told that it was decided', async () => {
  const { owner, registers } = await shop()
  const other = await newStaff(db, owner, { permissions: { approvals: ['finance'] } })
  for (const { id } of registers) {
    const slip =
      'insert into pos_deposits (register_id, for_date, deposited_on, amount) values ($1, now(), now(), 9) returning id'
    const [deposit] = await owner.query<{ id: string }>(slip, [id])
    const told = await Promise.allSettled(
      [owner, other].map(user =>
        user.query('select pos_decide_deposit($1, $2, $3)', [deposit.id, user === owner, user.id]),
      ),
    )
    expect(told.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
    const winner = told[0].status === 'fulfilled' ? owner : other
    expect(await owner.query('select status, verified_by from pos_deposits where id = $1', [deposit.id])).toEqual([
      {
        status: winner === owner ? 'verified' : 'rejected',
        verified_by: winner === owner ? owner.id : other.caller.claims.email,
      },
    ])
  }
})

test('a late sale of counted goods never waits until a count of others is approved', async () => {
  const { owner, registers } = await shop()
  const shift = await openShift(owner, 'Sami', registers[0].id)
  await db.query(`update inventory set qty = 9, stock_by_warehouse = '{"A": 5, "B": 4}' where tenant_id = $1`, [
    owner.id,
  ])
  const sale = saleOf(shift, [GOODS[0]])
  const sheets = { BAG: randomUUID(), CUP: randomUUID() }
  for (const [code, id] of Object.entries(sheets)) {
    await owner.query('select make_stocktake($1)', [{ id, date: '2026-01-01' }])
    const [{ id: item_id }] = await owner.query<{ id: string }>('select id from inventory where code = $1', [code])
    await owner.query("select count_stock($1, $2, 'Sara')", [id, [{ item_id, known: null, counted_qty: 8 }]])
  }

  let approved: Promise<unknown> | undefined
  await db.transaction(async tx => {
    await tx.query("select from inventory where tenant_id = $1 and code = 'CUP' for update", [owner.id])
    approved = owner.query("select approve_stocktake($1, 'Omar')", [sheets.CUP])
    await new Promise(resolve => setTimeout(resolve, 300))
    await owner.run(async till => {
      await till.query("set local lock_timeout = '2s'")
      await till.query('select pos_checkout($1)', [sale])
    })
  })
  await approved
  const sql = "select code, qty::int from inventory where code <> 'MILK' order by code"
  expect(await owner.query(sql)).toEqual([
    { code: 'BAG', qty: 8 },
    { code: 'CUP', qty: 8 },
  ])
})
