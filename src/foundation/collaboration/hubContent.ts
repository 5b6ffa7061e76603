import type { Lang } from '../text/language'
import { newestFirst } from '../text/order'
import { hubContentText } from './texts'

type Dated = { created_at?: string | null }

const day = (value: string | null | undefined): string => (value ?? '').slice(0, 10)

interface Announced extends Dated {
  active?: boolean | null
  starts_on?: string | null
  ends_on?: string | null
  /** When its words or its time were last changed. */
  changed_at?: string | null
}

/** Why an announcement isn't on the wall; null for one that is. */
export function offTheWall(row: Announced, today: string): 'stopped' | 'coming' | 'over' | null {
  if (row.ends_on && day(row.ends_on) < today) return 'over'
  if (row.active === false) return 'stopped'
  return row.starts_on && day(row.starts_on) > today ? 'coming' : null
}

/** The latest news first: what was changed is news again. */
export const latestAnnouncements = <R extends Announced>(rows: R[]): R[] =>
  rows.toSorted((a, b) => newestFirst(a.changed_at ?? a.created_at, b.changed_at ?? b.created_at))

export const activeAnnouncements = <R extends Announced>(rows: R[], today: string): R[] =>
  latestAnnouncements(rows.filter(row => !offTheWall(row, today)))

export function latestMilestones<R extends Dated & { event_date?: string | null }>(rows: R[], limit = 40): R[] {
  return [...rows]
    .sort((a, b) => newestFirst(a.event_date || a.created_at, b.event_date || b.created_at))
    .slice(0, limit)
}

export function openVacancies<R extends Dated & { status?: string | null; closing_date?: string | null }>(
  rows: R[],
  today?: string,
): R[] {
  return rows
    .filter(row => row.status === 'approved' && !(today && row.closing_date && day(row.closing_date) < today))
    .sort((a, b) => newestFirst(a.created_at, b.created_at))
}

/** The sentence in which an open position is passed on. */
export function vacancyShareText(
  row: { job_title?: string | null; department?: string | null; external_url?: string | null },
  lang: Lang,
): string {
  const department = row.department ? ` — ${row.department}` : ''
  const link = row.external_url ? ` ${hubContentText(lang, 'details')}: ${row.external_url}` : ''
  return `${hubContentText(lang, 'vacancy')}: ${row.job_title ?? ''}${department}.${link}`
}

export function canSeeTargetSalary(
  row: { requested_by_id?: string | null },
  viewer: { isAdmin: boolean; approvalDepts: readonly string[]; employeeId?: string | null },
): boolean {
  return (
    viewer.isAdmin ||
    viewer.approvalDepts.includes('hr') ||
    (!!viewer.employeeId && viewer.employeeId === row.requested_by_id)
  )
}

/** Which entries of the staff directory a person may act on; null when none. */
export function directoryEditScope(
  user: { isAdmin: boolean; grants: readonly string[]; department?: string | null },
  action: 'create' | 'edit' | 'import' | 'export',
): { all: boolean; department: string | null } | null {
  if (user.isAdmin || user.grants.includes(`shared_services.directory.${action}`))
    return { all: true, department: null }
  const department = user.department?.trim()
  if (department && user.grants.includes('shared_services.directory.manage_department')) {
    return { all: false, department }
  }
  return null
}

export function isHttpsUrl(value: unknown): value is string {
  try {
    return new URL(String(value)).protocol === 'https:'
  } catch {
    return false
  }
}

const MAX_PDF_LINK = 2_200_000

/** A PDF that is kept inside its row. */
export const isPdfDataUrl = (value: unknown): value is string =>
  typeof value === 'string' && value.startsWith('data:application/pdf;base64,') && value.length <= MAX_PDF_LINK
