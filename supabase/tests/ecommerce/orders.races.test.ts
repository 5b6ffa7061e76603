import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { todayISO } from '../../../src/foundation/text/dates'
import { newOwner, serverOf } from '../../callers'
import { openShelf } from './onlineOrders'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('colleagues and the store’s server at the same moment: each order, payment and refund counts once', async () => {
  const owner = await newOwner(db)
  const shop = await openShelf(db, owner)
  const cup = await shop.offer(10)
  const key = (await shop.call('ecom_create_key', [shop.store_id, 'Server', ['orders:write'], null])) as unknown as {
    key: string
  }
  const server = serverOf(db, { ...owner, caller: { role: 'service_role', claims: { role: 'service_role' } } })
  const tell = async (action: string, body: object) => {
    const sql = "select store_call(encode(sha256($1::text::bytea), 'hex'), $2, $3) as answer"
    return (await server.query<{ answer: { ok: boolean; duplicate?: boolean } }>(sql, [key.key, action, body]))[0]
      .answer
  }
  const numbers = Array.from({ length: 12 }, (_, at) => `W-${at}`)
  const send = (external_id: string) =>
    tell('order', { external_id, currency: 'SAR', items: [{ listing_id: cup.id, qty: 10 }] })
  const sent = await Promise.all([...numbers, ...numbers].map(send))
  expect(sent.filter(({ ok, duplicate }) => ok && !duplicate)).toHaveLength(12)

  // There are 100 cups, and so ten orders of them, which both colleagues are told are accepted.
  const orders = await owner.query<{ id: string; external_id: string }>('select id, external_id from ecom_orders_in')
  const accepted = await Promise.all([...orders, ...orders].map(({ id }) => shop.call('ecom_accept_order', [id])))
  expect(accepted.filter(({ ok }) => ok)).toHaveLength(2 * 10)
  expect(await shop.stock(cup.inventory_id)).toBe(0)

  const money = await owner.query<{ order_id: string }>('select order_id from ecom_order_fin')
  const pay = (id: string) => {
    const { external_id } = orders.find(order => order.id === id)!
    const payment = { status: 'paid', method: 'card', amount: 100, reference: 'x' }
    return [
      tell('order_status', { external_id, payment }),
      tell('order_status', { external_id, payment }),
      shop.call('ecom_set_payment', [id, 100, 'card', null, 0, 'x']),
      shop.call('ecom_set_fulfilment', [id, 'delivered']),
      shop.call('ecom_set_fulfilment', [id, 'delivered']),
      shop.call('ecom_set_fulfilment', [id, 'cancelled']),
    ]
  }
  await Promise.all(money.flatMap(({ order_id }) => pay(order_id)))
  // Sales credit the same invoices meanwhile.
  const credit = ({ id, items }: { id: string; items: object[] }) => {
    const note = { id: `note ${id}`, type: 'credit', invoice_id: id, date: todayISO(), reason: 'Broken' }
    return owner.query('select post_invoice_note($1)', [{ ...note, items: items.map(line => ({ ...line, qty: 1 })) }])
  }
  const invoices = await owner.query<{ id: string; items: object[] }>('select id, items from invoices')
  const refund = (id: string, press: number) => shop.call('ecom_refund_order', [`${press} ${id}`, id, 60, 'Late', true])
  const [refunds] = await Promise.all([
    Promise.all(money.flatMap(({ order_id }) => [1, 1, 2].map(press => refund(order_id, press)))),
    Promise.all(invoices.map(credit)),
  ])
  expect(refunds.filter(({ error }) => error === 'exceeds_paid').length).toBeGreaterThanOrEqual(10)
  expect(await owner.query('select distinct paid_amount::float, refunded_amount::float from ecom_order_fin')).toEqual([
    { paid_amount: 100, refunded_amount: 60 },
  ])
  expect(await shop.stock(cup.inventory_id)).toBe(100)
  const [{ invoiced }] = await owner.query<{ invoiced: number }>('select count(*)::int as invoiced from invoices')
  const [{ cancelled }] = await owner.query<{ cancelled: number }>(
    "select count(*)::int as cancelled from ecom_order_fin where fulfil_status = 'cancelled'",
  )
  expect(invoiced + cancelled).toBe(10)
  expect((await shop.books()).clearing).toBe(400)
})

test('payouts at the same moment: each order is paid out once, and each reference recorded once', async () => {
  const owner = await newOwner(db)
  const shop = await openShelf(db, owner)
  const { id } = await shop.offer(100)
  const orders: string[] = []
  for (let at = 0; at < 6; at++) {
    const order = await shop.receive({ [id]: 1 })
    await shop.steps(['ecom_accept_order', order], ['ecom_set_payment', order, 100, 'card', 'Tap', 0, 'a'])
    orders.push(order)
  }
  const told = new Set<string>() // what is sent twice is told as recorded twice
  const record = async (ref: string, of: string[]) => {
    const { ok } = await shop.call('ecom_record_settlement', ['Tap', '2026-01-05', 300, 3, 0.45, ref, of])
    if (ok) told.add(ref)
  }
  const [first, second] = [orders.slice(0, 3), orders.slice(2, 5)]
  await Promise.all([
    ...[record('A', first), record('A', first), record('B', [...first].reverse())],
    ...[record('C', second), record('A', orders.slice(5)), record('D', second)],
  ])
  const recorded = await owner.query<{ id: string; covered: number }>(
    'select id, (select count(*)::int from jsonb_object_keys(orders)) as covered from ecom_settlements',
  )
  expect(told.size).toBe(recorded.length)
  const [{ settled, most }] = await owner.query<{ settled: number; most: number }>(
    'select sum(settled)::float as settled, max(settled)::float as most from ecom_order_fin',
  )
  expect([settled, most]).toEqual([100 * recorded.reduce((sum, { covered }) => sum + covered, 0), 100])

  await Promise.all([...recorded, ...recorded].map(one => shop.call('ecom_take_back_settlement', [one.id])))
  expect(await shop.books()).toEqual({ clearing: 600, advances: -600 })
})

test('mistakes that colleagues take back at the same moment are made up for once, also while sales credit the order', async () => {
  const owner = await newOwner(db)
  const shop = await openShelf(db, owner)
  const { id, inventory_id } = await shop.offer(100)
  const orders: string[] = []
  for (const method of ['card', 'card', 'card', 'cod', 'cod', 'cod']) {
    const order = await shop.receive({ [id]: 2 }, { payment: { method } })
    await shop.steps(['ecom_accept_order', order])
    if (method === 'card') await shop.steps(['ecom_set_payment', order, 200, method, 'Tap', 0, 'a'])
    await shop.steps(['ecom_set_fulfilment', order, 'delivered'])
    orders.push(order)
  }
  const [paid, refused] = [orders.slice(0, 3), orders.slice(3)]
  for (const order of paid) await shop.steps(['ecom_refund_order', `r ${order}`, order, 200, 'Mistyped', true])
  await Promise.all([...paid, ...paid].map(order => shop.call('ecom_take_back_refund', [`r ${order}`])))
  expect(await shop.stock(inventory_id)).toBe(88)
  expect((await shop.books()).clearing).toBe(1200)

  const payments = await owner.query<{ id: string }>("select id from ecom_order_payments where reference = 'a'")
  const invoices = await owner.query<{ id: string; items: object[] }>('select id, items from invoices')
  await Promise.all([
    ...[...payments, ...payments].map(payment => shop.call('ecom_take_back_payment', [payment.id])),
    ...[...refused, ...refused].map(order => shop.call('ecom_set_fulfilment', [order, 'cancelled'])),
    ...invoices.map(({ id: invoice_id, items }) => {
      const note = { id: `n ${invoice_id}`, type: 'credit', invoice_id, date: todayISO(), reason: 'Refused' }
      // Too late for one that was cancelled.
      return owner.query('select post_invoice_note($1)', [{ ...note, items }]).catch(() => {})
    }),
  ])
  expect(await shop.books()).toEqual({})
  expect(await shop.stock(inventory_id)).toBe(100)
  expect(await owner.query('select * from app.debts()')).toEqual([])
})
