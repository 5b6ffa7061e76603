/*
 * Builds the elements, badges and whole designs that an ad can begin with. Each builder spreads
 * the caller's overrides over its own defaults and hands the result to the matching function of
 * ./design. Badges are text elements and templates are gradient designs, so both lists rest on the
 * same builders. Their entries hold a make function instead of a finished object, so the builders
 * run again at each call.
 */
import type { Bilingual } from '../text/language'
import {
  type AdDesign,
  type AdImageElement,
  type AdShapeElement,
  type AdStickerElement,
  type AdTextElement,
  imageElement,
  normalizeAdDesign,
  shapeElement,
  stickerElement,
  textElement,
} from './design'
import type { StickerKind } from './stickers'

// What the operator begins with: new elements, ready-made badges and whole designs.

const NEW_TEXT = { ar: 'نص جديد', en: 'New text', x: 50, y: 50, w: 60, size: 6, color: '#ffffff', font: 'cairo' }

/**
 * The overrides are spread last, so a given value wins. A key that is present but undefined also
 * displaces its default.
 */
export const newTextElement = (overrides: Partial<AdTextElement> = {}): AdTextElement =>
  textElement({ ...NEW_TEXT, weight: 700, ...overrides })

/** Null when the picture's address may not be shown. */
export const newImageElement = (src: string, overrides: Partial<AdImageElement> = {}): AdImageElement | null =>
  imageElement({ src, x: 50, y: 50, w: 40, ...overrides })

/**
 * A kind inside the overrides beats the first argument, because it is spread later: ('star', {
 * kind: 'heart' }) asks for a heart.
 */
export const newStickerElement = (
  kind: StickerKind = 'star',
  overrides: Partial<AdStickerElement> = {},
): AdStickerElement => stickerElement({ kind, x: 88, y: 12, w: 22, r: -8, anim: 'float', ...overrides })

/**
 * Width and height are separate defaults: overriding only w leaves h at 24.
 */
export const newShapeElement = (overrides: Partial<AdShapeElement> = {}): AdShapeElement =>
  shapeElement({ shape: 'circle', x: 20, y: 30, w: 24, h: 24, fill: '#FFFFFF', op: 0.18, ...overrides })

/**
 * bg is taken out and declared again as partial, so that a caller may give { kind: 'none' } alone.
 */
interface DesignOverrides extends Partial<Omit<AdDesign, 'bg'>> {
  /** Replaces the whole background. */
  bg?: Partial<AdDesign['bg']>
}

/**
 * The spread is shallow. An override of { bg: { c1: '#000000' } } reaches normalizeAdDesign
 * without kind, c2 or angle, not merged with the gradient given here.
 */
export const newGradientDesign = (overrides: DesignOverrides = {}): AdDesign =>
  normalizeAdDesign({ bg: { kind: 'gradient', c1: '#4A2FE0', c2: '#38BDF8', angle: 135 }, ...overrides })

interface BadgePreset {
  key: string
  label: Required<Bilingual>
  make: () => AdTextElement
}

/**
 * The last parameter is the wording on the ad and falls back to the label. 'sale' is labelled
 * '-20%' in English but writes '-20% OFF'.
 */
function badge(
  key: string,
  label: [ar: string, en: string],
  element: Partial<AdTextElement>,
  [ar, en]: [ar: string, en: string] = label,
): BadgePreset {
  // What the element leaves out comes from the defaults of newTextElement: 'free' names no colour
  // and so gets white, while 'sale' brings its own dark one.
  return { key, label: { ar: label[0], en: label[1] }, make: () => newTextElement({ ar, en, ...element }) }
}

const emoji = (key: string, sign: string, element: Partial<AdTextElement>) => badge(key, [sign, sign], element)

/**
 * Has its own constant because the 'offer' template places the same badge; a change here shows in
 * both.
 */
const newBadge = badge('new', ['جديد', 'NEW'], {
  size: 4,
  w: 16,
  shape: 'burst',
  fill: '#EF4444',
  weight: 900,
  r: -10,
  anim: 'pulse',
  x: 12,
  y: 16,
})

/**
 * 'star', 'gift', 'crown' and 'bolt' are also sticker kinds, but these entries make text elements
 * that hold an emoji.
 */
export const AD_BADGE_PRESETS: readonly BadgePreset[] = [
  newBadge,
  badge(
    'sale',
    ['خصم 20%', '-20%'],
    {
      size: 4,
      w: 20,
      shape: 'burst',
      fill: '#F59E0B',
      color: '#111827',
      weight: 900,
      r: 8,
      anim: 'wiggle',
      x: 85,
      y: 18,
    },
    ['خصم 20%', '-20% OFF'],
  ),
  badge('free', ['مجاناً', 'FREE'], { size: 4, w: 18, shape: 'pill', fill: '#10B981', weight: 900, x: 50, y: 85 }),
  badge('best', ['الأفضل', 'BEST'], { size: 3.4, w: 26, shape: 'ribbon', fill: '#7C3AED', weight: 800, x: 50, y: 12 }, [
    'الأفضل قيمة',
    'BEST VALUE',
  ]),
  badge(
    'limited',
    ['لفترة محدودة', 'Limited'],
    { size: 3.4, w: 28, shape: 'pill', fill: '#DC2626', weight: 800, anim: 'blink', x: 50, y: 90 },
    ['لفترة محدودة', 'Limited time'],
  ),
  emoji('hot', '🔥', { size: 9, w: 12, anim: 'float', x: 88, y: 80 }),
  emoji('star', '⭐', { size: 8, w: 12, anim: 'pulse', x: 10, y: 80 }),
  emoji('gift', '🎁', { size: 9, w: 12, anim: 'float', x: 88, y: 20 }),
  emoji('rocket', '🚀', { size: 9, w: 12, anim: 'float', x: 12, y: 78 }),
  emoji('crown', '👑', { size: 8, w: 12, r: -12, x: 15, y: 15 }),
  emoji('bolt', '⚡', { size: 8, w: 12, anim: 'blink', x: 85, y: 78 }),
  emoji('check', '✅', { size: 7, w: 10, x: 15, y: 50 }),
]

interface AdTemplate {
  key: string
  label: Required<Bilingual>
  make: () => AdDesign
}

export const AD_TEMPLATES: readonly AdTemplate[] = [
  {
    key: 'offer',
    label: { ar: 'عرض بخلفية متدرجة', en: 'Gradient offer' },
    // The three texts give no x and stay centred at 50, one below the other at y 32, 56 and 80.
    // Without a bg the default gradient stays.
    make: () =>
      newGradientDesign({
        els: [
          newTextElement({
            ar: 'عرض الإطلاق',
            en: 'Launch offer',
            size: 9,
            w: 80,
            y: 32,
            font: 'lalezar',
            weight: 900,
            shadow: true,
          }),
          newTextElement({
            ar: 'فواتيرك ومخزونك وحساباتك في مكان واحد',
            en: 'Invoices and accounts in one place',
            size: 4.2,
            w: 78,
            y: 56,
          }),
          newTextElement({
            ar: 'اشترك الآن',
            en: 'Subscribe',
            size: 4,
            w: 30,
            y: 80,
            shape: 'pill',
            fill: '#F59E0B',
            color: '#111827',
            weight: 900,
            anim: 'pulse',
          }),
          newBadge.make(),
        ],
      }),
  },
  {
    key: 'text',
    label: { ar: 'إعلان نصي فقط', en: 'Text-only ad' },
    // This bg replaces the gradient, so the text needs its own colour: the default is white.
    make: () =>
      newGradientDesign({
        bg: { kind: 'none' },
        ratio: '3:1',
        els: [
          newTextElement({
            ar: 'كل أعمالك في نظام واحد',
            en: 'Your whole business in one system',
            size: 6.5,
            w: 90,
            color: '#4A2FE0',
            weight: 900,
          }),
        ],
      }),
  },
]
