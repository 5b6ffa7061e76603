/*
 * Decides whether the rules of a zone may be saved, and words the faults and states of zones in
 * both languages. workSiteIssues answers with a code, for which SITE_FAULTS has the text;
 * enteredSite uses its radius text as well. ZONE_STATUSES gives a label and a tone to each state
 * that zoneStatus can return.
 */
import type { WorkSite } from '../../foundation/backend/schema'
import { isMissing } from '../../foundation/lists/table/columns'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { isValidPolygon } from '../zoneMath'
import type { ZoneStatus } from './zoneStatus'

type SiteIssue = 'radius' | 'temp_radius' | 'temp_until' | 'valid'

export const SITE_FAULTS: Record<SiteIssue, Bilingual> = {
  radius: { ar: 'النطاق بين 50 و 5000 متر', en: 'Radius must be 50 to 5000 m' },
  temp_radius: {
    ar: 'التوسعة المؤقتة يجب أن تكون أكبر من النطاق الأساسي (حتى 5000 م)',
    en: 'The temporary radius must exceed the normal radius (max 5000 m)',
  },
  temp_until: { ar: 'حدّد تاريخ انتهاء التوسعة المؤقتة', en: 'Set when the temporary expansion ends' },
  valid: { ar: 'تاريخ نهاية الصلاحية قبل البداية', en: 'Valid-to is before valid-from' },
}

const isRadius = (metres: unknown): boolean => num(metres) >= 50 && num(metres) <= 5000

/** What keeps the rules of a zone from being saved. The radius of one with corners follows from them. */
export function workSiteIssues(zone: { [Field in keyof WorkSite]?: unknown }): SiteIssue | null {
  if (!isValidPolygon(zone.polygon) && !isRadius(zone.radius_m)) return 'radius'
  if (!isMissing(zone.temp_radius_m)) {
    // The expansion must be larger, not equal: over a radius of 150, 150 is refused and 151
    // passes. A zone with corners is compared by its radius_m too.
    if (!isRadius(zone.temp_radius_m) || num(zone.temp_radius_m) <= num(zone.radius_m)) return 'temp_radius'
    if (!zone.temp_until) return 'temp_until'
  }
  // Dates written as YYYY-MM-DD sort as text in the order of time. Equal dates pass as a validity
  // of one day, and a missing one leaves that side open.
  return zone.valid_from && zone.valid_to && textOf(zone.valid_to) < textOf(zone.valid_from) ? 'valid' : null
}

export const ZONE_STATUSES: StatusTable<ZoneStatus> = {
  on: { ar: 'ساري', en: 'Active', tone: 'good' },
  expanded: { ar: 'موسّع مؤقتًا', en: 'Temporarily expanded', tone: 'warn' },
  future: { ar: 'لم يبدأ', en: 'Not started', tone: 'info' },
  expired: { ar: 'منتهي', en: 'Expired', tone: 'none' },
  off: { ar: 'موقوف', en: 'Off', tone: 'none' },
}
