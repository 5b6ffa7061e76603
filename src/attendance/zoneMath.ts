// The office, the phones and the server read clocks and measure zones by these.
import { riyadhTimestamp } from '../foundation/text/dates.ts'
import { num, textOf, toLatinDigits } from '../foundation/text/numbers.ts'

// Clocks -------------------------------------------------------------------------------------------------------------

const MORNING = ['ص', 'صباحا', 'صباحاً', 'am', 'a.m', 'a.m.', 'a']
const EVENING = ['م', 'مساء', 'مساءً', 'مساءا', 'pm', 'p.m', 'p.m.', 'p']

const pad = (part: number): string => String(part).padStart(2, '0')

/** A time as people type it, as "HH:MM": "9", "930", "9.30", "٥ م", "5pm". Empty for what is no time. */
export function parseClockText(typed: unknown): string {
  const text = toLatinDigits(typed)
    .replace(/\p{Cf}/gu, '') // marks that only keep a time in order inside Arabic text
    .trim()
  const word = /[a-z.\u0600-\u06ff]+$/i.exec(text)?.[0] ?? ''
  const half = word.toLowerCase()
  const evening = EVENING.includes(half)
  if (half && !evening && !MORNING.includes(half)) return ''

  const clock = text
    .slice(0, text.length - word.length)
    .trim()
    .replace(/[.\s]/g, ':')
  const found = /^(\d\d?)(?::(\d\d?)(?::[0-5]\d)?)?$/.exec(clock) ?? /^(\d\d?)(\d\d)$/.exec(clock)
  if (!found) return ''
  const [hour, minute] = [Number(found[1]), Number(found[2] ?? 0)]
  if (minute > 59 || hour > 23 || (half && (hour < 1 || hour > 12))) return ''
  return `${pad(half ? (hour % 12) + (evening ? 12 : 0) : hour)}:${pad(minute)}`
}

type Language = 'ar' | 'en'

/** "HH:MM" as people read it: "5:30 م". */
export function formatClock12h(time: unknown, lang: Language = 'ar', fallback = '—'): string {
  const [, hours, minutes] = /^(\d\d?):(\d\d)/.exec(textOf(time).trim()) ?? []
  const hour = Number(hours)
  if (!hours || hour > 23 || Number(minutes) > 59) return fallback
  const half = lang === 'ar' ? (hour < 12 ? 'ص' : 'م') : hour < 12 ? 'AM' : 'PM'
  return `${hour % 12 || 12}:${minutes} ${half}`
}

/** The time of day of a stored stamp. One without a zone was written as the clock on the wall showed it. */
export function formatTimeOfDay(
  stamp: string | null | undefined,
  lang: Language = 'ar',
  { tz, fallback = '—' }: { tz?: string; fallback?: string } = {},
): string {
  if (!stamp) return fallback
  if (!tz && !/(Z|[+-]\d\d:?\d\d)$/.test(stamp)) return formatClock12h(stamp.slice(11, 16), lang, fallback)
  const instant = new Date(stamp)
  if (Number.isNaN(instant.getTime())) return fallback
  const time = tz
    ? instant.toLocaleTimeString('en-GB', { timeZone: tz, hour: '2-digit', minute: '2-digit' })
    : riyadhTimestamp(instant).slice(11, 16)
  return formatClock12h(time, lang, fallback)
}

// Zones --------------------------------------------------------------------------------------------------------------

export type Corner = [lat: number, lng: number]
export type Position = { lat: number; lng: number }
/** A circle, unless it has corners. */
export type Zone = Position & { radius_m?: number | null; polygon?: Corner[] | null }

/** In metres: the radius of a zone that names none, and the error of a position that it accepts. */
export const SITE_ACCURACY_DEFAULT_M = 150
/** A position with a larger error is too weak for any zone. */
export const GPS_ACCURACY_LIMIT_M = 500

const EARTH_RADIUS_M = 6_371_000
const radians = (degrees: number): number => (degrees * Math.PI) / 180

/** Metres between two positions along the ground. */
export function haversineMeters(from: Position, to: Position): number {
  const [fromLat, toLat] = [radians(from.lat), radians(to.lat)]
  const half =
    Math.sin((toLat - fromLat) / 2) ** 2 +
    Math.cos(fromLat) * Math.cos(toLat) * Math.sin(radians(to.lng - from.lng) / 2) ** 2
  return 2 * EARTH_RADIUS_M * Math.asin(Math.min(1, Math.sqrt(half)))
}

const isWithin = (value: unknown, limit: number): boolean =>
  value !== null && value !== '' && Math.abs(Number(value)) <= limit

export const isValidPolygon = (value: unknown): value is Corner[] =>
  Array.isArray(value) &&
  value.length >= 3 &&
  value.length <= 60 &&
  value.every(
    corner => Array.isArray(corner) && corner.length === 2 && isWithin(corner[0], 90) && isWithin(corner[1], 180),
  )

/** Each side of a polygon by its two ends, the one that closes it first. */
const sidesOf = (polygon: Corner[]): [Corner, Corner][] =>
  polygon.map((corner, at) => [polygon.at(at - 1) ?? corner, corner])

/** Counts the sides that lie east of the point: an odd number surrounds it. */
function pointInPolygon(lat: number, lng: number, polygon: Corner[]): boolean {
  const sides = sidesOf(polygon).filter(([[fromLat, fromLng], [toLat, toLng]]) => {
    if (fromLat > lat === toLat > lat) return false
    return lng < toLng + ((fromLng - toLng) * (lat - toLat)) / (fromLat - toLat)
  })
  return sides.length % 2 === 1
}

/** Metres from a position to the edge of a zone; 0 inside. */
export function distanceToZone(lat: number, lng: number, { polygon, radius_m, ...centre }: Zone): number {
  if (!isValidPolygon(polygon)) {
    const zone = { lat: num(centre.lat), lng: num(centre.lng) }
    return Math.max(0, haversineMeters({ lat, lng }, zone) - (num(radius_m) || SITE_ACCURACY_DEFAULT_M))
  }
  if (pointInPolygon(lat, lng, polygon)) return 0

  // So near, the ground is flat.
  const metres = ([cornerLat, cornerLng]: Corner) => ({
    x: (cornerLng - lng) * 111_320 * Math.cos(radians(lat)),
    y: (cornerLat - lat) * 110_540,
  })
  const distances = sidesOf(polygon).map(([from, to]) => {
    const [start, end] = [metres(from), metres(to)]
    const [dx, dy] = [end.x - start.x, end.y - start.y]
    const along = -(start.x * dx + start.y * dy) / (dx ** 2 + dy ** 2 || 1)
    const nearest = Math.min(1, Math.max(0, along))
    return Math.hypot(start.x + nearest * dx, start.y + nearest * dy)
  })
  return Math.min(...distances)
}

const meanOf = (values: number[]): number => values.reduce((sum, value) => sum + value, 0) / values.length
/** As exact as ten centimetres on the ground. */
export const sixDecimals = (degrees: number): number => Math.round(degrees * 1e6) / 1e6

/** The circle that covers a polygon, for readers that know only circles. */
export function polygonCentre(polygon: Corner[]): Position & { radius_m: number } {
  const centre = { lat: meanOf(polygon.map(([lat]) => lat)), lng: meanOf(polygon.map(([, lng]) => lng)) }
  const farthest = Math.max(...polygon.map(([lat, lng]) => haversineMeters(centre, { lat, lng })))
  return {
    lat: sixDecimals(centre.lat),
    lng: sixDecimals(centre.lng),
    radius_m: Math.min(5000, Math.max(20, Math.ceil(farthest))),
  }
}

const NUMBER = String.raw`(-?\d+(?:\.\d+)?)`
const CORNER_LINE = new RegExp(String.raw`^${NUMBER}(?:\s*[,;]\s*|\s+)${NUMBER}$`)

/** A zone's corners as people type or paste them, one a line. Without any the zone stays a circle. */
export function parsePolygonText(
  text: string,
): { poly: Corner[] | null; error?: undefined } | { poly?: undefined; error: 'format' | 'few' | 'range' } {
  const lines = text
    .split(/[\r\n]+/)
    .map(line => line.trim())
    .filter(line => line !== '')
  if (lines.length === 0) return { poly: null }
  const poly: Corner[] = []
  for (const line of lines) {
    const corner = CORNER_LINE.exec(line)
    if (!corner) return { error: 'format' }
    poly.push([Number(corner[1]), Number(corner[2])])
  }
  if (poly.length < 3) return { error: 'few' }
  return isValidPolygon(poly) ? { poly } : { error: 'range' }
}

export const polygonToText = (polygon: unknown): string =>
  isValidPolygon(polygon) ? polygon.map(([lat, lng]) => `${lat}, ${lng}`).join('\n') : ''
