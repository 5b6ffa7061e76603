/*
 * Turns the three lists of HubNews into one flat list of ticker items. The helpers of hubContent
 * choose from each list first, vacancies and milestones must then also be recent, and what remains
 * is mapped to one shape. Announcements come first, then jobs, then celebrations; an empty list
 * adds nothing.
 */
import { activeAnnouncements, latestMilestones, openVacancies } from '../../foundation/collaboration/hubContent'
import type { HubNews } from '../../foundation/collaboration/jsonColumns'
import { diffDays, riyadhDate } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'
import { cardHeading } from '../../requests/occasions/cardKinds'

export interface TickerItem {
  id: string
  /**
   * Rows of different lists may share an id, so a prefix (ann-, job- or ms-) keeps the keys apart.
   */
  key: string
  kind: 'decree' | 'compliance' | 'calendar' | 'job' | 'celebration' | null
  title: string
  body: string
}

/** What the company is told today: announcements in force, new vacancies, and the occasions of the last week. */
export function buildTickerItems(
  { announcements, vacancies, milestones }: HubNews,
  today: string,
  lang: Lang,
): TickerItem[] {
  // Counts calendar days in Riyadh, not hours, with both ends included: on 2026-10-20, a moment at
  // 2026-10-05T22:00:00Z is already the 6th, so 14 days have passed and it still counts for 14. A
  // future moment gives a negative number and is left out.
  function isRecent(moment: string, days: number): boolean {
    const passed = diffDays(riyadhDate(moment), today)
    return passed >= 0 && passed <= days
  }
  // The first date that isn't empty decides: a vacancy approved long after it was created counts
  // from its publication or decision.
  return [
    ...activeAnnouncements(announcements, today).map(({ id, kind, title, body }) => ({
      id,
      key: `ann-${id}`,
      kind,
      title,
      body: body ?? '',
    })),
    ...openVacancies(vacancies, today)
      .filter(({ published_at, decided_at, created_at }) => isRecent(published_at || decided_at || created_at, 14))
      .map(({ id, job_title, department }) => ({
        id,
        key: `job-${id}`,
        kind: 'job' as const,
        title: job_title,
        body: department,
      })),
    ...latestMilestones(milestones, 20)
      .filter(({ event_date, created_at }) => isRecent(event_date || created_at, 7))
      .map(({ id, kind, title, person_name, template_key }) => ({
        id,
        key: `ms-${id}`,
        kind: 'celebration' as const,
        // The title of a greeting card names the person as well, in one language.
        title: template_key && person_name ? cardHeading(template_key, lang) : title,
        body: (kind === 'personal' && person_name) || '',
      })),
  ]
}
