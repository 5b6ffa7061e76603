import { percentOf } from '../foundation/charts/series'
import { num } from '../foundation/text/numbers'

/** The way of a visitor to a purchase. */
const FUNNEL = ['visitors', 'product_views', 'add_to_cart', 'checkout_start', 'purchases'] as const

interface FunnelStep {
  key: (typeof FUNNEL)[number]
  n: number
  /** How many of the step before got here, and of those who came at all; null for the first. */
  ofPrev: number | null
  ofFirst: number | null
}

export function funnelSteps(totals: Record<string, unknown>): FunnelStep[] {
  const counts = FUNNEL.map(key => num(totals[key]))
  return FUNNEL.map((key, at) => ({
    key,
    n: counts[at],
    ofPrev: at > 0 ? percentOf(counts[at], counts[at - 1]) : null,
    ofFirst: at > 0 ? percentOf(counts[at], counts[0]) : null,
  }))
}

export const sumBy = <Row>(rows: readonly Row[], figureOf: (row: Row) => unknown): number =>
  rows.reduce((sum, row) => sum + num(figureOf(row)), 0)

/** The name of a store as its address bears it; empty for one in Arabic letters. */
export const slugify = (name: string): string =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 40)
