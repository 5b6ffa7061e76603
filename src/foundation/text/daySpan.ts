import type { Lang } from './language'
import { ltr } from './ltr'

/** From one day to another. In Arabic a dash between two dates doesn't tell which comes first, nor words in a field of figures. */
export const daySpan = ({ from, to }: { from: string; to: string }, lang: Lang): string =>
  lang === 'ar' ? `\u2067من ${ltr(from)} إلى ${ltr(to)}\u2069` : `${from} to ${to}`
