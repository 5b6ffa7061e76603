import type { EcomListing } from '../foundation/backend/schema'
import type { Bilingual, Lang } from '../foundation/text/language'

type Names<Key extends string> = Record<Key, Required<Bilingual>>

export const PRICING_MODES: Names<EcomListing['pricing_mode']> = {
  fixed: { ar: 'سعر ثابت', en: 'Fixed price' },
  markup: { ar: 'سعر المخزون مع زيادة أو خصم', en: 'Inventory price with markup or discount' },
  metal: { ar: 'معدن (الوزن × سعر الغرام + المصنعية)', en: 'Metal (weight × price per gram + making)' },
}

export const ADJUST_KINDS: Names<EcomListing['adjust_kind']> = {
  none: { ar: 'بدون', en: 'None' },
  percent: { ar: 'نسبة %', en: 'Percent %' },
  amount: { ar: 'مبلغ ثابت', en: 'Fixed amount' },
}

export const MAKING_KINDS: Names<EcomListing['making_kind']> = {
  none: { ar: 'بدون', en: 'None' },
  fixed: { ar: 'مبلغ ثابت', en: 'Fixed amount' },
  per_gram: { ar: 'لكل غرام', en: 'Per gram' },
  percent: { ar: '% من قيمة الذهب', en: '% of gold value' },
}

export const METALS: Names<NonNullable<EcomListing['metal']>> = {
  gold: { ar: 'ذهب', en: 'Gold' },
  silver: { ar: 'فضة', en: 'Silver' },
}

/** "Gold 21K", "Silver 925". */
export function purityLabel(lang: Lang, metal: keyof typeof METALS, purity: number | null): string {
  if (metal === 'silver') return `${METALS.silver[lang]} ${purity}`
  return lang === 'en' ? `Gold ${purity}K` : `ذهب عيار ${purity}`
}
