/*
 * Turns stored JSON of unknown shape into a card style whose fields can all be drawn, and holds
 * the palettes offered for it. Each stored field passes through a guard that returns either an
 * accepted value or a default, and the elements go through the same normaliser as those of ad
 * designs. A palette carries colours only; font, bullet, title size and elements are not part of
 * it.
 */
import type { Bilingual } from '../text/language'
import { type AdElement, fieldsOf, normalizeAdElements } from './design'
import { AD_FONT_KEYS, type AdFontKey } from './fonts'
import { clampNumber, pickAllowed, safeColour } from './guards'

/**
 * Doubles as the list of accepted stored values: a card saved with a name that is later removed
 * here falls back to 'check'.
 */
export const CARD_BULLETS = ['check', 'star', 'bolt', 'heart', 'dot', 'arrow'] as const
export type CardBullet = (typeof CARD_BULLETS)[number]

export const CARD_BULLET_GLYPHS: Record<CardBullet, string> = {
  check: '✓',
  star: '★',
  bolt: '⚡',
  heart: '♥',
  dot: '●',
  arrow: '➤',
}

interface CardColours {
  /** The gradient of the header and of the button. */
  c1: string
  c2: string
  /** Header text, background, price, features, bullets. */
  hc: string
  bg: string
  pc: string
  tc: string
  bc: string
}

export interface CardStyle extends CardColours {
  font: AdFontKey
  bullet: CardBullet
  /** Stands out among its neighbours. */
  hl: boolean
  /** Title size in pixels. */
  hs: number
  els: AdElement[]
}

/**
 * Counted before undrawable elements are dropped: of 13 stored elements with a bad first one, 11
 * remain.
 */
const MAX_CARD_ELEMENTS = 12

/** A style that can always be drawn, whatever was stored. */
export function normalizeCardStyle(raw: unknown): CardStyle {
  const from = fieldsOf(raw)
  // A missing title size becomes 22, but a stored null counts as 0 and is raised to 14; 50 comes
  // down to 40.
  return {
    c1: safeColour(from.c1, '#4A2FE0'),
    c2: safeColour(from.c2, '#38BDF8'),
    hc: safeColour(from.hc, '#ffffff'),
    bg: safeColour(from.bg, '#ffffff'),
    pc: safeColour(from.pc, '#1E1478'),
    tc: safeColour(from.tc, '#334155'),
    bc: safeColour(from.bc, '#10B981'),
    font: pickAllowed(from.font, AD_FONT_KEYS, 'cairo'),
    bullet: pickAllowed(from.bullet, CARD_BULLETS, 'check'),
    hl: Boolean(from.hl),
    hs: clampNumber(from.hs, 14, 40, 22),
    els: normalizeAdElements(from.els, MAX_CARD_ELEMENTS),
  }
}

/**
 * The colours are read by position, split at single spaces: header gradient (two), header text,
 * background, price, features, bullets. A missing one would leave undefined at the end, and a
 * doubled space would shift the rest.
 */
const preset = (key: string, ar: string, en: string, colours: string) => {
  const [c1, c2, hc, bg, pc, tc, bc] = colours.split(' ')
  return { key, label: { ar, en }, colours: { c1, c2, hc, bg, pc, tc, bc } }
}

interface CardStylePreset {
  key: string
  label: Required<Bilingual>
  colours: CardColours
}

/**
 * Night alone has a dark background, hence its light price and feature texts.
 */
export const CARD_STYLE_PRESETS: readonly CardStylePreset[] = [
  preset('royal', 'أزرق ملكي', 'Royal blue', '#4A2FE0 #38BDF8 #FFFFFF #FFFFFF #1E1478 #334155 #10B981'),
  preset('sunset', 'غروب', 'Sunset', '#F97316 #EC4899 #FFFFFF #FFF7ED #9A3412 #57534E #EA580C'),
  preset('emerald', 'زمردي', 'Emerald', '#059669 #34D399 #FFFFFF #F0FDF4 #065F46 #334155 #059669'),
  preset('violet', 'بنفسجي', 'Violet', '#7C3AED #C084FC #FFFFFF #FAF5FF #5B21B6 #3F3F46 #7C3AED'),
  preset('gold', 'ذهبي فاخر', 'Luxury gold', '#B45309 #FBBF24 #FFFFFF #FFFBEB #78350F #44403C #D97706'),
  preset('rose', 'وردي', 'Rose', '#E11D48 #FB7185 #FFFFFF #FFF1F2 #9F1239 #44403C #E11D48'),
  preset('ocean', 'محيط', 'Ocean', '#0369A1 #22D3EE #FFFFFF #ECFEFF #0C4A6E #334155 #0891B2'),
  preset('night', 'ليلي', 'Night', '#111827 #4F46E5 #FFFFFF #1E293B #FDE68A #E2E8F0 #FACC15'),
]
