import { AD_FONT_KEYS, type AdFontKey } from './fonts'
import { clampNumber, cutText, pickAllowed, safeColour, safePictureUrl } from './guards'
import { STICKER_KINDS, type StickerKind } from './stickers'

/** The stage of an ad, as width by height. */
export const AD_RATIOS = {
  '16:9': [16, 9],
  '4:3': [4, 3],
  '1:1': [1, 1],
  '3:1': [3, 1],
  '21:9': [21, 9],
  '3:4': [3, 4],
} as const satisfies Record<string, readonly [number, number]>

type AdRatio = keyof typeof AD_RATIOS

const AD_RATIO_KEYS = Object.keys(AD_RATIOS) as AdRatio[]

export const AD_ANIMATIONS = ['none', 'float', 'pulse', 'wiggle', 'blink', 'zoom', 'fade', 'slide'] as const
export type AdAnimation = (typeof AD_ANIMATIONS)[number]

/** What stands behind a text, or the outline of a shape. */
export const AD_TEXT_SHAPES = ['none', 'pill', 'rect', 'circle', 'burst', 'ribbon'] as const
export type AdTextShape = (typeof AD_TEXT_SHAPES)[number]
type AdOutline = Exclude<AdTextShape, 'none'>

const AD_OUTLINES = AD_TEXT_SHAPES.filter((shape): shape is AdOutline => shape !== 'none')
export const AD_WEIGHTS = [400, 700, 800, 900] as const
export const AD_ALIGNMENTS = ['start', 'center', 'end'] as const

export const MAX_AD_ELEMENTS = 40

interface PlacedElement {
  id: string
  /** The element's centre and its width, in percent of the stage. */
  x: number
  y: number
  w: number
  r: number
  op: number
  anim: AdAnimation
}

export interface AdTextElement extends PlacedElement {
  t: 'text'
  ar: string
  en: string
  /** In percent of the stage's width. */
  size: number
  color: string
  font: AdFontKey
  weight: (typeof AD_WEIGHTS)[number]
  align: (typeof AD_ALIGNMENTS)[number]
  shape: AdTextShape
  fill: string
  shadow: boolean
  italic: boolean
}

export interface AdImageElement extends PlacedElement {
  t: 'image'
  src: string
  rad: number
  /** Crops a transparent margin; 0 finds it out by itself. */
  zoom: number
}

export interface AdShapeElement extends PlacedElement {
  t: 'shape'
  /** In percent of the height that a 16:9 stage of the same width has. */
  h: number
  shape: AdOutline
  fill: string
}

export interface AdStickerElement extends PlacedElement {
  t: 'sticker3d'
  kind: StickerKind
  /** Empty for the kind's own colour. */
  fill: string
}

export type AdElement = AdTextElement | AdImageElement | AdShapeElement | AdStickerElement

interface AdBackground {
  kind: 'none' | 'solid' | 'gradient' | 'image'
  c1: string
  c2: string
  angle: number
  src: string
  overlay: number
  zoom: number
}

export interface AdDesign {
  v: 1
  layout: 'panel' | 'background'
  ratio: AdRatio
  /** In percent of the stage's width. */
  radius: number
  shadow: boolean
  /** Seconds on screen. */
  dur: number
  anim: AdAnimation
  bg: AdBackground
  els: AdElement[]
}

type Fields = Record<string, unknown>

/** As a design stands behind a whole page, which has no frame. */
export const fullPage = (design: AdDesign): AdDesign => ({ ...design, radius: 0, shadow: false })

/** The fields of a stored value; anything but an object has none. */
export const fieldsOf = (raw: unknown): Fields => (typeof raw === 'object' && raw ? { ...raw } : {})

/** Characters for ids and file names that only have to differ from their neighbours. */
export const randomCharacters = (count: number): string =>
  Array.from({ length: count }, () => Math.floor(Math.random() * 36).toString(36)).join('')

// A stored 0 stays 0: designs are normalised again on every road, and the margin is still to be found.
const normalizeZoom = (raw: unknown): number =>
  raw === undefined || raw === null || raw === 0 ? 0 : clampNumber(raw, 1, 1.6, 1)

const placedElement = (from: Fields): PlacedElement => ({
  id: cutText(from.id, 20) || randomCharacters(7),
  x: clampNumber(from.x, -20, 120, 50),
  y: clampNumber(from.y, -20, 120, 50),
  w: clampNumber(from.w, 2, 200, 40),
  r: clampNumber(from.r, -180, 180, 0),
  op: clampNumber(from.op, 0, 1, 1),
  anim: pickAllowed(from.anim, AD_ANIMATIONS, 'none'),
})

export const textElement = (from: Fields): AdTextElement => ({
  ...placedElement(from),
  t: 'text',
  ar: cutText(from.ar),
  en: cutText(from.en),
  size: clampNumber(from.size, 1, 40, 6),
  color: safeColour(from.color, '#ffffff'),
  font: pickAllowed(from.font, AD_FONT_KEYS, 'cairo'),
  weight: pickAllowed(Number(from.weight), AD_WEIGHTS, 700),
  align: pickAllowed(from.align, AD_ALIGNMENTS, 'center'),
  shape: pickAllowed(from.shape, AD_TEXT_SHAPES, 'none'),
  fill: safeColour(from.fill, '#F59E0B'),
  shadow: Boolean(from.shadow),
  italic: Boolean(from.italic),
})

/** Null without a picture that may be shown. */
export function imageElement(from: Fields): AdImageElement | null {
  const src = safePictureUrl(from.src)
  if (!src) return null
  return {
    ...placedElement(from),
    t: 'image',
    src,
    rad: clampNumber(from.rad, 0, 50, 0),
    zoom: normalizeZoom(from.zoom),
  }
}

export const shapeElement = (from: Fields): AdShapeElement => ({
  ...placedElement(from),
  t: 'shape',
  h: clampNumber(from.h, 2, 200, 30),
  shape: pickAllowed(from.shape, AD_OUTLINES, 'circle'),
  fill: safeColour(from.fill, '#F59E0B'),
})

export const stickerElement = (from: Fields): AdStickerElement => ({
  ...placedElement(from),
  t: 'sticker3d',
  kind: pickAllowed(from.kind, STICKER_KINDS, 'star'),
  fill: safeColour(from.fill, ''),
})

/** A stored element with all its fields in range; null when it can't be drawn. */
export function normalizeAdElement(raw: unknown): AdElement | null {
  const from = fieldsOf(raw)
  switch (from.t) {
    case 'text':
      return textElement(from)
    case 'image':
      return imageElement(from)
    case 'shape':
      return shapeElement(from)
    case 'sticker3d':
      return stickerElement(from)
    default:
      return null
  }
}

/** The first elements of a stored list, without those that can't be drawn. */
export const normalizeAdElements = (raw: unknown, max: number): AdElement[] =>
  (Array.isArray(raw) ? raw : []).slice(0, max).flatMap(element => normalizeAdElement(element) ?? [])

/** A design that can always be drawn, whatever was stored. */
export function normalizeAdDesign(raw: unknown): AdDesign {
  const from = fieldsOf(raw)
  const bg = fieldsOf(from.bg)
  return {
    v: 1,
    layout: pickAllowed(from.layout, ['panel', 'background'], 'panel'),
    ratio: pickAllowed(from.ratio, AD_RATIO_KEYS, '16:9'),
    radius: clampNumber(from.radius, 0, 12, 3),
    shadow: Boolean(from.shadow),
    dur: clampNumber(from.dur, 2, 30, 6),
    anim: pickAllowed(from.anim, AD_ANIMATIONS, 'fade'),
    bg: {
      kind: pickAllowed(bg.kind, ['none', 'solid', 'gradient', 'image'], 'none'),
      c1: safeColour(bg.c1, '#4A2FE0'),
      c2: safeColour(bg.c2, '#6EA8FF'),
      angle: clampNumber(bg.angle, 0, 360, 135),
      src: safePictureUrl(bg.src),
      overlay: clampNumber(bg.overlay, 0, 0.85, 0),
      zoom: normalizeZoom(bg.zoom),
    },
    els: normalizeAdElements(from.els, MAX_AD_ELEMENTS),
  }
}
