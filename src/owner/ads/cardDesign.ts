import { CARD_STYLE_PRESETS, type CardStyle, normalizeCardStyle } from '../../foundation/ads/cardStyle'
import type { AdElement } from '../../foundation/ads/design'
import { newStickerElement } from '../../foundation/ads/starters'
import { STICKER_KINDS, type StickerKind } from '../../foundation/ads/stickers'

export const MAX_OFFER_CARD_STICKERS = 6

/** Where the stickers of a card come to stand, one after the other. */
const OFFER_CARD_STICKER_SPOTS = [
  { x: 86, y: 10 },
  { x: 14, y: 10 },
  { x: 86, y: 88 },
  { x: 14, y: 88 },
]

export const cardStyleFromPreset = ({ colours }: (typeof CARD_STYLE_PRESETS)[number], els: AdElement[]): CardStyle =>
  normalizeCardStyle({ ...colours, els })

/** The stickers of a card with one more, unless it has enough of them. */
export function withSticker(els: AdElement[], kind: StickerKind): AdElement[] {
  if (els.length >= MAX_OFFER_CARD_STICKERS) return els
  return [...els, newStickerElement(kind, OFFER_CARD_STICKER_SPOTS[els.length % OFFER_CARD_STICKER_SPOTS.length])]
}

/** What a new card begins with; each looks different from the last. */
export const newOfferCard = (count: number) => ({
  title_ar: 'عرض جديد',
  title_en: 'New offer',
  features_ar: 'ميزة أولى\nميزة ثانية',
  features_en: 'First feature\nSecond feature',
  link_kind: 'none' as const,
  link_value: null,
  width: 300,
  height: 0,
  active: true,
  style: cardStyleFromPreset(CARD_STYLE_PRESETS[count % CARD_STYLE_PRESETS.length], [
    // Between the sides where titles begin, in one language or the other.
    newStickerElement(STICKER_KINDS[count % STICKER_KINDS.length], { x: 50, w: 16 }),
  ]),
})
