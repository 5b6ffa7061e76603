import { Badge } from '../kit/Badge'
import { diffDays, isIsoDate, todayISO } from '../text/dates'
import { fillTemplate } from '../text/fillTemplate'
import { type Lang, useLanguage } from '../text/language'
import { moduleTexts } from '../text/moduleTexts'
import { formatInt } from '../text/numbers'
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
  left: ['باقي {n} يوم', '{n} days left'],
  left_1: ['باقي يوم واحد', '1 day left'],
  left_2: ['باقي يومان', '2 days left'],
  left_few: ['باقي {n} أيام', '{n} days left'],
  today: ['آخر يوم', 'Last day'],
  ago: ['انتهى منذ {n} يوم', 'Expired {n} days ago'],
  ago_1: ['انتهى أمس', 'Expired yesterday'],
  ago_2: ['انتهى منذ يومين', 'Expired 2 days ago'],
  ago_few: ['انتهى منذ {n} أيام', 'Expired {n} days ago'],
})

/** How long something is still valid, or since when it isn't. */
export function daysLeftText(days: number, lang: Lang): string {
  if (days === 0) return text(lang, 'today')
  const [n, way] = [Math.abs(days), days < 0 ? 'ago' : 'left'] as const
  if (n === 1 || n === 2) return text(lang, `${way}_${n}`)
  // Arabic counts 3 to 10 in the plural, also behind whole hundreds.
  const isFew = n % 100 >= 3 && n % 100 <= 10
  return fillTemplate(text(lang, isFew ? `${way}_few` : way), { n: formatInt(n) })
}

interface ValidityBadgeProps {
  /** The last valid day. */
  until: string | null | undefined
  /** From how many days before its end it should be renewed. */
  soonDays: number
  today?: string
}

/** Says of a paper, a contract or a warranty whether it is valid, and once it matters, for how many days. */
export function ValidityBadge({ until, soonDays, today = todayISO() }: ValidityBadgeProps) {
  const { lang } = useLanguage()
  const validity = validityOf(until, today, soonDays)
  const days = daysUntil(until, today)
  const { tone, [lang]: name } = VALIDITY[validity]
  return <Badge tone={tone} text={validity === 'valid' || days === null ? name : daysLeftText(days, lang)} />
}
