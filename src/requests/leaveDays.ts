import { daySpan } from '../foundation/text/daySpan'
import type { Lang } from '../foundation/text/language'

interface AskedLeave {
  date_from?: string | null
  date_to?: string | null
}

/** From when to when somebody asks to be away; empty for all other requests. */
export const leaveDays = ({ date_from, date_to }: AskedLeave, lang: Lang): string =>
  date_from && date_to ? daySpan({ from: date_from, to: date_to }, lang) : ''
