import { clampWhole, priceOrNull } from '../reference/offerCards'
import type { Lang } from '../text/language'
import { type CardStyle, normalizeCardStyle } from './cardStyle'
import { fieldsOf } from './design'
import { cutText, pickAllowed } from './guards'

/** An offer of the operator, as stored; empty texts of optional fields are null. */
export interface OfferCard {
  id: string | null
  plan_key: string | null
  badge: string | null
  title_ar: string
  title_en: string
  /** In SAR, VAT included. */
  price: number | null
  old_price: number | null
  period_ar: string
  period_en: string
  /** One a line. */
  features_ar: string
  features_en: string
  cta_ar: string
  cta_en: string
  link_kind: 'plan' | 'url' | 'none'
  link_value: string | null
  /** In pixels; a height of 0 follows the content. */
  width: number
  height: number
  style: CardStyle
}

/** An offer card that can always be drawn, whatever was stored. */
export function normalizeOfferCard(raw: unknown): OfferCard {
  const from = fieldsOf(raw)
  return {
    id: typeof from.id === 'string' ? from.id : null,
    plan_key: cutText(from.plan_key, 40) || null,
    badge: cutText(from.badge, 40) || null,
    title_ar: cutText(from.title_ar, 80),
    title_en: cutText(from.title_en, 80),
    price: priceOrNull(from.price),
    old_price: priceOrNull(from.old_price),
    period_ar: cutText(from.period_ar, 40),
    period_en: cutText(from.period_en, 40),
    features_ar: cutText(from.features_ar, 1500),
    features_en: cutText(from.features_en, 1500),
    cta_ar: cutText(from.cta_ar, 40),
    cta_en: cutText(from.cta_en, 40),
    link_kind: pickAllowed(from.link_kind, ['plan', 'url', 'none'], 'plan'),
    link_value: cutText(from.link_value, 300) || null,
    width: clampWhole(from.width, 200, 480, 300),
    height: Number(from.height ?? 0) === 0 ? 0 : clampWhole(from.height, 260, 900, 0),
    style: normalizeCardStyle(from.style),
  }
}

/** What the card renderer draws. */
export interface PricingCardModel {
  key: string
  name_ar: string
  name_en: string
  /** 0 when the price is given on request. */
  price_sar: number
  badge: string | null
  features_ar: string
  features_en: string
  style: CardStyle
  oldPrice: number
  periodText: string
}

export function offerCardToPricingCard(raw: unknown, lang: Lang): PricingCardModel {
  const card = normalizeOfferCard(raw)
  return {
    key: `oc-${card.id || 'new'}`,
    name_ar: card.title_ar,
    name_en: card.title_en || card.title_ar,
    price_sar: card.price ?? 0,
    badge: card.badge,
    features_ar: card.features_ar,
    features_en: card.features_en || card.features_ar,
    style: card.style,
    oldPrice: card.old_price ?? 0,
    periodText: lang === 'en' ? card.period_en : card.period_ar,
  }
}
