import type { GuideDepartment } from './catalogue'
import { INDUSTRY_DEPARTMENTS } from './content/industryDepartments'
import { OFFICE_DEPARTMENTS } from './content/officeDepartments'
import { TEAM_DEPARTMENTS } from './content/teamDepartments'
import { TRADE_DEPARTMENTS } from './content/tradeDepartments'

/** All departments, as the guide lists them. */
export const GUIDE_DEPARTMENTS: GuideDepartment[] = [
  ...TRADE_DEPARTMENTS,
  ...TEAM_DEPARTMENTS,
  ...INDUSTRY_DEPARTMENTS,
  ...OFFICE_DEPARTMENTS,
]
