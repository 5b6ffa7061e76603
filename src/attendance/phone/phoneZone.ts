import { num } from '../../foundation/text/numbers.ts'
import {
  distanceToZone,
  GPS_ACCURACY_LIMIT_M,
  haversineMeters,
  isValidPolygon,
  SITE_ACCURACY_DEFAULT_M,
  type Zone,
} from '../zoneMath.ts'

export interface PhoneZone extends Zone {
  name: string
  /** The error of a position that it accepts, and how far beyond its edge counts as inside; in metres. */
  max_accuracy_m?: number | null
  edge_buffer_m?: number | null
}

/** A phone's position with its error in metres. */
export interface Fix {
  lat: number
  lng: number
  acc: number
}

export type ZoneSpot =
  /** Nothing to be inside of. */
  | { kind: 'open' }
  /** Too vague; `limit` where the nearest zone is stricter than all are. */
  | { kind: 'weak'; acc: number; limit?: number }
  /** Metres to the centre and to the edge of the nearest zone. One with corners has no radius. */
  | { kind: 'inside' | 'outside'; dist: number; gap: number; site: string; radius: number | null }

/** Where a phone stands. Its page and the server go by the same rule. */
export function phoneZone(fix: Fix, sites: readonly PhoneZone[]): ZoneSpot {
  if (sites.length === 0) return { kind: 'open' }
  if (!(fix.acc <= GPS_ACCURACY_LIMIT_M)) return { kind: 'weak', acc: fix.acc }
  const [nearest] = sites
    .map(site => ({
      site,
      gap: distanceToZone(fix.lat, fix.lng, site),
      dist: haversineMeters(fix, { lat: num(site.lat), lng: num(site.lng) }),
    }))
    .sort((one, other) => one.gap - other.gap || one.dist - other.dist)

  const { site, gap, dist } = nearest
  const limit = num(site.max_accuracy_m) || SITE_ACCURACY_DEFAULT_M
  if (fix.acc > limit) return { kind: 'weak', acc: fix.acc, limit }
  return {
    kind: gap <= num(site.edge_buffer_m) ? 'inside' : 'outside',
    dist: Math.round(dist),
    gap: Math.round(gap),
    site: site.name,
    radius: isValidPolygon(site.polygon) ? null : num(site.radius_m) || SITE_ACCURACY_DEFAULT_M,
  }
}
