import type { Zone } from '../zoneMath.ts'

interface Site extends Zone {
  name: string
  active?: boolean
  valid_from?: string | null
  valid_to?: string | null
  /** None: everybody. */
  employee_ids?: string[] | null
  temp_radius_m?: number | null
  temp_until?: string | null
}

/** The sites in force on a day at which an employee can check in, each as wide as it is that day. */
export const openSites = <Place extends Site>(sites: readonly Place[], employeeId: string, date: string): Place[] =>
  sites
    .filter(
      ({ active, valid_from, valid_to, employee_ids }) =>
        active !== false &&
        (!valid_from || valid_from <= date) &&
        (!valid_to || date <= valid_to) &&
        (!employee_ids?.length || employee_ids.includes(employeeId)),
    )
    .map(site =>
      site.temp_radius_m && site.temp_until && date <= site.temp_until
        ? { ...site, radius_m: site.temp_radius_m }
        : site,
    )
