import { corsHeaders } from '@supabase/supabase-js/cors'
import { dollarRatesOf, ounceOf } from '../../../src/ecommerce/market/marketAnswers.ts'
import { MARKET_PROVIDERS, type MarketKind } from '../../../src/ecommerce/market/marketProviders.ts'
import { clientFor } from '../_shared/serveUsers.ts'

const env = (name: string, usual = ''): string => Deno.env.get(name) || usual
const TIME_LIMIT_MS = Number(env('MARKET_TIME_LIMIT_MS', '10000'))

const service = clientFor('secret')

/**
 * Asks what gold, silver and currencies cost, once for all companies, and lets metal prices follow. Users call it for their
 * company, and the database every hour for all of them. A provider that fails is told beside its rates, and is no failure
 * of the call.
 */
Deno.serve(async request => {
  if (request.method === 'OPTIONS') return new Response(null, { headers: corsHeaders })
  try {
    await service.rpc('functions_are_at', { p_url: env('SUPABASE_URL') }).throwOnError()
    const { data } = await service.rpc('market_calls_due').throwOnError()
    const due: MarketKind[] = data
    await Promise.all(due.map(refresh))
    await followMarket(request.headers.get('authorization'))
    return Response.json({ ok: true }, { headers: corsHeaders })
  } catch (error) {
    console.error(error)
    return Response.json({ error: 'failed' }, { status: 500, headers: corsHeaders })
  }
})

async function refresh(kind: MarketKind): Promise<void> {
  const answer = await (kind === 'metals' ? askForMetals() : askForCurrencies()).then(
    p_rates => ({ p_rates, p_error: null }),
    error => ({ p_rates: {}, p_error: faultOf(error) }),
  )
  await service
    .rpc('store_market_rates', { p_provider: MARKET_PROVIDERS[kind].id, p_kind: kind, ...answer })
    .throwOnError()
}

/** In words that name no address: a key can stand in it, and all companies read them. */
function faultOf(error: unknown): string {
  if (error instanceof ProviderFault) return error.message
  return error instanceof Error && error.name === 'TimeoutError' ? 'no answer' : 'unreachable'
}

class ProviderFault extends Error {}

async function askForMetals(): Promise<Record<string, number>> {
  const base = env('MARKET_METALS_URL', 'https://api.gold-api.com/price')
  const ounce = async (metal: 'XAU' | 'XAG') => {
    const price = ounceOf(metal, await ask(`${base}/${metal}`, env('MARKET_METALS_KEY')))
    if (!price) throw new ProviderFault('unexpected answer')
    return price
  }
  const [gold, silver] = await Promise.all([ounce('XAU'), ounce('XAG')])
  return { XAU_USD: gold, XAG_USD: silver }
}

async function askForCurrencies(): Promise<Record<string, number>> {
  const address = env('MARKET_CURRENCIES_URL', 'https://open.er-api.com/v6/latest/USD')
  const rates = dollarRatesOf(await ask(address, env('MARKET_CURRENCIES_KEY')))
  if (!rates) throw new ProviderFault('unexpected answer')
  return rates
}

async function ask(address: string, key: string): Promise<unknown> {
  const headers: Record<string, string> = key ? { 'x-api-key': key } : {}
  const answer = await fetch(address, { headers, signal: AbortSignal.timeout(TIME_LIMIT_MS) })
  if (!answer.ok) throw new ProviderFault(`HTTP ${answer.status}`)
  const text = await answer.text()
  try {
    return JSON.parse(text)
  } catch {
    throw new ProviderFault('unexpected answer')
  }
}

/** For a user his own company at once; for the database all whose turn has come, so many at a time. */
async function followMarket(authorization: string | null): Promise<void> {
  if (authorization) {
    await clientFor('publishable', { authorization }).rpc('ecom_follow_market').throwOnError()
    return
  }
  let followed: number
  do {
    const { data } = await service.rpc('ecom_follow_market').throwOnError()
    followed = data
  } while (followed > 0)
}
