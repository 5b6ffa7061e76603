import { percentChange, percentOf } from '../../foundation/charts/series'
import { oneDecimal } from '../../foundation/text/numbers'
import type { EcomMarketingSummary } from '../jsonColumns'
import { sumBy } from '../storeFigures'

type Tone = 'risk' | 'warn' | 'good' | 'info'

/** Something that the figures of visitors mean; the id names its sentence, `p` what stands in it. */
export interface StoreInsight {
  id:
    | 'no_data'
    | 'few_data'
    | 'conv_low'
    | 'conv_good'
    | 'cart_abandon'
    | 'checkout_drop'
    | 'top_product'
    | 'interest_no_buy'
    | 'stock_low'
    | 'top_source'
    | 'best_source'
    | 'mobile_heavy'
    | 'search_term'
    | 'trend_up'
    | 'trend_down'
  tone: Tone
  p: Record<string, string | number>
}

const URGENCY: Tone[] = ['risk', 'warn', 'good', 'info']
/** What the figures of visitors mean, the most urgent first. `direct` is what visits without a source are called. */
export function storeInsights(summary: EcomMarketingSummary, direct: string): StoreInsight[] {
  const { totals, top_products: products, sources, devices, terms, daily } = summary
  const { sessions, purchases, add_to_cart: carts, checkout_start: started } = totals
  if (!sessions) return [{ id: 'no_data', tone: 'info', p: {} }]

  const found: StoreInsight[] = []
  const tell = (id: StoreInsight['id'], tone: Tone, p: StoreInsight['p']) => found.push({ id, tone, p })
  const nameOf = ({ name, ref }: (typeof products)[number]) => name || ref

  if (sessions < 30) tell('few_data', 'info', { sessions })
  const conv = percentOf(purchases, sessions) ?? 0
  if (sessions >= 100 && conv < 1) tell('conv_low', 'risk', { conv, sessions })
  else if (sessions >= 100 && conv >= 3) tell('conv_good', 'good', { conv })

  const bought = percentOf(purchases, carts) ?? 0
  if (carts >= 10 && bought < 30) tell('cart_abandon', 'warn', { abandoned: oneDecimal(100 - bought), carts })
  const rate = percentOf(purchases, started) ?? 0
  if (started >= 10 && rate < 50) tell('checkout_drop', 'risk', { rate, started })

  const [first] = products
  if (first?.views >= 5) tell('top_product', 'info', { name: nameOf(first), views: first.views })
  const ignored = products.find(one => one.views >= 10 && one.carts === 0 && one.purchases === 0)
  if (ignored) tell('interest_no_buy', 'warn', { name: nameOf(ignored), views: ignored.views })
  const scarce = products.find(one => one.views >= 5 && one.stock !== null && one.stock <= 3)
  if (scarce) tell('stock_low', 'risk', { name: nameOf(scarce), views: scarce.views, qty: scarce.stock ?? 0 })

  const [biggest, ...others] = sources
  if (others.length > 0) {
    tell('top_source', 'info', {
      source: biggest.source || direct,
      share: percentOf(biggest.sessions, sessions) ?? 0,
    })
  }
  const converting = sources
    .filter(source => source.sessions >= 20)
    .map(source => ({ source, conv: percentOf(source.purchases, source.sessions) ?? 0 }))
    .reduce<{ source: (typeof sources)[number]; conv: number } | null>(
      (best, one) => (best && best.conv >= one.conv ? best : one),
      null,
    )
  if (converting && converting.conv > 0 && converting.source !== biggest) {
    tell('best_source', 'good', { source: converting.source.source || direct, conv: converting.conv })
  }

  const mobile = devices.find(({ device }) => device === 'mobile')
  const share = percentOf(
    mobile?.sessions,
    sumBy(devices, one => one.sessions),
  )
  if (share !== null && share >= 60 && sessions >= 50) tell('mobile_heavy', 'info', { share })
  if (terms[0]?.n >= 3) tell('search_term', 'info', { term: terms[0].term, n: terms[0].n })

  if (daily.length >= 14) {
    const week = sumBy(daily.slice(-7), ({ visitors }) => visitors)
    const before = sumBy(daily.slice(-14, -7), ({ visitors }) => visitors)
    const change = percentChange(week, before) ?? 0
    if (before >= 20 && change >= 20) tell('trend_up', 'good', { change })
    if (before >= 20 && change <= -20) tell('trend_down', 'risk', { change: -change })
  }
  return found.sort((one, other) => URGENCY.indexOf(one.tone) - URGENCY.indexOf(other.tone))
}
