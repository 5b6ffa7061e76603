import type { AdAnimation, AdDesign, AdTextShape } from '../../foundation/ads/design'
import type { AD_LINK_KINDS, AD_PLACEMENTS } from '../../foundation/ads/placedAds'
import type { Bilingual } from '../../foundation/text/language'

// What the choices of the designers are called, in the order in which they are offered.

type Labels<Key extends string> = Record<Key, Required<Bilingual>>

export const AD_PLACEMENT_LABELS: Labels<(typeof AD_PLACEMENTS)[number]> = {
  login: { ar: 'شاشة تسجيل الدخول', en: 'Login screen' },
  guide: { ar: 'دليل الاستخدام ← العروض', en: 'User guide → offers' },
  offers: { ar: 'دليل الاستخدام ← تحت مستطيلات العروض', en: 'User guide → below the offer cards' },
}

export const AD_LINK_LABELS: Labels<Exclude<(typeof AD_LINK_KINDS)[number], 'plan'>> = {
  offers: { ar: 'العروض (أو التسجيل لمن لا حساب له)', en: 'The offers (signing up, for visitors)' },
  url: { ar: 'رابط خارجي (https)', en: 'External link (https)' },
  none: { ar: 'بدون رابط (عرض فقط)', en: 'No link (display only)' },
}

export const AD_LAYOUT_LABELS: Labels<AdDesign['layout']> = {
  panel: { ar: 'لوحة مستطيلة بجانب نموذج الدخول', en: 'Side panel next to the login form' },
  background: { ar: 'خلفية كاملة للشاشة', en: 'Full-screen background' },
}

export const AD_BACKGROUND_LABELS: Labels<AdDesign['bg']['kind']> = {
  none: { ar: 'شفافة (بدون خلفية)', en: 'Transparent' },
  solid: { ar: 'لون واحد', en: 'Solid colour' },
  gradient: { ar: 'تدرّج لوني', en: 'Gradient' },
  image: { ar: 'صورة', en: 'Image' },
}

/** Of a whole ad. */
export const AD_ENTRANCE_LABELS: Labels<AdAnimation> = {
  none: { ar: 'بدون', en: 'None' },
  float: { ar: 'طفو', en: 'Float' },
  pulse: { ar: 'نبض', en: 'Pulse' },
  wiggle: { ar: 'اهتزاز', en: 'Wiggle' },
  blink: { ar: 'وميض', en: 'Blink' },
  zoom: { ar: 'تكبير', en: 'Zoom' },
  fade: { ar: 'تلاشٍ', en: 'Fade' },
  slide: { ar: 'انزلاق', en: 'Slide' },
}

export const ELEMENT_MOTION_LABELS: Labels<AdAnimation> = {
  ...AD_ENTRANCE_LABELS,
  zoom: { ar: 'تكبير عند الظهور', en: 'Zoom in' },
  fade: { ar: 'ظهور تدريجي', en: 'Fade in' },
  slide: { ar: 'انزلاق', en: 'Slide up' },
}

export const OUTLINE_LABELS: Labels<Exclude<AdTextShape, 'none'>> = {
  pill: { ar: 'كبسولة', en: 'Pill' },
  rect: { ar: 'مستطيل', en: 'Rectangle' },
  circle: { ar: 'دائرة', en: 'Circle' },
  burst: { ar: 'نجمة خصم', en: 'Starburst' },
  ribbon: { ar: 'شريط', en: 'Ribbon' },
}

export const SHAPE_LABELS = { none: { ar: 'بدون خلفية', en: 'No backdrop' }, ...OUTLINE_LABELS }
