/*
 * Follows one item through a change of its code from A to B. Sales, purchases, an order, a supply
 * setting and a planned order are made under the old code, and the reports must then count them
 * under the new one. Later another item takes the old code, which from then on means that item,
 * while earlier sales still have to come back to the right one.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { todayISO } from '../../../src/foundation/text/dates'
import type { BilledOrder } from '../../../src/inventory/jsonColumns'
import { matchPurchaseOrder } from '../../../src/inventory/match/purchaseMatch'
import { newOwner } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test('an item stays one when it gets another code: what was sold, ordered, planned and received of it counts', async () => {
  const owner = await newOwner(db)
  const call = async (procedure: string, ...values: unknown[]) =>
    (
      await owner.query<{ answer: unknown }>(
        `select to_jsonb(${procedure}(${values.map((_, at) => `$${at + 1}`)})) as answer`,
        values,
      )
    )[0].answer
  const id = (name: string) => `${name}-${owner.id}`
  const goods = (item_code: string, qty: number) => ({
    items: [{ id: 'l', item_code, description: 'Coffee', qty, unit_price: 10, tax_rate: 15 }],
    date: todayISO(),
  })
  await owner.query("insert into inventory (id, code, name, qty) values ($1, 'A', 'Coffee', 100)", [id('coffee')])
  const sell = (code: string, qty: number) =>
    call('post_invoice', {
      ...{ id: id(`sold ${code}`), customer_name: 'Huda', payment_method: 'cash', ...goods(code, qty) },
    })
  const buy = (code: string, qty: number) =>
    call('post_purchase', {
      ...{ id: id(`bought ${code}`), supplier_name: 'Noor', payment_method: 'cash', ...goods(code, qty) },
    })
  const order = { id: id('order'), supplier_name: 'Noor', ...goods('A', 7) }
  await call('save_purchase_order', order)
  // Two advances leave the order sent but not received, so its 7 pieces count as incoming.
  for (const from of ['draft', 'awaiting_approval']) await call('advance_purchase_order', order.id, from)
  await sell('A', 3)
  // Written in lower case on purpose of the test's figures: these 20 must count for item A, or the
  // 30 received below wouldn't add up.
  await buy('a', 20)
  await call('save_supply_params', { item_code: 'A', lead_time_days: 30 })
  await owner.query('select * from draft_planned_orders($1, $2)', [
    id('run'),
    JSON.stringify([{ supplier_name: 'Noor', ...goods('A', 1) }]),
  ])

  await owner.query("update inventory set code = 'B' where code = 'A'")
  await sell('B', 2)
  await buy('B', 10)
  // 3 sold as A and 2 as B make 5.
  expect(await call('supply_figures')).toMatchObject({ items: [{ code: 'B', sold: 5, incoming: 7, planned: true }] })
  expect(await owner.query('select item_code, lead_time_days from supply_params')).toEqual([
    { item_code: 'B', lead_time_days: 30 },
  ])
  expect(await call('product_sales_report')).toMatchObject([{ code: 'B', qty: 5, invoices: 2 }])
  expect(await call('stock_report')).toMatchObject({ code: ['B'], received: [30] })
  // Billed by its code of today, the order is billed whole.
  await call('post_purchase', {
    ...{ id: id('bill'), supplier_name: 'Noor', payment_method: 'cash', po_number: 'PO-000001', ...goods('B', 7) },
  })
  expect(await call('unbilled_orders', ['PO-000001'])).toEqual({})
  const { rows } = (await call('billed_orders')) as { rows: BilledOrder[] }
  // All 7 are billed and none has been received, so this is the one issue expected, and it names
  // the item by its new code.
  expect(matchPurchaseOrder(rows[1]).issues).toMatchObject([{ code: 'billed_before_receipt', item: 'B' }])

  // From now on the old code means the item that took it.
  await owner.query("insert into inventory (code, name) values ('a', 'Milk')")
  // The 3 sold as A no longer count for B, because that code now belongs to the milk. The 2 sold
  // as B remain.
  expect(await call('supply_figures')).toMatchObject({
    items: expect.arrayContaining([expect.objectContaining({ code: 'B', sold: 2 })]),
  })
  // What was sold by it before comes back as what it was.
  const stock = () => owner.query<{ qty: number }>('select name, qty::float from inventory order by name')
  const [coffee, milk] = await stock()
  await call('cancel_invoice', { id: id('back'), invoice_id: id('sold A'), date: todayISO(), reason: 'Mistake' })
  // The 3 go back to the coffee although the invoice says A, and the milk stays as it was.
  expect(await stock()).toEqual([{ ...coffee, qty: coffee.qty + 3 }, milk])
})
