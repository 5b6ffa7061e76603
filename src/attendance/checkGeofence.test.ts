import { expect, test } from 'vitest'
import { checkGeofence } from './checkGeofence'

const metres = (distance: number) => (distance / 6_371_000) * (180 / Math.PI)
const office = { name: 'Office', lat: 24.7, lng: 46.6, radius_m: 150, active: true }
const depot = { ...office, name: 'Depot', lat: 24.7 + metres(1000), radius_m: 2000 }
const here = { lat: 24.7 - metres(180), lng: 46.6 }

test.each([
  ['no zone is in use', here, [{ ...office, active: false }], { required: false, ok: true, site: null }],
  ['the device knows no position', null, [office], { required: true, ok: false, site: null, reason: 'no_location' }],
  [
    'outside the nearest, though inside a wider one',
    here,
    [depot, office],
    { ok: false, site: 'Office', distance: 180 },
  ],
  ['inside', { lat: 24.7, lng: 46.6 }, [depot, office], { required: true, ok: true, site: 'Office', distance: 0 }],
])('checking in when %s', (_, position, sites, answer) => {
  expect(checkGeofence(position, sites)).toMatchObject(answer)
})
