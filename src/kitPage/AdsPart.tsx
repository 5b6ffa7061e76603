import { AdCanvas } from '../foundation/ads/AdCanvas'
import { CARD_BULLETS, CARD_STYLE_PRESETS } from '../foundation/ads/cardStyle'
import { AD_ANIMATIONS, AD_TEXT_SHAPES } from '../foundation/ads/design'
import { AD_FONTS } from '../foundation/ads/fonts'
import { OfferCardsGrid } from '../foundation/ads/OfferCardsGrid'
import { Sticker3d } from '../foundation/ads/Sticker3d'
import {
  AD_BADGE_PRESETS,
  AD_TEMPLATES,
  newGradientDesign,
  newShapeElement,
  newStickerElement,
  newTextElement,
} from '../foundation/ads/starters'
import { STICKER_KINDS, STICKER_LABELS } from '../foundation/ads/stickers'
import { useLanguage } from '../foundation/text/language'
import { Sample } from './Sample'

const BADGES = newGradientDesign({ els: AD_BADGE_PRESETS.map(badge => badge.make()) })

/** Spreads elements over a stage, four in a row. */
const spot = (position: number) => ({ x: 14 + (position % 4) * 24, y: 14 + Math.floor(position / 4) * 25, w: 20 })

const VOCABULARY = newGradientDesign({
  shadow: true,
  els: [
    newShapeElement({ x: 85, y: 85, w: 40 }),
    ...AD_TEXT_SHAPES.map((shape, position) =>
      newTextElement({ ar: shape, en: shape, shape, size: 2.4, ...spot(position) }),
    ),
    ...AD_ANIMATIONS.map((anim, position) => newStickerElement('star', { anim, ...spot(position + 8), w: 9 })),
  ],
})

const FONTS = newGradientDesign({
  els: AD_FONTS.map((font, position) =>
    newTextElement({ ar: font.label, en: font.label, font: font.key, size: 2.6, ...spot(position), w: 23 }),
  ),
})

const CARDS = CARD_STYLE_PRESETS.map(({ key, label, colours }, position) => ({
  id: key,
  title_ar: label.ar,
  title_en: label.en,
  badge: position === 1 ? 'best' : null,
  price: position === 3 ? null : 199 + position * 500,
  old_price: position === 1 ? 899 : null,
  period_ar: 'شهرياً',
  period_en: 'per month',
  features_ar: 'فواتير ضريبية بلا حدود\nنقطة بيع لكل فرع\nدعم طوال الأسبوع',
  features_en: 'Unlimited tax invoices\nA till for each branch\nSupport all week',
  style: { ...colours, hl: position === 1, bullet: CARD_BULLETS[position % CARD_BULLETS.length] },
}))

export function AdsPart() {
  const { lang } = useLanguage()
  const designs = [...AD_TEMPLATES.map(({ key, make }) => ({ key, design: make() })), { key: 'badges', design: BADGES }]
  return (
    <>
      <Sample ar="القوالب والشارات والأشكال والخطوط" en="Templates, badges, shapes, motion and fonts">
        <div className="grid items-center gap-6 md:grid-cols-2">
          {[...designs, { key: 'vocabulary', design: VOCABULARY }, { key: 'fonts', design: FONTS }].map(ad => (
            <AdCanvas key={ad.key} design={ad.design} lang={lang} />
          ))}
        </div>
      </Sample>
      <Sample ar="الملصقات" en="Stickers">
        <div className="flex flex-wrap gap-6 text-center text-xs">
          {STICKER_KINDS.map(kind => (
            <div key={kind} className="grid w-16 gap-3">
              <Sticker3d kind={kind} />
              {STICKER_LABELS[kind][lang]}
            </div>
          ))}
        </div>
      </Sample>
      <Sample ar="بطاقات العروض" en="Offer cards">
        <OfferCardsGrid cards={CARDS} preview />
      </Sample>
    </>
  )
}
