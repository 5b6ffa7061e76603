/*
 * Fills a company with ten stores and 100,000 past orders, then times what shop servers ask of it
 * over HTTP and what its staff ask through database procedures. The steps build on each other:
 * stores exist before the SQL fills them, and orders are taken in before any are accepted. One
 * counter numbers the new orders, also in the rush at the end, so that each gets its own
 * external_id.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { type TestBackend, testBackend } from '../../backend/testing'
import { fill, newCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

const SHOPS = 10
const PRODUCTS = 5000

/** A company's online stores: one with 5,000 products, and all together with 100,000 orders of years. */
export default async function stores(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  const keys = await openShops(client)
  await sellForYears(backend, owner)

  // Without a body this is a GET, since spreading undefined adds nothing to the options. An answer
  // that isn't ok throws, so that a refusal can't pass for a quick success in the timings.
  const call = async (shop: number, path: string, body?: object) => {
    const response = await fetch(`${backend.url}/functions/v1/ecom-api${path}`, {
      headers: { 'x-api-key': keys[shop] },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
    })
    const answer = await response.json()
    if (!answer.ok) throw new Error(`${path}: ${JSON.stringify(answer)}`)
    return answer
  }
  let orders = 0
  const newOrder = (shop: number) => {
    orders++
    // Listings 1 to 500 exist in each store, so the remainder plus one finds a product in any of
    // them. Order 1 takes 8 to 27; order 71 takes 498, 499, 500 and goes on from 1. Twenty
    // neighbours never meet within 500, so no product comes twice in an order.
    const line = (_: unknown, at: number) => ({ listing_id: `l${shop}-${1 + ((orders * 7 + at) % 500)}`, qty: 1 })
    const customer = { name: `Buyer ${orders}`, phone: '0500000000' }
    return {
      external_id: `N-${orders}`,
      customer,
      currency: 'SAR',
      total: 420,
      items: Array.from({ length: 20 }, line),
    }
  }

  const taken = await timesOf(() => call(0, '/orders', newOrder(0)))
  report('An order of 20 lines, among 100,000, is taken in', usualAndLongest(taken), 'under 30 ms')
  // Where taking them was slow, fewer have arrived than are accepted below.
  while (orders < 30) await call(0, '/orders', newOrder(0))
  const { data: waiting } = await client.from('ecom_orders_in').select('id').like('external_id', 'N-%').throwOnError()
  const left = waiting.map(({ id }) => id)
  const accepted = await timesOf(async () => {
    // Each run accepts another order, so the list must be at least as long as the number of runs;
    // pop gives undefined once it is empty.
    const { data } = await client.rpc('ecom_accept_order', { p_order: left.pop() }).throwOnError()
    if (!data.ok) throw new Error(JSON.stringify(data))
  })
  report('  accepted', usualAndLongest(accepted), 'under 50 ms')

  const catalogue = await timesOf(() => call(0, '/catalog'))
  report('The catalogue of 5,000 products', usualAndLongest(catalogue), 'under 300 ms')
  // Seeded orders below 100 are still received, and store s3 holds those that end in 3, so its
  // filter leaves ten: 3, 13 and so on up to 93. W-77777 is the external_id of exactly one order.
  for (const [name, question] of [
    ['The list of 100,000 orders', {}],
    ['  those of a store that wait', { p_store: 's3', p_status: 'received' }],
    ['  a buyer’s', { p_q: 'رقم 777' }],
    ['  one by its number', { p_q: 'W-77777' }],
  ] as const) {
    // The client sends a query only when it is awaited; the async function makes it a promise that
    // timesOf can wait for.
    const listed = await timesOf(async () => client.rpc('ecom_orders_page', question).throwOnError())
    report(name, usualAndLongest(listed), 'under 300 ms')
  }

  const month = new Date().toISOString().slice(0, 8)
  for (const [name, procedure, question] of [
    ['The overview of 100,000 orders', 'ecom_overview_figures', {}],
    ['  their finance this month', 'ecom_finance_summary', { p_from: `${month}01` }],
    [
      '  the orders that wait for a payout',
      'ecom_money_page',
      { p_list: 'unsettled', p_gateway: 'Tap', p_limit: 2000 },
    ],
    ['  their reports this month', 'ecom_reports', { p_from: `${month}01` }],
  ] as const) {
    const answered = await timesOf(async () => client.rpc(procedure, question).throwOnError())
    report(name, usualAndLongest(answered), 'under 500 ms')
  }
  const ever = await timesOf(async () => client.rpc('ecom_reports', {}).throwOnError())
  report('  their reports of all years', usualAndLongest(ever))

  // The default makes a new order only when none is handed in, so sellAtOnce can pass an earlier
  // one back and have the same external_id sent again.
  await sellAtOnce(report, client, (shop, order = newOrder(shop)) => call(shop, '/orders', order).then(() => order))
  await backend.close()
}

/** Ten stores, and the keys of their servers. */
async function openShops(client: SupabaseClient): Promise<string[]> {
  const keys: string[] = []
  for (let shop = 0; shop < SHOPS; shop++) {
    // The seeding SQL writes the same s0 to s9 as store_id. Keys are gathered one after another,
    // so that keys[3] belongs to s3.
    const id = `s${shop}`
    await client
      .from('ecom_stores')
      .insert({ id, name: `متجر ${shop}`, slug: `shop-${shop}` })
      .throwOnError()
    const p_scopes = ['catalog:read', 'orders:write']
    const made = await client.rpc('ecom_create_key', { p_store: id, p_name: 'Server', p_scopes }).throwOnError()
    keys.push(made.data.key)
  }
  return keys
}

/**
 * The statements read what earlier ones have written: orders give the finance rows, and those give
 * payments and journal entries, so their order matters. Orders lie 15 minutes apart, so 100,000 of
 * them reach back about 1,042 days. The 99 newest still wait and get no finance row. An order is 3
 * × 18.26 = 54.78 net, 8.22 VAT and 63 in total, and its seven journal lines balance at 189 on
 * both sides.
 */
const sellForYears = (backend: TestBackend, owner: string) =>
  fill(
    backend,
    `
    insert into public.inventory (id, tenant_id, code, name, qty, sale_price, cost_price)
    select 'i' || n, '${owner}', 'C' || n, 'صنف رقم ' || n, 100000, 20 + n % 50, 12 from generate_series(1, ${PRODUCTS}) as n;
    -- The first store offers everything, each of the others some of it.
    insert into public.ecom_listings (id, tenant_id, store_id, inventory_id, published, pricing_mode, adjust_kind, adjust_value)
    select 'l' || shop || '-' || n, '${owner}', 's' || shop, 'i' || n, true, 'markup', 'percent', 5
    from generate_series(0, ${SHOPS - 1}) as shop, generate_series(1, ${PRODUCTS}) as n where shop = 0 or n <= 500;
    insert into public.ecom_orders_in (
      id, tenant_id, created_at, store_id, external_id, customer_name, customer_phone, currency, declared_total, items,
      status, content_hash)
    select 'o' || n, '${owner}', now() - n * interval '15 minutes', 's' || n % ${SHOPS}, 'W-' || n, 'مشتري رقم ' || n % 40000,
      '05' || 10000000 + n % 40000, 'SAR', 63, jsonb_build_array(jsonb_build_object('listing_id', 'l0-' || 1 + n % 500, 'qty', 3)),
      case when n < 100 then 'received' else 'accepted' end, md5(n::text)
    from generate_series(1, 100000) as n;
    -- Gateways pay out after two weeks.
    insert into public.ecom_order_fin (
      tenant_id, created_at, order_id, store_id, items, goods, net, vat, total, prices_include_vat, paid_amount, pay_status,
      fulfil_status, payment_method, gateway, invoice_id, invoiced_at, settled)
    select
      tenant_id, created_at, id, store_id, jsonb_build_array(jsonb_build_object(
        'item_code', 'C' || right(external_id, 3), 'description', 'صنف', 'qty', 3, 'unit_price', 18.26, 'tax_rate', 15)),
      '[]', 54.78, 8.22, 63, true, 63, 'paid', 'delivered', 'mada', 'Tap', 'v' || id, created_at,
      case when created_at < now() - interval '14 days' then 63 else 0 end
    from public.ecom_orders_in where tenant_id = '${owner}' and status = 'accepted';
    insert into public.ecom_order_payments (tenant_id, date, order_id, reference, amount, method, fee, held_on, owed_on)
    select tenant_id, created_at::date, order_id, 'a', total, 'mada', 1.5, '1070', '2300'
    from public.ecom_order_fin where tenant_id = '${owner}';
    insert into public.journal_entries (id, tenant_id, entry_date, source, source_id)
    select 'je-' || order_id, tenant_id, created_at::date, 'ecom_order_payments', order_id
    from public.ecom_order_fin where tenant_id = '${owner}';
    insert into public.journal_lines (tenant_id, entry_id, entry_date, entry_source, account, debit, credit)
    select tenant_id, 'je-' || order_id, created_at::date, 'ecom_order_payments', account, debit, credit
    from public.ecom_order_fin, (values
      ('1070', 63, 0), ('2300', 0, 63), ('2300', 63, 0), ('4000', 0, 54.78), ('2100', 0, 8.22), ('1010', 63, 0), ('1070', 0, 63)
    ) as line (account, debit, credit) where tenant_id = '${owner}';`,
  )

type Order = { external_id: string }

/** Twenty orders a second, every tenth of them twice, as a server does that got no answer. */
async function sellAtOnce(
  report: Report,
  client: SupabaseClient,
  send: (shop: number, order?: Order) => Promise<Order>,
): Promise<void> {
  const seconds = 5
  const count = async () =>
    (await client.from('ecom_orders_in').select('*', { count: 'exact', head: true }).throwOnError()).count ?? 0
  const before = await count()
  const sent: Promise<unknown>[] = []
  for (let order = 0; order < seconds * 20; order++) {
    const first = send(order % SHOPS)
    // The answer isn't awaited here, so a slow one doesn't hold up the next order. Orders 0, 10
    // and so on to 90 go out again once they were answered: 110 requests, of which 100 orders are
    // to arrive.
    sent.push(order % 10 === 0 ? first.then(again => send(order % SHOPS, again)) : first)
    await new Promise(resolve => setTimeout(resolve, 50))
  }
  // This is 50 ms after the last order was sent, as the loop pauses after that one too.
  const last = performance.now()
  await Promise.all(sent)
  const waited = Math.round(performance.now() - last)
  const arrived = (await count()) - before
  report(
    'Ten shops send 100 orders in 5 s, ten of them twice',
    `${arrived} arrived, ${waited} ms behind`,
    '100, in time',
  )
}
