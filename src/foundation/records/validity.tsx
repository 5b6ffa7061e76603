import { Badge } from '../kit/Badge'
import { diffDays, isIsoDate, todayISO } from '../text/dates'
import { DAYS, fillCounts } from '../text/fillCounts'
import { type Lang, useLanguage } from '../text/language'
import { moduleTexts } from '../text/moduleTexts'
import type { StatusTable } from './statuses'

/** Days until a date, negative once it has passed; null while either day is unknown. */
export const daysUntil = (date: string | null | undefined, today: string): number | null =>
  isIsoDate(date) && isIsoDate(today) ? diffDays(today, date) : null

export type Validity = 'valid' | 'expiring' | 'expired'

export const VALIDITY: StatusTable<Validity> = {
  valid: { ar: 'ساري', en: 'Valid', tone: 'good' },
  expiring: { ar: 'ينتهي قريباً', en: 'Expiring soon', tone: 'warn' },
  expired: { ar: 'منتهٍ', en: 'Expired', tone: 'risk' },
}

/** How something stands that ends on a day, which still counts. What has no end is valid. */
export function validityOf(until: string | null | undefined, today: string, soonDays: number): Validity {
  const days = daysUntil(until, today)
  if (days === null || days > soonDays) return 'valid'
  return days < 0 ? 'expired' : 'expiring'
}

const text = moduleTexts({
  today: ['آخر يوم', 'Last day'],
  left: [`باقي ${DAYS}`, '{n:# day|# days} left'],
  ago: ['انتهى {n:أمس|منذ يومين|منذ # أيام|منذ # يومًا|منذ # يوم}', 'Expired {n:yesterday|# days ago}'],
})

/** How long something is still valid, or since when it isn't. */
export const daysLeftText = (days: number, lang: Lang): string =>
  fillCounts(text(lang, days === 0 ? 'today' : days < 0 ? 'ago' : 'left'), { n: Math.abs(days) })

interface ValidityProps {
  /** The last valid day. */
  until: string | null | undefined
  /** From how many days before its end it should be renewed. */
  soonDays: number
  today?: string
}

/** Whether something is valid, and once it matters, for how many days. */
export function validityText({ until, soonDays, today = todayISO() }: ValidityProps, lang: Lang): string {
  const validity = validityOf(until, today, soonDays)
  const days = daysUntil(until, today)
  return validity === 'valid' || days === null ? VALIDITY[validity][lang] : daysLeftText(days, lang)
}

/** The validity of a paper, a contract or a warranty. What may end without harm is `calm` about it. */
export function ValidityBadge({ calm, ...props }: ValidityProps & { calm?: boolean }) {
  const { lang } = useLanguage()
  const validity = validityOf(props.until, props.today ?? todayISO(), props.soonDays)
  return (
    <Badge tone={calm && validity === 'expired' ? 'none' : VALIDITY[validity].tone} text={validityText(props, lang)} />
  )
}
