import type { Lang } from '../text/language'

export const STICKER_KINDS = [
  'star',
  'heart',
  'gift',
  'crown',
  'bolt',
  'diamond',
  'medal',
  'percent',
  'fire',
  'shield',
] as const

export type StickerKind = (typeof STICKER_KINDS)[number]

export const STICKER_LABELS: Record<StickerKind, Record<Lang, string>> = {
  star: { ar: 'نجمة', en: 'Star' },
  heart: { ar: 'قلب', en: 'Heart' },
  gift: { ar: 'هدية', en: 'Gift' },
  crown: { ar: 'تاج', en: 'Crown' },
  bolt: { ar: 'برق', en: 'Bolt' },
  diamond: { ar: 'ألماسة', en: 'Diamond' },
  medal: { ar: 'ميدالية', en: 'Medal' },
  percent: { ar: 'خصم', en: 'Discount' },
  fire: { ar: 'نار', en: 'Hot' },
  shield: { ar: 'درع', en: 'Shield' },
}

/** The colour of a sticker that has none of its own. */
export const STICKER_COLORS: Record<StickerKind, string> = {
  star: '#F59E0B',
  heart: '#EF4444',
  gift: '#EC4899',
  crown: '#EAB308',
  bolt: '#FACC15',
  diamond: '#06B6D4',
  medal: '#F97316',
  percent: '#10B981',
  fire: '#F97316',
  shield: '#4A2FE0',
}

/** A colour as a hash sign and six digits; null for one that isn't written in three or six. */
export function hex6(colour: string): string | null {
  if (/^#[0-9a-f]{6}$/i.test(colour)) return colour
  return /^#[0-9a-f]{3}$/i.test(colour) ? colour.replace(/[0-9a-f]/gi, '$&$&') : null
}

/** Moves a colour of six digits towards white or black. */
export function mixColour(colour: string, towards: 'w' | 'k', amount: number): string {
  const target = towards === 'w' ? 255 : 0
  return colour.replace(/[0-9a-f]{2}/gi, digits => {
    const channel = Number.parseInt(digits, 16)
    return Math.round(channel + (target - channel) * amount)
      .toString(16)
      .padStart(2, '0')
  })
}
