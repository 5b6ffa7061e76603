import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { runDueJobs } from '../../../backend/jobs'
import { sendQueuedRequests } from '../../../backend/queuedRequests'
import { type TestBackend, testBackend } from '../../../backend/testing'
import { gramPriceFromOunce } from '../../../src/ecommerce/metalPrices'
import { newOwner } from '../../callers'
import { answer, type Play, playMarket } from './marketServer'

let backend: TestBackend
let market: Awaited<ReturnType<typeof playMarket>>
beforeAll(async () => {
  market = await playMarket()
  backend = await testBackend({ functionsDir: market.functionsDir, log: () => {} })
})
beforeEach(async () => {
  Object.assign(market, { ounce: 2000, asked: [], metals: null })
  await backend.db.exec(
    'delete from app.market_calls; delete from app.market_followers; delete from ecom_market_latest; delete from ecom_market_status',
  )
})
afterAll(async () => {
  await backend.close()
  await market.close()
})

const refresh = async (by: SupabaseClient) => (await by.functions.invoke('market-rates', { body: {} })).error
const later = () => backend.db.exec("update app.market_calls set next_at = now() where kind = 'metals'")

/** A jeweller whose prices follow the market. */
async function jeweller(settings = {}) {
  const owner = await backend.owner()
  const store = { name: 'Gold', slug: 'gold', kind: 'jewelry' }
  await owner.from('ecom_stores').insert(store).throwOnError()
  await owner
    .from('ecom_metal_settings')
    .upsert({ feed_enabled: true, ...settings }, { onConflict: 'tenant_id' })
    .throwOnError()
  return {
    owner,
    async pure() {
      const { data } = await owner.from('ecom_metal_current').select('price_per_gram').eq('purity', 24).throwOnError()
      return data[0]?.price_per_gram
    },
    async requests() {
      const { data } = await owner
        .from('ecom_price_requests')
        .select()
        .order('created_at')
        .order('metal')
        .throwOnError()
      return data
    },
  }
}

test('the providers are asked once for all companies, and the one for currencies once an hour', async () => {
  const companies = await Promise.all([backend.owner(), backend.owner(), backend.owner()])
  expect(await Promise.all(companies.map(refresh))).toEqual([null, null, null])
  await later()
  await refresh(companies[0])
  expect(market.asked.sort()).toEqual(['USD', 'XAG', 'XAG', 'XAU', 'XAU'])
  const { data } = await companies[1].from('ecom_market_latest').select('symbol, value').order('symbol').throwOnError()
  expect(data.map(({ symbol, value }) => [symbol, value])).toEqual([
    ['USD_EUR', 0.92],
    ['USD_SAR', 3.75],
    ['USD_USD', 1],
    ['XAG_USD', 25],
    ['XAU_USD', 2000],
  ])
  const forged = await companies[1].from('ecom_market_latest').update({ value: 1 }).eq('symbol', 'XAU_USD')
  expect(forged.error?.code).toBe('42501')
  const stored = await companies[1].rpc('store_market_rates', { p_provider: 'x', p_rates: {}, p_error: null })
  expect(stored.error?.code).toBe('42501')
})

test('a provider that failed is asked again soon, and one that answered is left alone for its hour', async () => {
  const owner = await backend.owner()
  market.metals = response => response.writeHead(500).end()
  await refresh(owner)
  const waits = async () =>
    (
      await backend.db.query<{ kind: string; minutes: number }>(
        'select kind, ceil(extract(epoch from next_at - now()) / 60)::int as minutes from app.market_calls order by kind',
      )
    ).rows
  expect(await waits()).toEqual([
    { kind: 'currencies', minutes: 60 },
    { kind: 'metals', minutes: 1 },
  ])
  await backend.db.exec("select store_market_rates('exchangerate-api.com', '{}', 'HTTP 500', 'currencies')")
  expect(await waits()).toMatchObject([{ minutes: 2 }, { minutes: 1 }])
})

test.each<[string, Play]>([
  ['a price of nothing', answer({ symbol: 'XAU', price: 0 })],
  ['the price of another metal', answer({ symbol: 'XPT', price: 900 })],
  ['a price as a text', answer({ symbol: 'XAU', price: '2000' })],
  ['riyals', answer({ symbol: 'XAU', price: 7500, currency: 'SAR' })],
  ['a page about its holidays', response => response.end('<html>')],
  ['too many requests', response => response.writeHead(429).end()],
  ['nothing, and hangs up', response => response.destroy()],
  ['nothing at all', () => {}],
  ['too late', (response, symbol) => setTimeout(() => market.usual(response, symbol), 2500)],
])('a provider that answers %s changes no rate and holds up no other', async (_, broken) => {
  const { owner, pure } = await jeweller()
  await refresh(owner)
  const before = await pure()
  await backend.db.exec('delete from app.market_calls')
  market.metals = broken
  expect(await refresh(owner)).toBeNull()
  const { data: status } = await owner.from('ecom_market_status').select().order('provider').throwOnError()
  expect(status).toMatchObject([
    { provider: 'exchangerate-api.com', last_error: null },
    { provider: 'gold-api.com', last_error: expect.not.stringContaining('127.0.0.1') },
  ])
  expect(status[1].last_error_at > status[1].last_ok_at).toBe(true)
  const { data: rate } = await owner.from('ecom_market_latest').select('value').eq('symbol', 'XAU_USD').single()
  expect([rate?.value, await pure()]).toEqual([2000, before])
})

test('prices follow the market within the limit, and what jumps waits for two people, once', async () => {
  const { owner, pure, requests } = await jeweller({ premium_pct: 2 })
  await refresh(owner)
  expect(await pure()).toBe(245.953)
  market.ounce = 2200
  await later()
  await refresh(owner)
  expect(await pure()).toBe(270.5483)

  market.ounce = 2200 * 1.4
  for (let run = 0; run < 3; run++) {
    await later()
    await refresh(owner)
  }
  expect(await pure()).toBe(270.5483)
  expect(await requests()).toMatchObject([
    { metal: 'gold', source: 'feed', status: 'pending', jump_ack: true, direction: 'up', requested_by: null },
    { metal: 'silver', source: 'feed', status: 'pending' },
  ])
  const { data: log } = await owner.from('ecom_sync_log').select('action').throwOnError()
  expect(log).toHaveLength(2)

  // It is said once a day that this isn't the price.
  const gold = (await requests())[0].id
  await owner.rpc('ecom_reject_price', { p_id: gold, p_reason: 'A wrong quote' }).throwOnError()
  await later()
  await refresh(owner)
  expect(await requests()).toHaveLength(2)
  await backend.db.query("update ecom_price_requests set rejected_at = now() - interval '1 day' where id = $1", [gold])
  await later()
  await refresh(owner)
  expect((await requests()).map(({ status }) => status).sort()).toEqual(['pending', 'pending', 'rejected'])

  // Once the market is back, nobody has to decide any more, and orders go on.
  market.ounce = 2210
  await later()
  await refresh(owner)
  expect((await requests()).map(({ status }) => status).sort()).toEqual(['expired', 'expired', 'rejected'])
  expect(await pure()).toBe(271.7781)
})

test('the address to call every hour is known from the first store on', async () => {
  await backend.db.exec('delete from app.service_address')
  const company = await newOwner(backend.db)
  company.caller.claims.iss = 'https://shop.example.com/auth/v1'
  await company.query("insert into ecom_stores (name, slug) values ('Shop', 'shop')")
  const { rows } = await backend.db.query('select url from app.service_address')
  expect(rows).toEqual([{ url: 'https://shop.example.com' }])
})

test('every hour the prices of all companies follow by themselves, but never an old rate', async () => {
  const companies = [await jeweller(), await jeweller({ sar_peg: 4 }), await jeweller({ feed_enabled: false })]
  await backend.db.query('select functions_are_at($1)', [backend.url])
  const passAnHour = async () => {
    await backend.db.exec(
      "update cron.job set active = jobname = 'market-rates', scheduled_at = now() - interval '1 hour'; delete from cron.job_run_details; delete from app.market_calls; delete from app.market_followers",
    )
    await runDueJobs(backend.db)
    await sendQueuedRequests(backend.db)
  }
  const prices = () => Promise.all(companies.map(({ pure }) => pure()))
  await passAnHour()
  const first = [gramPriceFromOunce(2000), gramPriceFromOunce(2000, 4), undefined]
  expect(await prices()).toEqual(first)

  await backend.db.exec("update ecom_market_latest set value = 2100, fetched_at = now() - interval '181 minutes'")
  market.metals = response => response.writeHead(503).end()
  await passAnHour()
  expect(await prices()).toEqual(first)
})
