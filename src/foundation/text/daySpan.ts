import type { Lang } from './language'
import { ltr } from './ltr'

/** From one day to another. In Arabic a dash between two dates doesn't tell which comes first. */
export const daySpan = ({ from, to }: { from: string; to: string }, lang: Lang): string =>
  lang === 'ar' ? `من ${ltr(from)} إلى ${ltr(to)}` : `${from} to ${to}`
