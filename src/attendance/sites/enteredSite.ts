/*
 * Turns the raw values of a site form into a centre, a radius and an optional polygon, or into a
 * fault in both languages. The centre is settled first, from the link or the coordinate boxes, and
 * has to be there even when corners replace it later. The checks follow one another, and the first
 * that fails is the one reported. Accuracy and tolerance are checked on the way but are not part
 * of the result.
 */
import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import { isMissing } from '../../foundation/lists/table/columns'
import type { Bilingual } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { type Corner, type Position, parsePolygonText, polygonCentre, SITE_ACCURACY_DEFAULT_M } from '../zoneMath'
import { parseMapsLink } from './mapsLink'
import { SITE_FAULTS } from './zoneRules'

const LINK_FAULTS: Record<'short' | 'none', Bilingual> = {
  short: {
    ar: 'هذا رابط مختصر لا يمكن قراءته. افتحه في المتصفح ثم انسخ الرابط الطويل من شريط العنوان، أو اضغط مطولاً على الموقع في خرائط قوقل وانسخ الإحداثيات.',
    en: 'This is a short link and cannot be read. Open it in the browser and copy the long address from the address bar, or long-press the spot in Google Maps and copy the coordinates.',
  },
  none: {
    ar: 'لم أجد إحداثيات في هذا النص. الصق رابط خرائط قوقل الكامل أو الإحداثيات مثل 24.7136, 46.6753.',
    en: 'No coordinates found. Paste the full Google Maps link or coordinates like 24.7136, 46.6753.',
  },
}
const NO_CENTRE = {
  ar: 'الصق رابط خرائط قوقل أو اكتب الإحداثيات',
  en: 'Paste a Google Maps link or enter the coordinates',
}
const CORNER_FAULTS: Record<'format' | 'few' | 'range', Bilingual> = {
  format: {
    ar: 'اكتب كل زاوية في سطر بصيغة: 24.7136, 46.6753',
    en: 'One corner per line like: 24.7136, 46.6753',
  },
  few: { ar: 'الشكل يحتاج 3 زوايا على الأقل', en: 'A shape needs at least 3 corners' },
  range: {
    ar: 'إحداثيات الزوايا غير صحيحة (أو أكثر من 60 زاوية)',
    en: 'Invalid corner coordinates (or over 60 corners)',
  },
}
const NOT_ACCURACY = { ar: 'الخطأ المقبول بين 10 و500 متر', en: 'Accepted error is 10-500 m' }
const NOT_TOLERANCE = { ar: 'هامش السماح بين 0 و100 متر', en: 'Tolerance is 0-100 m' }

/** The boxes hold what a pasted link said, unless somebody mended that afterwards. */
function centreOf({ link, lat, lng }: FormValues): Position | { fault: Bilingual } {
  const found = parseMapsLink(textOf(link))
  // An empty link is no fault, since the boxes can give the place alone. A link that can't be read
  // is refused even when both boxes are filled.
  if ('error' in found && found.error !== 'empty') return { fault: LINK_FAULTS[found.error] }
  // One empty box is enough to take both numbers from the link, so that a typed latitude is never
  // paired with the longitude of another place.
  if (isMissing(lat) || isMissing(lng)) return 'lat' in found ? found : { fault: NO_CENTRE }
  const typed = { lat: Number(lat), lng: Number(lng) }
  // Text that is no number becomes NaN, which fails these comparisons and ends as a fault too.
  return Math.abs(typed.lat) <= 90 && Math.abs(typed.lng) <= 180 ? typed : { fault: NO_CENTRE }
}

/**
 * A missing value counts as inside, which keeps these fields optional. Both limits are allowed:
 * 500 passes for the accuracy, 501 doesn't.
 */
const isOutside = (entered: unknown, from: number, to: number): boolean =>
  !isMissing(entered) && !(Number(entered) >= from && Number(entered) <= to)

interface Shape extends Position {
  radius_m: number
  polygon: Corner[] | null
}

/** Where a site lies and how far it reaches, as the form says, or what is wrong with that. */
export function enteredSite(values: FormValues): Shape | { fault: Bilingual } {
  const centre = centreOf(values)
  if ('fault' in centre) return centre
  const corners = parsePolygonText(textOf(values.corners))
  if (corners.error) return { fault: CORNER_FAULTS[corners.error] }
  if (isOutside(values.max_accuracy_m, 10, 500)) return { fault: NOT_ACCURACY }
  if (isOutside(values.edge_buffer_m, 0, 100)) return { fault: NOT_TOLERANCE }
  const polygon = corners.poly ?? null
  // Corners outrank what was typed: centre and radius both come from polygonCentre.
  if (polygon) return { ...polygonCentre(polygon), polygon }
  // An empty or zero radius takes the default, 150 by the tests, while -5 is kept and refused
  // below.
  const radius_m = num(values.radius_m) || SITE_ACCURACY_DEFAULT_M
  return radius_m > 0 ? { ...centre, radius_m, polygon } : { fault: SITE_FAULTS.radius }
}
