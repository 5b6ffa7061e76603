/*
 * Checks what keeps a zone from being saved, and how a zone stands on a given day. The first table
 * expects the code of an issue, or null for none. The second keeps the day at 2026-10-10 and moves
 * the dates of the zone around it.
 */
import { expect, test } from 'vitest'
import { workSiteIssues } from './zoneRules'
import { zoneStatus } from './zoneStatus'

const polygon = [
  [24, 46],
  [25, 46],
  [25, 47],
]

test.each([
  ['a usual radius', { radius_m: 150 }, null],
  ['one too small', { radius_m: 40 }, 'radius'],
  ['one too large', { radius_m: 6000 }, 'radius'],
  ['corners, which make their own', { radius_m: 20, polygon }, null],
  ['two corners, which make no shape', { radius_m: 20, polygon: polygon.slice(1) }, 'radius'],
  ['an expansion that adds nothing', { radius_m: 150, temp_radius_m: 150, temp_until: '2026-10-10' }, 'temp_radius'],
  ['an expansion without an end', { radius_m: 150, temp_radius_m: 300 }, 'temp_until'],
  ['an end before its start', { radius_m: 150, valid_from: '2026-10-10', valid_to: '2026-10-09' }, 'valid'],
])('the rules of a zone with %s', (_, zone, issue) => {
  expect(workSiteIssues(zone)).toBe(issue)
})

const wide = { temp_radius_m: 300, temp_until: '2026-10-10' }

// The order of the answers matters here: a validity that ended on the 9th outranks an expansion
// still running, and a zone valid for the 10th alone is open on it.
test.each([
  ['off', { active: false, valid_from: '2026-11-01' }],
  ['future', { valid_from: '2026-10-11' }],
  ['expired', { ...wide, valid_to: '2026-10-09' }],
  ['expanded', { ...wide, valid_from: '2026-10-10', valid_to: '2026-10-10' }],
  ['on', { ...wide, temp_until: '2026-10-09' }],
] as const)('a zone is %s', (status, zone) => {
  expect(zoneStatus(zone, '2026-10-10')).toBe(status)
})
