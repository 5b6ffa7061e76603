/*
 * Holds the table of greeting cards: for each kind its name in both languages, its layout, colours
 * and drawings. The key type and the list of keys are derived from the table, so a new entry
 * extends both. Titles are read from the same table; an occasion without a kind or without a
 * person's name falls back to its own title.
 */
import type { Milestone } from '../../foundation/backend/schema'
import type { Lang } from '../../foundation/text/language'
import type { Motif, Pattern } from './cardDrawings'

/**
 * Each value needs an entry of the same name in the layouts of occasionCard.ts, which the compiler
 * checks there.
 */
type Layout = 'full' | 'frame' | 'split' | 'panel'

export interface OccasionCardKind {
  /**
   * The two names are keyed by language code, so that `kind[lang]` picks the heading.
   */
  ar: string
  en: string
  layout: Layout
  /** From the top left to the bottom right. */
  c1: string
  /**
   * The gradient runs from `c1` to `c2`. Framed cards don't paint it and take just `c1`, for the
   * inner line and the heading.
   */
  c2: string
  /**
   * Handed to the motif on every card. It also colours the heading of full and split cards, and
   * the lines of full, framed and panel cards.
   */
  accent: string
  motif: Motif
  /**
   * Framed cards don't draw it, so theirs is 'none'.
   */
  pattern: Pattern
  /** The ground of framed cards. */
  paper?: string
}

/** The cards that can be sent, in the order in which they are offered. */
export const CARD_KINDS = {
  promotion: {
    ar: 'ترقية',
    en: 'Promotion',
    layout: 'panel',
    c1: '#2A1B9A',
    c2: '#2563EB',
    accent: '#F6B94A',
    motif: 'arrowUp',
    pattern: 'dots',
  },
  new_employee: {
    ar: 'موظف جديد',
    en: 'New employee',
    layout: 'split',
    c1: '#047857',
    c2: '#10B981',
    accent: '#FDE68A',
    motif: 'welcome',
    pattern: 'waves',
  },
  achievement: {
    ar: 'إنجاز',
    en: 'Achievement',
    layout: 'full',
    c1: '#7C2D12',
    c2: '#EA580C',
    accent: '#FCD34D',
    motif: 'trophy',
    pattern: 'rays',
  },
  certificate: {
    ar: 'شهادة',
    en: 'Certificate',
    layout: 'frame',
    c1: '#1E3A8A',
    c2: '#1E3A8A',
    accent: '#B8892B',
    motif: 'seal',
    pattern: 'none',
    paper: '#FFFBEF',
  },
  marriage: {
    ar: 'زواج',
    en: 'Wedding',
    layout: 'full',
    c1: '#9D174D',
    c2: '#F472B6',
    accent: '#FFE4EC',
    motif: 'rings',
    pattern: 'hearts',
  },
  newborn: {
    ar: 'مولود',
    en: 'New baby',
    layout: 'panel',
    c1: '#0EA5E9',
    c2: '#7DD3FC',
    accent: '#FDE68A',
    motif: 'balloons',
    pattern: 'clouds',
  },
  work_anniversary: {
    ar: 'ذكرى عمل',
    en: 'Work anniversary',
    layout: 'frame',
    c1: '#4A2FE0',
    c2: '#4A2FE0',
    accent: '#C9962B',
    motif: 'laurel',
    pattern: 'none',
    paper: '#F5F9FF',
  },
  general: {
    ar: 'تهنئة عامة',
    en: 'General',
    layout: 'panel',
    c1: '#6D28D9',
    c2: '#A78BFA',
    accent: '#FCD34D',
    motif: 'confetti',
    pattern: 'confetti',
  },
  eid: {
    ar: 'عيد مبارك',
    en: 'Eid greeting',
    layout: 'full',
    c1: '#064E3B',
    c2: '#0F766E',
    accent: '#FCD34D',
    motif: 'crescent',
    pattern: 'stars',
  },
  ramadan: {
    ar: 'رمضان كريم',
    en: 'Ramadan',
    layout: 'full',
    c1: '#1E1B4B',
    c2: '#4338CA',
    accent: '#FBBF24',
    motif: 'lantern',
    pattern: 'stars',
  },
  national_day: {
    ar: 'اليوم الوطني',
    en: 'National Day',
    layout: 'split',
    c1: '#14532D',
    c2: '#16A34A',
    accent: '#FFFFFF',
    motif: 'palm',
    pattern: 'stars',
  },
  graduation: {
    ar: 'تخرّج',
    en: 'Graduation',
    layout: 'panel',
    c1: '#0F172A',
    c2: '#334155',
    accent: '#FBBF24',
    motif: 'cap',
    pattern: 'dots',
  },
  birthday: {
    ar: 'عيد ميلاد',
    en: 'Birthday',
    layout: 'panel',
    c1: '#DB2777',
    c2: '#FB923C',
    accent: '#FEF08A',
    motif: 'cake',
    pattern: 'confetti',
  },
  thanks: {
    ar: 'شكر وتقدير',
    en: 'Thank you',
    layout: 'split',
    c1: '#B45309',
    c2: '#F59E0B',
    accent: '#FFFFFF',
    motif: 'heart',
    pattern: 'dots',
  },
} satisfies Record<string, OccasionCardKind>

/**
 * `satisfies` checks the entries without widening them, so this is a union of the exact keys and
 * not just `string`.
 */
export type CardKey = keyof typeof CARD_KINDS
/**
 * `Object.keys` is typed as `string[]`, hence the cast. The keys come in the order in which they
 * are written above.
 */
export const CARD_KEYS = Object.keys(CARD_KINDS) as CardKey[]

export const cardHeading = (key: CardKey, lang: Lang): string => CARD_KINDS[key][lang]

/** What an occasion is called: a greeting card by its kind, in the reader's language. */
export const occasionTitle = (
  { template_key, person_name, title }: Pick<Milestone, 'template_key' | 'person_name' | 'title'>,
  lang: Lang,
): string => (template_key && person_name ? `${cardHeading(template_key, lang)}: ${person_name}` : title)
