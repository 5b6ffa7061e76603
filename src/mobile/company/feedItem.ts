/*
 * Turns a raw feed item into the pieces a card shows: labels, small facts and a link. Since one
 * FeedItem type serves all categories, nearly all its fields are optional, and the category
 * decides which of them are read. The current time comes from the caller, so the same input gives
 * the same facts.
 */
import { isHttpsUrl } from '../../foundation/collaboration/hubContent'
import { riyadhDate, riyadhTimestamp } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import type { FeedCategory } from '../feedCategories'
import { daysText, fullDateText } from '../work/formats'

type Text = string | null

/** Something that the company tells. Which fields it has depends on its category. */
export interface FeedItem {
  id: string
  title?: Text
  person?: Text
  new: boolean
  body?: Text
  description?: Text
  note?: Text
  by?: Text
  from?: Text
  department?: Text
  location?: Text
  type?: Text
  vacancies?: number | null
  closing?: Text
  requirements?: Text
  url?: Text
  starts_at?: string
  minutes?: number
  emergency?: boolean
  link?: Text
  occasion?: Text
  date?: Text
}

const OCCASIONS = { marriage: 'زواج', birth: 'مولود جديد', certification: 'شهادة / إنجاز', other: 'مناسبة' }
const EMPLOYMENT = {
  full_time: 'دوام كامل',
  part_time: 'دوام جزئي',
  contract: 'عقد',
  temporary: 'مؤقت',
  internship: 'تدريب',
}
/**
 * Looks only at the table's own keys, so a value such as 'toString' finds no label. Callers choose
 * what stands in: occasions fall back to the general one, employment types to the raw value.
 */
const labelOf = (labels: Record<string, string>, key: Text | undefined): string | undefined =>
  key && Object.hasOwn(labels, key) ? labels[key] : undefined

export const occasionText = (occasion: Text | undefined): string => labelOf(OCCASIONS, occasion) ?? OCCASIONS.other

/** How long until a meeting begins. */
export function timeLeft(startsAt: string, now: number): string {
  // Rounds to whole minutes first, so a meeting 20 seconds away already counts as begun.
  const minutes = Math.round((Date.parse(startsAt) - now) / 60_000)
  if (minutes <= 0) return 'جارٍ الآن'
  if (minutes < 60) return `بعد ${minutes} د`
  // 1439 minutes give 23 hours, while 3000 give two days; the remainder is dropped.
  return minutes < 1440 ? `بعد ${Math.floor(minutes / 60)} س` : `بعد ${daysText(Math.floor(minutes / 1440))}`
}

const day = (date: Text | undefined): string => (date ? fullDateText(date) : '')

/** The small facts below a text, those that are known. */
export function feedFacts(category: FeedCategory, item: FeedItem, now: number): string[] {
  // The lists of all categories are built on every call and one is picked at the end. Each must
  // therefore cope with items of other categories, which is why meetings first checks starts_at.
  const { starts_at, vacancies, closing, minutes } = item
  const facts = {
    news: [item.by, day(item.from)],
    decisions: [item.by, day(item.from)],
    jobs: [
      ...[item.department, item.location, labelOf(EMPLOYMENT, item.type) ?? item.type],
      ...[
        vacancies ? fillCounts('{n:شاغر واحد|شاغران|# شواغر|# شاغرًا|# شاغر}', { n: vacancies }) : '',
        closing ? `حتى ${day(closing)}` : '',
      ],
    ],
    meetings: starts_at
      ? [
          `${day(riyadhDate(starts_at))}, ${riyadhTimestamp(starts_at).slice(11, 16)}`,
          ...[timeLeft(starts_at, now), minutes ? `${minutes} د` : ''],
        ]
      : [],
    celebrations: [day(item.date)],
    achievements: [day(item.date)],
  }
  // Drops null, undefined and empty strings, so a job with 0 vacancies says nothing about them.
  return facts[category].flatMap(fact => fact || [])
}

/** Where an item leads. Anything but https is never opened. */
export function feedLink(category: FeedCategory, { link, url }: FeedItem): { href: string; text: string } | null {
  // Meetings read only link and all other categories only url.
  const [href, text] = category === 'meetings' ? [link, 'انضم إلى الاجتماع'] : [url, 'تفاصيل التقديم']
  return isHttpsUrl(href) ? { href, text } : null
}
