import { num } from '../foundation/text/numbers.ts'
import { haversineMeters, type Position, type Zone } from './zoneMath.ts'

export type GeofenceAnswer =
  | { required: false; ok: true; site: null }
  | { required: true; ok: false; site: null; reason: 'no_location' }
  | { required: true; ok: boolean; site: string; distance: number }

/**
 * Whether somebody who checks in at a computer is at work: within the circle of the nearest site. Phones are asked more,
 * by their server.
 */
export function checkGeofence(
  position: Position | null | undefined,
  sites: readonly (Zone & { name: string; active?: boolean })[],
): GeofenceAnswer {
  const active = sites.filter(site => site.active !== false)
  if (active.length === 0) return { required: false, ok: true, site: null }
  if (!position || !Number.isFinite(position.lat) || !Number.isFinite(position.lng)) {
    return { required: true, ok: false, site: null, reason: 'no_location' }
  }
  const [nearest] = active
    .map(site => ({ site, distance: haversineMeters(position, { lat: num(site.lat), lng: num(site.lng) }) }))
    .sort((one, other) => one.distance - other.distance)
  return {
    required: true,
    ok: nearest.distance <= num(nearest.site.radius_m),
    site: nearest.site.name,
    distance: Math.round(nearest.distance),
  }
}
