import { expect, test } from 'vitest'
import { openSites } from './openSites'

const CORNERS: [number, number][] = [
  [24, 46],
  [24, 47],
  [25, 47],
]
const site = { name: 'Gate', lat: 24.7, lng: 46.7, radius_m: 150 }
const TODAY = '2026-10-20'

test.each([
  ['open to everybody', {}, 150],
  ['switched off', { active: false }, undefined],
  ['not yet open', { valid_from: '2026-10-21' }, undefined],
  ['open for the last day', { valid_to: TODAY }, 150],
  ['closed since yesterday', { valid_to: '2026-10-19' }, undefined],
  ["others' site", { employee_ids: ['omar'] }, undefined],
  ['his site', { employee_ids: ['omar', 'sara'] }, 150],
  ['wider for these days', { temp_radius_m: 400, temp_until: TODAY }, 400],
  ['wider than its corners', { polygon: CORNERS, temp_radius_m: 400, temp_until: TODAY }, 400],
  ['no longer wider', { temp_radius_m: 400, temp_until: '2026-10-19' }, 150],
])('%s', (_, more, radius) => {
  const [open] = openSites([{ ...site, polygon: null, ...more }], 'sara', TODAY)
  expect([open?.radius_m, open?.polygon ?? null]).toEqual([radius, null])
})
