/*
 * Sets up one store with tracking on, fills it with a million events and 100,000 orders, and times
 * the marketing summary over two periods. Then it sends single events over HTTP, as the page of a
 * shop would. The store's token must be read before that, since each event carries it.
 */
import { testBackend } from '../../backend/testing'
import { fill, newCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/**
 * At 31.5 seconds apart, a million events cover about 365 days. In the SQL, n / 8 is the visit and
 * n % 8 the step in it: n = 8 to 15 are all session1. The last step is a purchase where n is also
 * divisible by 5, as 15 is, which makes one visit in five.
 */
const EVENTS = 1_000_000

/** A year of visitors in online stores: what marketing sees of them, and how long a page waits that tells of one. */
export default async function visitors(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  const shop = { id: `shop ${owner}`, name: 'Shop', slug: 'shop', domain: 'shop.test' }
  await client.from('ecom_stores').insert(shop).throwOnError()
  await client.rpc('ecom_enable_tracking', { p_store: shop.id, p_on: true }).throwOnError()
  const { data: store } = await client
    .from('ecom_stores')
    .select('track_token')
    .eq('id', shop.id)
    .single()
    .throwOnError()
  // Each visit is eight events of one browser, and each browser comes three times.
  await fill(
    backend,
    `
    insert into ecom_track_events (
      tenant_id, created_at, store_id, visitor_id, session_id, event, product_ref, product_name, term, source, campaign,
      device, country)
    select '${owner}', now() - n * interval '31.5 seconds', '${shop.id}', 'visitor' || n / 8 % 42000, 'session' || n / 8,
      (array['pageview', 'pageview', 'product_view', 'product_view', 'product_view', 'search', 'add_to_cart',
        case when n % 5 = 0 then 'purchase' else 'pageview' end])[1 + n % 8],
      case when n % 8 in (2, 3, 4, 6) then 'SKU-' || n % 3001 end, case when n % 8 in (2, 3, 4) then 'منتج رقم ' || n % 3001 end,
      case when n % 8 = 5 then 'كلمة ' || n % 997 end, (array['google', 'instagram', null, 'snapchat'])[1 + n / 8 % 4],
      case when n / 8 % 5 = 0 then 'حملة ' || n / 8 % 12 end, case when n / 8 % 3 > 0 then 'mobile' else 'desktop' end, 'SA'
    from generate_series(1, ${EVENTS}) as n;
    insert into ecom_orders_in (tenant_id, created_at, store_id, external_id, currency, declared_total, items, content_hash)
    select '${owner}', now() - n * interval '5 minutes', '${shop.id}', 'W-' || n, 'SAR', 100, '[]', ''
    from generate_series(1, 100000) as n;`,
  )

  // Days are those of UTC. Today is counted in, so 30 days run from day(-29) to day(0).
  const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10)
  // Gives back a function, since timesOf has to start the query anew for each run.
  const summary = (days: number) => async () =>
    client.rpc('ecom_marketing_summary', { p_store: null, p_from: day(1 - days), p_to: day(0) }).throwOnError()
  report('Visitors of 30 days, of a million events a year', usualAndLongest(await timesOf(summary(30))), 'under 500 ms')
  report('  of 90 days', usualAndLongest(await timesOf(summary(90))), 'under 1 s')

  const event = { token: store?.track_token, event: 'pageview', visitor: 'v', session: 's', device: 'mobile' }
  // The origin is the domain that the store was given above.
  const tell = () =>
    fetch(`${backend.url}/functions/v1/ecom-track/event`, {
      method: 'POST',
      headers: { origin: 'https://shop.test' },
      body: JSON.stringify(event),
    })
  report('  one more event', usualAndLongest(await timesOf(tell)), 'under 10 ms')
  await backend.close()
}
