// Designs are stored as free JSON and read by every front end, the sign-in page among them. These functions let
// through only what can be drawn; whatever fails becomes the default of its field.

export const clamp = (value: number, low: number, high: number): number => Math.min(high, Math.max(low, value))

/** The value as a number within its range; the fallback when it is none. */
export function clampNumber(value: unknown, min: number, max: number, fallback: number): number {
  const number = Number(value)
  return Number.isFinite(number) ? clamp(number, min, max) : fallback
}

const COLOUR = /^(#[0-9a-fA-F]{3,8}|rgba?\(\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*\d{1,3}\s*(,\s*(0|1|0?\.\d+)\s*)?\))$/

export function safeColour(value: unknown, fallback = '#ffffff'): string {
  const colour = typeof value === 'string' ? value.trim() : ''
  return COLOUR.test(colour) ? colour : fallback
}

const LINK = /^https:\/\/[^\s"'()<>\\]+$/
/** The local backend serves pictures without https, and only to the machine that it runs on. */
const LOCAL_PICTURE = /^http:\/\/(127\.0\.0\.1|localhost)(:\d+)?\/[^\s"'()<>\\]+$/

const isShortLink = (value: unknown, pattern: RegExp): value is string =>
  typeof value === 'string' && value.length < 600 && pattern.test(value)

export const safeHttpsUrl = (value: unknown): string => (isShortLink(value, LINK) ? value : '')

export const safePictureUrl = (value: unknown): string =>
  isShortLink(value, LOCAL_PICTURE) ? value : safeHttpsUrl(value)

export const pickAllowed = <Choice>(value: unknown, allowed: readonly Choice[], fallback: Choice): Choice =>
  allowed.find(choice => choice === value) ?? fallback

/** The beginning of a text. Half a character at the cut goes too: the database refuses it. */
export const cutText = (value: unknown, max = 400): string =>
  typeof value === 'string' ? value.slice(0, max).replace(/[\uD800-\uDBFF]$/, '') : ''
