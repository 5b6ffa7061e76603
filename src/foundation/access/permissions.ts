import { ALL_VIEWS, BASE_VIEWS, type ViewKey } from './views'

export const APPROVAL_DEPARTMENTS = ['hr', 'warehouse', 'finance'] as const
export type ApprovalDepartment = (typeof APPROVAL_DEPARTMENTS)[number]

/** Rights of the employee app's administration, kept beside the views although nothing opens for them. */
export const EXTRA_PERMISSIONS = ['mobile_devices', 'mobile_stop_approve'] as const
export type GrantedView = ViewKey | (typeof EXTRA_PERMISSIONS)[number]

export const GRANT_KEYS = [
  'shared_services.news.view',
  'shared_services.news.create',
  'shared_services.news.edit',
  'shared_services.news.publish',
  'shared_services.news.delete',
  'shared_services.decisions.create',
  'shared_services.celebrations.publish',
  'shared_services.celebrations.templates',
  'shared_services.jobs.manage',
  'shared_services.directory.view',
  'shared_services.directory.create',
  'shared_services.directory.edit',
  'shared_services.directory.import',
  'shared_services.directory.export',
  'shared_services.directory.manage_department',
  'requests.oversight',
] as const
export type GrantKey = (typeof GRANT_KEYS)[number]

/** What a staff member may do, as stored. */
export interface StaffPermissions {
  views: GrantedView[]
  approvals: ApprovalDepartment[]
  grants?: GrantKey[]
  branches?: string[]
}

export interface UserAccess {
  views: GrantedView[]
  approvals: ApprovalDepartment[]
  grants: GrantKey[]
  /** Staff only; an empty list means every branch. */
  branches?: string[]
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const known = <T>(keys: readonly T[], list: unknown[]): T[] => keys.filter(key => list.includes(key))

export const pickGrantKeys = (list: unknown): GrantKey[] => known(GRANT_KEYS, listOf(list))

/** The branch ids of a stored record: texts of sensible length, each once, at most a hundred. */
export function cleanIdList(value: unknown): string[] {
  const ids = listOf(value).filter((id): id is string => typeof id === 'string' && id.length > 0 && id.length <= 64)
  return [...new Set(ids)].slice(0, 100)
}

function storedRecord(value: unknown): Record<string, unknown> {
  let record = value
  if (typeof value === 'string') {
    try {
      record = JSON.parse(value)
    } catch {
      return {}
    }
  }
  return typeof record === 'object' && record !== null ? (record as Record<string, unknown>) : {}
}

/** Views that were split off others since a record of the first version was written. */
function upgradeViews(views: unknown[]): unknown[] {
  const upgraded = [...views]
  if (views.includes('crm') || views.includes('invoices')) upgraded.push('sales')
  if (views.includes('crm')) upgraded.push('marketing')
  if (views.includes('cost_centers')) upgraded.push('projects')
  return upgraded
}

/** Reads a permission record or its JSON text; unknown keys fall away and it never fails. */
export function parseStaffPermissions(value: unknown): StaffPermissions {
  const record = storedRecord(value)
  const stored = listOf(record.views)
  const views = record.ver === 2 ? stored : upgradeViews(stored)
  const grants = pickGrantKeys(record.grants)
  const branches = cleanIdList(record.branches)
  return {
    views: known<GrantedView>([...ALL_VIEWS, ...EXTRA_PERMISSIONS], views),
    approvals: known(APPROVAL_DEPARTMENTS, listOf(record.approvals)),
    ...(grants.length > 0 && { grants }),
    ...(branches.length > 0 && { branches }),
  }
}

export interface Role {
  isOwner: boolean
  isAdmin: boolean
  /** The staff member who is acting, if any. */
  staff?: { permissions?: unknown } | null
}

export function roleAccess({ isOwner, isAdmin, staff }: Role): UserAccess {
  if (isOwner || isAdmin) {
    return {
      views: [...BASE_VIEWS, ...ALL_VIEWS],
      approvals: [...APPROVAL_DEPARTMENTS],
      grants: [...GRANT_KEYS],
    }
  }
  if (!staff) return { views: [...BASE_VIEWS], approvals: [], grants: [] }
  const { views, approvals, grants = [], branches = [] } = parseStaffPermissions(staff.permissions)
  return { views: [...BASE_VIEWS, ...views], approvals, grants, branches }
}

/** What buttons take beside the view that shows them: approval for one department, for any, or an administrator. */
export type Authority = ApprovalDepartment | 'any' | 'admin'

/** The first of these that somebody hasn't. */
export const lackedAuthority = (
  { isAdmin, access: { approvals } }: { isAdmin: boolean; access: Pick<UserAccess, 'approvals'> },
  takes: readonly Authority[],
): Authority | undefined =>
  isAdmin
    ? undefined
    : takes.find(one => (one === 'any' ? approvals.length === 0 : !approvals.some(department => department === one)))

export type Right = GrantedView | GrantKey | 'admin'

/** All that can decide whether a user finds a tab. */
export const rightsOf = ({ isAdmin, access }: { isAdmin: boolean; access: UserAccess }): Right[] => [
  ...access.views,
  ...access.grants,
  ...(isAdmin ? (['admin'] as const) : []),
]
