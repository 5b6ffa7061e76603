import { num } from '../../foundation/text/numbers.ts'
import { type DatedZone, zoneStatus } from '../sites/zoneStatus.ts'
import type { Zone } from '../zoneMath.ts'

interface Site extends Zone, DatedZone {
  name: string
  /** None: everybody. */
  employee_ids?: string[] | null
}

/** The sites in force on a day at which an employee can check in, each as wide as it is that day. */
export const openSites = <Place extends Site>(sites: readonly Place[], employeeId: string, date: string): Place[] =>
  sites.flatMap(site => {
    const status = zoneStatus(site, date)
    const isHis = !site.employee_ids?.length || site.employee_ids.includes(employeeId)
    if (!isHis || (status !== 'on' && status !== 'expanded')) return []
    if (status !== 'expanded') return site
    // A site that has grown since isn't narrowed by its expansion, and the circle of one with corners covers all of them.
    return { ...site, polygon: null, radius_m: Math.max(num(site.temp_radius_m), num(site.radius_m)) }
  })
