import { describe, expect, test } from 'vitest'
import {
  type Corner,
  distanceToZone,
  formatClock12h,
  formatTimeOfDay,
  haversineMeters,
  parseClockText,
  parsePolygonText,
  polygonCentre,
  polygonToText,
} from './zoneMath'

test.each([
  ['9', '09:00'],
  ['930', '09:30'],
  ['0930', '09:30'],
  ['9.30', '09:30'],
  ['9 30', '09:30'],
  ['9:5', '09:05'],
  ['23:59', '23:59'],
  ['08:30:59', '08:30'],
  ['5:15:00 PM', '17:15'],
  ['08:30:60', ''],
  ['٩', '09:00'],
  ['١٧:٤٥', '17:45'],
  ['۰۷۳۰', '07:30'],
  ['5 م', '17:00'],
  ['٥:٣٠ مساءً', '17:30'],
  ['٨ صباحاً', '08:00'],
  ['5pm', '17:00'],
  ['5.15 P.M.', '17:15'],
  ['12 ص', '00:00'],
  ['12 pm', '12:00'],
  ['\u200f8:15 ص\u200f', '08:15'],
  ['13 pm', ''],
  ['0 am', ''],
  ['9:60', ''],
  ['24', ''],
  ['2400', ''],
  ['8 noon', ''],
  ['8 غدا', ''],
  ['12345', ''],
  ['م', ''],
  ['', ''],
  [null, ''],
])('the time typed as %j is %j', (typed, time) => {
  expect(parseClockText(typed)).toBe(time)
})

test.each([
  ['00:05', 'en', '12:05 AM'],
  ['12:00', 'en', '12:00 PM'],
  ['13:07', 'en', '1:07 PM'],
  ['12:00', 'ar', '12:00 م'],
  ['00:00', 'ar', '12:00 ص'],
  ['25:00', 'ar', '—'],
  ['', 'ar', '—'],
] as const)('%j reads as a clock in %s', (time, lang, shown) => {
  expect(formatClock12h(time, lang)).toBe(shown)
})

test.each([
  ['2026-10-04T05:01:00Z', {}, '8:01 AM'],
  ['2026-10-04T22:30:00+00:00', {}, '1:30 AM'],
  ['2026-10-04T08:01:00', {}, '8:01 AM'],
  ['2026-10-04T05:01:00Z', { tz: 'Asia/Dubai' }, '9:01 AM'],
  ['2026-10-04T21:00:00Z', { tz: 'Asia/Riyadh' }, '12:00 AM'],
  ['soonZ', {}, '—'],
  [null, { fallback: '' }, ''],
])('the stamp %j with %j is %j', (stamp, options, shown) => {
  expect(formatTimeOfDay(stamp, 'en', options)).toBe(shown)
})

const square: Corner[] = [
  [24.7126, 46.6743],
  [24.7126, 46.6763],
  [24.7146, 46.6763],
  [24.7146, 46.6743],
]

describe('a zone', () => {
  const centre = { lat: 24.7136, lng: 46.6753 }
  /** Metres north of the centre, as the measure along the ground has them. */
  const north = (metres: number) => [centre.lat + (metres / 6_371_000) * (180 / Math.PI), centre.lng] as const

  test.each([
    ['outside', 200, 150, 50],
    ['inside', 120, 150, 0],
    ['outside one that names no radius', 200, null, 50],
  ])('is a circle: %s', (_, metres, radius_m, distance) => {
    expect(distanceToZone(...north(metres), { ...centre, radius_m, polygon: null })).toBeCloseTo(distance, 3)
  })

  const zone = { lat: 0, lng: 0, radius_m: 1, polygon: square }
  const metreOfLng = 1 / (111_320 * Math.cos((centre.lat * Math.PI) / 180))
  test.each([
    ['inside', centre.lat, centre.lng, 0],
    ['100 m east of a side', centre.lat, 46.6763 + 100 * metreOfLng, 100],
    ['30 m north and 40 m west of a corner', 24.7146 + 30 / 110_540, 46.6743 - 40 * metreOfLng, 50],
  ])('is a polygon: %s', (_, lat, lng, distance) => {
    expect(distanceToZone(lat, lng, zone)).toBeCloseTo(distance, 1)
  })

  test('can have a bay, which lies outside', () => {
    const polygon: Corner[] = [square[0], [24.7145, 46.6753], ...square.slice(1)]
    expect(distanceToZone(24.713, 46.6744, { ...zone, polygon })).toBe(0)
    expect(distanceToZone(24.713, 46.6753, { ...zone, polygon })).toBeGreaterThan(10)
  })
})

test('a polygon is covered by a circle for those who know only circles', () => {
  expect(polygonCentre(square)).toEqual({ lat: 24.7136, lng: 46.6753, radius_m: 151 })
  const tiny = square.map(([lat, lng]): Corner => [24.7 + (lat - 24.7) / 100, 46.6 + (lng - 46.6) / 100])
  expect(polygonCentre(tiny).radius_m).toBe(20)
  expect(haversineMeters({ lat: 0, lng: 0 }, { lat: 0, lng: 180 })).toBeCloseTo(Math.PI * 6_371_000, 0)
})

test.each([
  ['24.7126, 46.6743\r\n\n 24.7126;46.6763 \n24.7146 46.6763', { poly: square.slice(0, 3) }],
  [' \n ', { poly: null }],
  ['24.7, 46.6\n24.8, 46.6', { error: 'few' }],
  ['24.7, 46.6, 3\n24.8, 46.6\n24.9, 46.7', { error: 'format' }],
  ['+24.7, 46.6\n24.8, 46.6\n24.9, 46.7', { error: 'format' }],
  ['95, 46.6\n24.8, 46.6\n24.9, 46.7', { error: 'range' }],
  [Array(61).fill('24.7, 46.6').join('\n'), { error: 'range' }],
])('corners typed as %j', (text, read) => {
  expect(parsePolygonText(text)).toEqual(read)
})

test('corners are shown as they are typed', () => {
  expect(parsePolygonText(polygonToText(square))).toEqual({ poly: square })
  expect(polygonToText(square.slice(0, 2))).toBe('')
})
