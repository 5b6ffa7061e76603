export type ZoneStatus = 'on' | 'expanded' | 'future' | 'expired' | 'off'

/** What is read of a site to know how it stands. */
export interface DatedZone {
  active?: boolean
  valid_from?: string | null
  valid_to?: string | null
  temp_radius_m?: number | null
  temp_until?: string | null
}

/** How a site stands on a day. It is open while it is on, and as long as it is expanded. */
export function zoneStatus(
  { active, valid_from, valid_to, temp_radius_m, temp_until }: DatedZone,
  day: string,
): ZoneStatus {
  if (active === false) return 'off'
  if (valid_from && valid_from > day) return 'future'
  if (valid_to && valid_to < day) return 'expired'
  return temp_radius_m && temp_until && temp_until >= day ? 'expanded' : 'on'
}
