import type { StaffPermissions } from '../access/permissions'
import type { AdDesign } from '../ads/design'

/** Forms store what was typed, so a number can stand as text. */
export type Figure = number | string

/**
 * What the JSON columns of the tables hold, and the JSON arguments and answers of the procedures.
 * Each module adds its own in a `jsonColumns.ts` of its folder. `npm run types` reads the names from
 * all of them; what isn't listed is typed as unknown.
 */
export interface JsonColumns {
  'employees.permissions': StaffPermissions
  'staff_logins.permissions': StaffPermissions
  'platform_settings.publisher_info': Record<string, string>
  'ads.design': AdDesign
}
