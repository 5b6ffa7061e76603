import { clampNumber } from '../ads/guards'
import { isMissing } from '../lists/table/columns'
import type { Lang } from '../text/language'
import { roundCents } from '../text/numbers'

export const OFFER_CARDS_PER_ROW = 3
export const MAX_OFFER_CARDS = 9

/** The value as a whole number within its range; the fallback when it is no number. */
export const clampWhole = (value: unknown, min: number, max: number, fallback: number): number =>
  clampNumber(Math.round(Number(value)), min, max, fallback)

export function priceOrNull(value: unknown): number | null {
  const price = isMissing(value) ? Number.NaN : Number(value)
  return Number.isFinite(price) && price >= 0 ? roundCents(price) : null
}

/** How many cards stand in each row: as even as possible, the fuller rows first. */
export function offerRowSizes(count: number): number[] {
  const cards = Math.max(0, Math.trunc(count))
  const rows = Math.ceil(cards / OFFER_CARDS_PER_ROW)
  return Array.from({ length: rows }, (_, row) => Math.ceil((cards - row) / rows))
}

export function splitOfferRows<Card>(cards: Card[]): Card[][] {
  let start = 0
  return offerRowSizes(cards.length).map(size => {
    start += size
    return cards.slice(start - size, start)
  })
}

/** The address that a card opens, or nothing unless it is a plain https address. */
export function offerLinkUrl(value: unknown): string {
  const link = typeof value === 'string' ? value.trim() : ''
  return /^https:\/\/\S*$/i.test(link) ? link : ''
}

export const offerCtaText = (card: { cta_ar: string; cta_en: string }, lang: Lang, fallback: string): string =>
  (lang === 'en' ? card.cta_en : card.cta_ar) || fallback

export const offerFeatureLines = (card: { features_ar: string; features_en: string }, lang: Lang): string[] =>
  (lang === 'en' ? card.features_en : card.features_ar)
    .split(/\r?\n/)
    .map(line => line.trim())
    .filter(Boolean)
