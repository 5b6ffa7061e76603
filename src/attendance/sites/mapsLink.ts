import { toLatinDigits } from '../../foundation/text/numbers'
import { type Position, sixDecimals } from '../zoneMath'

/** A position on earth; null for what is none. Nobody works at 0, 0, where maps go without one. */
export function toCoordinates(lat: unknown, lng: unknown): Position | null {
  const [north, east] = [Number(lat), Number(lng)]
  const isOnEarth = Math.abs(north) <= 90 && Math.abs(east) <= 180 && (north !== 0 || east !== 0)
  return isOnEarth ? { lat: sixDecimals(north), lng: sixDecimals(east) } : null
}

const NUMBER = String.raw`(-?\d{1,3}(?:\.\d+)?)`
const COMMA = String.raw`[\s+]*,[\s+]*`

/** Where links and people write a position, the surest place first. */
const PLACES = [
  `!3d${NUMBER}!4d${NUMBER}`, // the marked place
  `[?&](?:q|query|ll|center|destination|daddr|sll)=${NUMBER}${COMMA}${NUMBER}`,
  `@${NUMBER}${COMMA}${NUMBER}`, // the middle of the map
  String.raw`^[^\d-]*${NUMBER}\s*°?\s*N?(?:\s*,\s*|\s+)${NUMBER}\s*°?\s*E?\s*$`,
  `mlat=${NUMBER}.*mlon=${NUMBER}`,
].map(place => new RegExp(place, 'is'))

/** They lead to a position only by way of the map service. */
const SHORT_LINK = /(?:^|\/\/)(?:maps\.app\.goo\.gl|goo\.gl|g\.co|g\.page)(?![\w.-])/i

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The position in a pasted map link, or in coordinates as people write them. */
export function parseMapsLink(typed: string): Position | { error: 'empty' | 'short' | 'none' } {
  const text = decoded(toLatinDigits(typed.trim()).replaceAll('،', ',').replaceAll('٫', '.'))
  if (!text) return { error: 'empty' }
  if (SHORT_LINK.test(text)) return { error: 'short' }
  for (const place of PLACES) {
    const [, lat, lng] = place.exec(text) ?? []
    const position = lat && toCoordinates(lat, lng)
    if (position) return position
  }
  return { error: 'none' }
}
