/*
 * Plays a shop at random and checks its database against a second account kept in memory.
 * openShop() holds that account: goods on the shelves, open papers and what is owed. Its steps
 * call the database procedures and change the memory to match, and do nothing when there is
 * nothing to work on. compare() first settles wrong bills and unbilled orders, then sets
 * quantities, costs, lots, devices and balances against the memory. A step that changes one side
 * without the other shows up there as a difference.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { todayISO } from '../../../src/foundation/text/dates'
import { CHECKS, randomNumbers } from '../../bookkeeping'
import { newOwner } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/** An item as somebody knows it who stands in the warehouse. */
interface Goods {
  id: string
  /**
   * Changes with recode(). Papers point to this object instead of copying the code, so whatever is
   * written later carries the code of that day.
   */
  code: string
  tracking: 'lot' | 'serial' | null
  /** What it always costs; it is sold for twice as much. */
  price: number
  /**
   * Includes what is travelling, as goods on their way still belong to the shop.
   */
  qty: number
  travelling: number
  /** The devices on the shelf. */
  units: string[]
}
/**
 * A line of a bill, order or sale. `of` is the shared object, so a change to the goods is seen by
 * all papers. In a sale, `qty` and `units` shrink as customers bring things back and tell what
 * they still hold.
 */
interface Line {
  id: string
  of: Goods
  qty: number
  units: string[]
}
interface Papers {
  id: string
  number: string
  lines: Line[]
  /** The number of the order that a bill is of. */
  order?: string
  /** Whether some of it came back, after which it isn't cancelled as a whole. */
  isTouched?: boolean
}

/** A shop whose people err: each mistake is taken back at some time, and what they see on the shelves is written down beside the books. */
async function openShop(random: (limit: number) => number) {
  const owner = await newOwner(db)
  const one = <Choice>(choices: readonly Choice[]) => choices[random(choices.length)]
  const call = async <Answer>(procedure: string, ...values: unknown[]): Promise<Answer> => {
    const places = values.map((_, at) => `$${at + 1}`)
    return (await owner.query<{ answer: Answer }>(`select to_jsonb(${procedure}(${places})) as answer`, values))[0]
      .answer
  }

  // Riyadh and Port belong to one branch and Jeddah to another. send() depends on this: goods for
  // Port are there at once, those for Jeddah travel first.
  await owner.query(
    `with made as (insert into branches (name) values ('Riyadh'), ('Jeddah') returning id, name)
     insert into warehouses (code, name, branch_id)
     select code, warehouse, id from made
     join (values (1, 'Riyadh', 'Riyadh'), (2, 'Port', 'Riyadh'), (3, 'Jeddah', 'Jeddah')) as known (code, warehouse, name) using (name)`,
  )
  const goods: Goods[] = []
  for (const [code, tracking, price] of [
    ['MILK', 'lot', 20],
    ['OIL', 'lot', 40],
    ['PHONE', 'serial', 300],
    ['BAG', null, 100],
  ] as const) {
    const id = randomUUID()
    // The name is the first code and isn't changed by recode(), which is why compare() can sort by
    // it.
    await owner.query(
      "insert into inventory (id, code, name, tracking, warehouse, cost_price) values ($1, $2, $2, $3, 'Riyadh', $4)",
      [id, code, tracking, price],
    )
    goods.push({ id, code, tracking, price, qty: 0, travelling: 0, units: [] })
  }

  const bills: Papers[] = []
  const wrongBills: string[] = []
  const orders: Papers[] = []
  const sales: Papers[] = []
  const transfers: { id: string; of: Goods; qty: number }[] = []
  const owed = { suppliers: 0, customers: 0 }
  // Cost with 15% tax: 3 of MILK make 3 × 20 × 1.15 = 69. Sales are at twice the price, so callers
  // double it there to 138.
  const worth = (lines: Line[]) => lines.reduce((sum, { of, qty }) => sum + qty * of.price * 1.15, 0)
  const free = ({ qty, travelling }: Goods) => qty - travelling

  const some = (limit: (of: Goods) => number): Line[] =>
    goods.flatMap(of => {
      // About half of the goods are passed over, the others get 1 to 9, but never more than the
      // limit. The result can be empty, so callers check for that. Goods appear at most once in
      // it, so a limit isn't used up twice.
      const qty = random(2) && Math.min(1 + random(9), limit(of))
      return qty > 0 ? { id: randomUUID(), of, qty, units: [] } : []
    })
  const written = (lines: Line[], times = 1) =>
    lines.map(({ id, of, qty, units }) => ({
      ...{ id, item_code: of.code, description: of.code, qty, unit_price: of.price * times, tax_rate: 15 },
      serial_no: units.join(', '),
    }))
  /** Goods are put on the shelf, and those that are told apart are written down. */
  async function shelve({ of, qty }: Line) {
    // The procedures book the quantity themselves. This raises the remembered one and records the
    // lot or serial numbers, which the shop writes down separately.
    of.qty += qty
    if (of.tracking === 'lot') {
      await owner.query(
        'insert into stock_lots (item_code, lot_no, qty, expiry_date, warehouse) values ($1, $2, $3, $4, $5)',
        [...[of.code, randomUUID(), qty, one(['2999-01-01', '2998-01-01', null]), one(['', 'Riyadh'])]],
      )
    }
    for (let at = 0; of.tracking === 'serial' && at < qty; at++) {
      const serial = randomUUID()
      of.units.push(serial)
      await owner.query("insert into stock_serials (item_code, serial_no, status) values ($1, $2, 'in_stock')", [
        of.code,
        serial,
      ])
    }
  }
  /** Devices that left by another way than a sale. */
  async function strikeOut(of: Goods, qty: number) {
    // splice() forgets the devices and names them for the delete in one go. Lots aren't touched
    // here, though compare() expects their sum to fall too, so the return or stocktake has to
    // lower them.
    if (of.tracking === 'serial')
      await owner.query('delete from stock_serials where serial_no = any ($1)', [of.units.splice(0, qty)])
  }
  const bill = async (lines: Line[], times = 1, order?: string) => {
    const sent = {
      id: randomUUID(),
      supplier_name: 'Noor',
      date: todayISO(),
      payment_method: 'credit',
      po_number: order,
    }
    return (await call<{ document: Papers }>('post_purchase', { ...sent, items: written(lines, times) })).document
  }
  async function billRightly(lines: Line[], order?: string) {
    // The returned document gives id and number. The remembered lines come after it so that they
    // keep their links to the goods.
    bills.push({ ...(await bill(lines, 1, order)), lines, order })
    owed.suppliers += worth(lines)
  }

  const steps = {
    async buy() {
      const lines = some(() => 9)
      if (lines.length === 0) return
      await billRightly(lines)
      for (const line of lines) await shelve(line)
    },
    /** Goods that never came, at ten times their price. */
    async billWrongly() {
      const lines = some(() => 9)
      // Neither the goods nor the debt is remembered, so until it is cancelled this bill makes the
      // books differ from the memory. After that the average cost must be back at the true price.
      if (lines.length) wrongBills.push((await bill(lines, 10)).id)
    },
    async cancelWrongBill() {
      // `|| 1` keeps the limit above zero. On an empty list splice() then gives nothing and the
      // step ends.
      const [id] = wrongBills.splice(random(wrongBills.length || 1), 1)
      if (id) await call('cancel_bill', id, true)
    },
    /** A right one that stood under the wrong name. */
    async billAnew() {
      const wrong = bills.splice(random(bills.length || 1), 1)[0]
      if (!wrong) return
      // The goods stay on the shelf, so quantities in memory don't move and the debt ends where it
      // was. An order number is passed on, so the order has to be billable again after the
      // cancellation.
      await call('cancel_bill', wrong.id, true)
      owed.suppliers -= worth(wrong.lines)
      await billRightly(wrong.lines, wrong.order)
    },
    async order() {
      const lines = some(() => 9)
      if (lines.length === 0) return
      const sent = { id: randomUUID(), supplier_name: 'Noor', date: todayISO(), items: written(lines) }
      const order = await call<Papers>('save_purchase_order', sent)
      // Now and then an item gets a new code between ordering and receipt. The goods must still
      // arrive at the same item.
      if (random(2)) await steps.recode()
      for (const from of ['draft', 'awaiting_approval', 'dispatched'])
        await call('advance_purchase_order', order.id, from)
      // The last advance receives the goods, so they are shelved now. The debt is added later by
      // billOrder(), which for that reason shelves nothing.
      for (const line of lines) await shelve(line)
      orders.push({ ...order, lines })
    },
    async billOrder() {
      const [order] = orders.splice(0, 1)
      if (!order) return
      // Half of the time a bill at ten times the price comes first and is cancelled at once. It
      // must use up nothing of the order and leave no trace in the cost.
      if (random(2)) await call('cancel_bill', (await bill(order.lines, 10, order.number)).id)
      await billRightly(order.lines, order.number)
    },
    async sendBack() {
      // The bill leaves the list for good, so one that was partly returned is neither cancelled
      // nor returned from again.
      const { number, lines } = bills.splice(random(bills.length || 1), 1)[0] ?? { lines: [] }
      const sent = lines.flatMap(line => {
        // Some of the billed goods may have been sold or sent off since, so what is free limits
        // the return as well.
        const qty = Math.min(1 + random(line.qty), free(line.of))
        return qty > 0 ? { ...line, qty } : []
      })
      if (sent.length === 0) return
      const back = {
        id: randomUUID(),
        supplier_name: 'Noor',
        purchase_ref: number,
        date: todayISO(),
        reason: 'Stale',
      }
      // A unit cost of 1 is sent, yet the debt is expected to fall by the full price with tax. The
      // procedure therefore can't go by the cost it is given.
      await call('save_purchase_return', {
        ...back,
        lines: sent.map(({ id, of, qty }) => ({ line_id: id, item_code: of.code, qty, unit_cost: 1 })),
      })
      await call('complete_purchase_return', back.id)
      owed.suppliers -= worth(sent)
      for (const { of, qty } of sent) {
        of.qty -= qty
        await strikeOut(of, qty)
      }
    },
    async sell() {
      // The devices sold move from the goods to the line, so a device is in one place in memory:
      // on the shelf or with a customer. For other goods both lists stay empty.
      const lines = some(free).map(line => ({ ...line, units: line.of.units.splice(0, line.qty) }))
      if (lines.length === 0) return
      const sent = { id: randomUUID(), date: todayISO(), customer_name: 'Huda', payment_method: 'credit' }
      await call('post_invoice', { ...sent, items: written(lines, 2) })
      expect(await call('consume_tracked_stock', sent.id)).toEqual([])
      for (const { of, qty } of lines) of.qty -= qty
      owed.customers += 2 * worth(lines)
      sales.push({ ...sent, number: '', lines })
    },
    async takeBack() {
      const sale = one(sales)
      const line = sale && one(sale.lines)
      if (!line?.qty) return
      const qty = 1 + random(line.qty)
      // About one in three comes back broken. It goes through request, decision and completion
      // without restocking, so the customer owes less but the shelf gains nothing.
      const isBroken = random(3) === 0
      const asked = { id: randomUUID(), invoice_id: sale.id, reason: 'Unwanted' }
      if (isBroken) {
        await call('request_sales_return', { ...asked, restock: 'no', lines: [{ line_id: line.id, qty }] })
        await call('decide_sales_return', asked.id, true, '')
        await call('complete_sales_return', asked.id, '')
      } else {
        const items = [{ id: line.id, qty }]
        await call('post_invoice_note', { ...asked, type: 'credit', date: todayISO(), items })
        line.of.qty += qty
      }
      owed.customers -= 2 * worth([{ ...line, qty }])
      // Lowered before the devices are dealt with, as what remains decides how: if 1 of 3 phones
      // comes back, 2 remain and its status is set by hand; if nothing remains, the database has
      // to know the devices itself.
      line.qty -= qty
      sale.isTouched = true
      const came = line.units.splice(0, qty)
      // Whoever holds one of several devices sees which one it is.
      for (const status of line.qty === 0 ? [] : isBroken ? ['returned'] : ['returned', 'in_stock']) {
        await owner.query('update stock_serials set status = $1 where serial_no = any ($2)', [status, came])
      }
      if (!isBroken) line.of.units.push(...came)
    },
    async cancelSale() {
      const [sale] = sales.splice(random(sales.length || 1), 1)
      const left = sale?.lines.filter(({ qty }) => qty > 0) ?? []
      if (left.length === 0) return
      const note = { id: randomUUID(), invoice_id: sale.id, date: todayISO(), reason: 'Typed wrong' }
      // A sale that was partly returned gets a credit note for the rest. Lines that came back
      // completely are left out of it, and worth() counts them as 0.
      if (sale.isTouched) {
        await call('post_invoice_note', { ...note, type: 'credit', items: left.map(({ id, qty }) => ({ id, qty })) })
      } else await call('cancel_invoice', note)
      owed.customers -= 2 * worth(sale.lines)
      for (const { of, qty, units } of sale.lines) {
        of.qty += qty
        of.units.push(...units)
      }
    },
    async send() {
      const of = one(goods)
      const [{ lying }] = await owner.query<{ lying: Record<string, number> }>(
        'select app.placed_stock(item) as lying from inventory as item where id = $1',
        [of.id],
      )
      // Memory doesn't know which warehouse holds what, so the database is asked what lies in
      // Riyadh. Travelling goods can't be sent again.
      const qty = Math.min(1 + random(5), lying.Riyadh ?? 0, free(of))
      if (qty <= 0) return
      const to_warehouse = one(['Port', 'Jeddah'])
      const transfer = { id: randomUUID(), item_id: of.id, from_warehouse: 'Riyadh', to_warehouse, qty }
      await call('transfer_stock', transfer)
      if (to_warehouse === 'Port') return
      of.travelling += qty
      transfers.push({ ...transfer, of })
    },
    async arrive() {
      const [transfer] = transfers.splice(0, 1)
      if (!transfer) return
      // Either ending takes the goods off the road, and the total stays the same in both cases.
      await call('end_transfer', transfer.id, random(2) === 0, '')
      transfer.of.travelling -= transfer.qty
    },
    async recode() {
      const of = one(goods)
      // Cutting at the dash keeps suffixes from piling up: MILK-417 becomes MILK-5, not
      // MILK-417-5. The first part also keeps codes of different goods apart.
      of.code = `${of.code.split('-')[0]}-${random(1000)}`
      await owner.query('update inventory set code = $1 where id = $2', [of.code, of.id])
    },
    /** One piece was stolen, or turns up again. */
    async count() {
      // Goods of a wrong bill are in the books but not on the shelf. The count would strike them
      // out as missing, and cancelling the bill later would take them out a second time.
      while (wrongBills.length) await steps.cancelWrongBill()
      const of = one(goods)
      const found = free(of) > 0 ? one([1, -1]) : 1
      if (found > 0) await shelve({ id: '', of, qty: 1, units: [] })
      else {
        of.qty -= 1
        await strikeOut(of, 1)
      }
      const id = randomUUID()
      await call('make_stocktake', { id, date: todayISO() })
      await owner.query('select count_stock($1, $2, $3)', [
        id,
        [{ item_id: of.id, counted_qty: free(of), known: null }],
        '',
      ])
      await call('approve_stocktake', id, '')
    },
  }

  /** What the books say, and what people see and remember. */
  async function compare() {
    // These loops change the shop and draw random numbers. A run that compares after each step
    // therefore takes another course than one that compares at the end.
    while (wrongBills.length) await steps.cancelWrongBill()
    while (orders.length) await steps.billOrder()
    const booked = await owner.query(
      `select code, qty::float, round(cost_price, 4)::float as price,
         case tracking when 'lot' then (select coalesce(sum(qty), 0)::float from stock_lots where item_code = code) end as in_lots,
         array(select serial_no from stock_serials where item_code = code and status = 'in_stock' order by 1) as units,
         array(select serial_no from stock_serials where item_code = code and status = 'sold' order by 1) as sold
       from inventory order by name`,
    )
    // Sorting by code matches the query's order by name, as the part before the dash never
    // changes. Travelling goods count in `qty` but not in the lots. Devices that came back broken
    // are in neither list.
    expect(booked).toEqual(
      goods
        .toSorted((a, b) => a.code.localeCompare(b.code))
        .map(of => ({
          ...{ code: of.code, qty: of.qty, price: of.price, in_lots: of.tracking === 'lot' ? free(of) : null },
          units: of.units.toSorted(),
          sold: sales.flatMap(({ lines }) => lines.flatMap(line => (line.of === of ? line.units : []))).toSorted(),
        })),
    )
    const [journal] = await owner.query(
      `select round(sum(credit - debit) filter (where account = '2000'), 2)::float as suppliers,
         round(sum(debit - credit) filter (where account = '1100'), 2)::float as customers from journal_lines`,
    )
    expect(journal.suppliers).toBeCloseTo(owed.suppliers, 4)
    expect(journal.customers).toBeCloseTo(owed.customers, 4)
    // The check's key is the message, so a failure tells which of the comparisons between
    // operations and ledger broke.
    for (const { check_key, operational, ledger } of await owner.query(CHECKS, [null, null])) {
      expect(ledger, `${check_key}`).toBeCloseTo(operational as number, 4)
    }
  }
  return { steps, compare }
}

test.each([1, 2, 3])(
  'whatever people buy, sell, send, count and take back, books and shelves agree (%i)',
  async seed => {
    const random = randomNumbers(seed * 104729)
    const { steps, compare } = await openShop(random)
    const names = Object.keys(steps) as (keyof typeof steps)[]
    const log: string[] = []
    for (let at = 0; at < 250; at++) {
      const name = names[random(names.length)]
      log.push(name)
      try {
        await steps[name]()
        // With EACH set in the environment the first step that breaks something is found, at the
        // price of a slower run.
        if (process.env.EACH) await compare()
      } catch (error) {
        // The last twelve steps go into the message, as the cause often lies before the step that
        // failed. The original error is kept as the cause.
        throw new Error(`${log.slice(-12).join(' ')}: ${error}`, { cause: error })
      }
    }
    await compare()
  },
  120_000,
)
