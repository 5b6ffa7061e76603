/*
 * Checks that calling something off puts a shop's figures back where they belong. Each case opens
 * a fresh shop through openShop, runs its own steps against it, and compares the four numbers from
 * standing with the expected ones. The steps go through the database's procedures, with the till's
 * sale built by the client's own cart and invoice code. The cases share one database, so they rely
 * on newOwner to give each shop its own inventory, debts and cash book.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { PosShift } from '../../../src/foundation/backend/schema'
import { todayISO } from '../../../src/foundation/text/dates'
import { addCartLine, emptyCart, type SaleItem, settlePayment } from '../../../src/pos/offlineOutbox/cart'
import { buildSale } from '../../../src/pos/offlineOutbox/posInvoice'
import { newOwner } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/** A shop with ten bags of 100, two of them sold on credit and one at the till, whose drawer began with 500. */
async function openShop() {
  const owner = await newOwner(db)
  // Numbers the placeholders by position, so two values give `$1,$2` and none gives an empty
  // argument list. The procedure name goes into the SQL text itself, while the values travel as
  // parameters. Wrapping the result in to_jsonb brings a scalar, a record or a document back in
  // the same single column.
  const call = async <Answer>(procedure: string, ...values: unknown[]): Promise<Answer> => {
    const places = values.map((_, at) => `$${at + 1}`)
    const [{ answer }] = await owner.query<{ answer: Answer }>(
      `select to_jsonb(answer) as answer from ${procedure}(${places}) as answer`,
      values,
    )
    return answer
  }
  const id = randomUUID()
  // The two columns after the star carry names that the star has already returned, and the later
  // ones win in the row object. The cart therefore gets the plain integers 10 and 100, whatever
  // form the table's own columns arrive in.
  const [bag] = await owner.query<SaleItem>(
    "insert into inventory (code, name, qty, sale_price) values ('BAG', 'Bag', 10, 100) returning *, 10 as qty, 100 as sale_price",
  )
  const { document: invoice } = await call<{ document: { number: string } }>('post_invoice', {
    ...{ id, date: todayISO(), customer_name: 'Noor', payment_method: 'credit' },
    items: [{ id: 'a', item_code: 'BAG', description: 'Bag', qty: 2, unit_price: 100 }],
  })
  const shift = await call<PosShift>('pos_open_shift', randomUUID(), 'Sami', 500)
  // One bag of 100 comes to 115 with its VAT, paid exactly in cash. The check below also narrows
  // the type, since buildSale needs the settled payment.
  const paid = settlePayment({ total: 115, card: 0, cash: 115 })
  if (!paid.ok) throw new Error(paid.error)
  const place = { shift, cashier: 'Sami', register: null, customers: [], settings: null, numbering: true }
  const sale = buildSale(addCartLine(emptyCart(), bag), paid, place, randomUUID())
  const { invoice: sold } = await call<{ invoice: { id: string; items: { id: string }[] } }>('pos_checkout', sale)
  return { owner, call, invoice: { ...invoice, id }, shift, sold }
}
type Shop = Awaited<ReturnType<typeof openShop>>

/**
 * Returns stock, debts, cash book and expected drawer, in the order that the table below lists
 * them. Untouched, that is 10 - 2 - 1 = 7 bags, 2 × 115 = 230 owed, 115 in the cash book and 500 +
 * 115 = 615 in the drawer. The opening 500 counts in the drawer but not in the cash book. The
 * stock subquery fails if the owner sees more than one inventory row.
 */
async function standing({ owner, call, shift }: Shop) {
  const { expected } = await call<{ expected: number }>('pos_shift_summary', shift.id)
  const [books] = await owner.query<Record<string, number>>(
    `select
       (select qty::float from inventory) as stock,
       (select coalesce(sum(outstanding), 0)::float from app.debts()) as owed,
       (select coalesce(sum(amount), 0)::float from cashbox) as cash`,
  )
  return [books.stock, books.owed, books.cash, expected]
}

const order = { customer_name: 'Noor', lines: [{ id: 'a', description: 'Bag', qty: 10, unit_price: 100 }] }
/**
 * Asks for one piece back under a new id, so two calls for the same line are two separate
 * requests.
 */
const asked = (invoice_id: string, line_id: string, shift_id: string | null = null) => ({
  ...{ id: randomUUID(), invoice_id, reason: 'Torn', shift_id, lines: [{ line_id, qty: 1 }] },
})

// Each row holds a name, the expected standing and the steps to run. The first row does nothing
// and so fixes the starting point that full reversals must reach again.
test.each<[string, number[], (shop: Shop) => Promise<unknown>]>([
  ['nothing', [7, 230, 115, 615], async () => {}],
  [
    'money of the wrong customer',
    [7, 230, 115, 615],
    async ({ call }) => {
      await call('record_customer_payment', 'wrong', 'Noor', 100, 'cash', todayISO())
      await call('take_back_payment', 'wrong')
    },
  ],
  [
    'an instalment of the wrong line',
    [7, 230, 115, 615],
    async ({ call, invoice }) => {
      const plan = { customer_name: 'Noor', invoice_number: invoice.number, total: 230, count: 2 }
      await call('create_installment_plan', {
        ...{ id: randomUUID(), ...plan, down_payment: 0, frequency: 'monthly', first_due: todayISO() },
      })
      const { rows } = await call<{ rows: { id: string; remaining: number }[] }>('installments_page')
      await call('collect_installment', 'wrong line', rows[0].id, rows[0].remaining, 115, 'bank')
      await call('take_back_payment', 'wrong line')
    },
  ],
  [
    'an order and its delivery',
    [7, 230, 115, 615],
    async ({ call }) => {
      const id = randomUUID()
      await call('save_sales_order', { ...order, id })
      await call('decide_sales_order', id, true)
      await call('deliver_order', { id: `${id} d`, order_id: id, lines: [{ id: 'a', qty: 10 }] })
      await call('take_back_delivery', `${id} d`)
      await call('decide_sales_order', id, false, 'confirmed')
    },
  ],
  [
    'one of two requests for the same return',
    [8, 115, 115, 615],
    async ({ call, invoice }) => {
      const [first, twice] = [asked(invoice.id, 'a'), asked(invoice.id, 'a')]
      // Both requests are approved before either is completed. Completing one brings back a bag
      // and takes 115 off the 230 owed. Withdrawing the other approval must change nothing
      // further.
      for (const request of [first, twice]) {
        await call('request_sales_return', request)
        await call('decide_sales_return', request.id, true, '')
      }
      await call('complete_sales_return', first.id, '')
      await call('decide_sales_return', twice.id, false, '', 'approved')
    },
  ],
  [
    'a till’s sale, by the office: the drawer still has its cash',
    [8, 230, 0, 615],
    ({ call, sold }) =>
      call('cancel_invoice', { id: randomUUID(), invoice_id: sold.id, reason: 'Torn bag', date: todayISO() }),
  ],
  [
    'a till’s sale, at the till: its drawer pays',
    [8, 230, 0, 500],
    async ({ call, sold, shift }) => {
      // Naming the shift makes its drawer pay the refund, so the expected cash falls from 615 to
      // 500. The office's cancellation above names no shift: the cash book drops to 0 there too,
      // but the drawer still expects 615.
      const request = asked(sold.id, sold.items[0].id, shift.id)
      await call('request_sales_return', request)
      await call('decide_sales_return', request.id, true, '')
      await call('complete_sales_return', request.id, '')
    },
  ],
])('called off: %s', async (_, expected, callOff) => {
  const shop = await openShop()
  await callOff(shop)
  expect(await standing(shop)).toEqual(expected)
})
