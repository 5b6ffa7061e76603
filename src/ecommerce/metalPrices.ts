import { riyadhDate } from '../foundation/text/dates'
import { num } from '../foundation/text/numbers'

// What gold and silver cost by the gram, from the price of an ounce in dollars.

const GRAMS_PER_TROY_OUNCE = 31.1035
/** Riyals for a dollar. */
const PEG = 3.75

/** Gold by its karats, silver by its parts in a thousand; the purest first. */
export const METAL_PURITIES = {
  gold: [24, 22, 21, 18],
  silver: [999, 925, 900, 800],
} as const

const isPriced = (metal: string): metal is keyof typeof METAL_PURITIES => Object.hasOwn(METAL_PURITIES, metal)

export const karatFactor = (metal: string, purity: number): number => purity / (metal === 'gold' ? 24 : 1000)

const toFourDecimals = (price: number): number => Math.round(price * 10_000) / 10_000

/** A gram of each purity, with what is charged above the metal's own price. Null without a price to start from. */
export function metalPricesFromSpot(
  metal: string,
  ounce: unknown,
  peg: unknown = PEG,
  premiumPct: unknown = 0,
): Record<number, number> | null {
  if (!isPriced(metal) || !(num(ounce) > 0) || !(num(peg) > 0)) return null
  const pure = ((num(ounce) * num(peg)) / GRAMS_PER_TROY_OUNCE) * (1 + num(premiumPct) / 100)
  return Object.fromEntries(
    METAL_PURITIES[metal].map(purity => [purity, toFourDecimals(pure * karatFactor(metal, purity))]),
  )
}

/** A gram of pure gold. */
export const gramPriceFromOunce = (ounce: unknown, peg: unknown = PEG): number | null =>
  num(ounce) > 0 && num(peg) > 0 ? toFourDecimals((num(ounce) * num(peg)) / GRAMS_PER_TROY_OUNCE) : null

const DAY_MS = 24 * 60 * 60_000

/** Whether prices are of today, of yesterday or older. */
export function priceFreshness(date: string | null | undefined, now = new Date()): 'fresh' | 'stale' | 'old' | null {
  if (!date) return null
  const days = Math.floor((Date.parse(riyadhDate(now)) - Date.parse(date.slice(0, 10))) / DAY_MS)
  if (days <= 0) return 'fresh'
  return days === 1 ? 'stale' : 'old'
}

type Prices = Record<string, unknown>

export type MetalPriceCheck =
  | { ok: true }
  | { ok: false; error: 'bad_request' | 'missing_karat' }
  | { ok: false; error: 'not_ordered'; purity: number }
  | { ok: false; error: 'jump_too_large'; jumps: { purity: number; previous: number; next: number }[] }

/** Whether a set of prices by purity can follow another one. Whoever confirms the figures may send a large jump. */
export function validateMetalPrices(
  metal: string,
  next: Prices,
  previous: Prices = {},
  maxJumpPct = 15,
): MetalPriceCheck {
  if (!isPriced(metal)) return { ok: false, error: 'bad_request' }
  const prices = METAL_PURITIES[metal].map(purity => ({
    purity,
    previous: num(previous[purity]),
    next: num(next[purity]),
  }))
  if (prices.some(price => !(price.next > 0))) return { ok: false, error: 'missing_karat' }
  const above = prices.find((price, at) => at > 0 && price.next >= prices[at - 1].next)
  if (above) return { ok: false, error: 'not_ordered', purity: above.purity }
  const beyond = maxJumpPct + 1e-9 // 15 % of 285.40 come out a hair above 15
  const jumps = prices.filter(
    price => price.previous > 0 && (Math.abs(price.next - price.previous) / price.previous) * 100 > beyond,
  )
  return jumps.length ? { ok: false, error: 'jump_too_large', jumps } : { ok: true }
}
