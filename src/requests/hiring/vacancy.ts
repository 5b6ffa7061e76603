import type { Vacancy } from '../../foundation/backend/schema'
import { isHttpsUrl } from '../../foundation/collaboration/hubContent'
import type { StatusTable } from '../../foundation/records/statuses'
import { riyadhDate } from '../../foundation/text/dates'

export const EMPLOYMENT_TYPES = ['full_time', 'part_time', 'contract', 'temporary', 'internship'] as const

/** What a position can be, as human resources see it. */
export const VACANCY_STATUSES: StatusTable<Vacancy['status']> = {
  pending_hr: { ar: 'بانتظار الموارد البشرية', en: 'Pending HR', tone: 'warn', next: ['approved', 'rejected'] },
  approved: { ar: 'منشورة', en: 'Published', tone: 'good', next: ['closed'] },
  rejected: { ar: 'مرفوضة', en: 'Rejected', tone: 'risk', next: [] },
  closed: { ar: 'مغلقة', en: 'Closed', tone: 'off', next: [] },
}

/** What the forms of a position hold, as it is typed. */
export const NEW_VACANCY = {
  job_title: '',
  department: '',
  section: '',
  location: '',
  employment_type: 'full_time' as (typeof EMPLOYMENT_TYPES)[number],
  vacancies_count: '1',
  closing_date: '',
  experience: '',
  education: '',
  requirements: '',
  skills: '',
  description: '',
  target_salary: '',
  external_url: '',
}
export type VacancyDraft = typeof NEW_VACANCY
type VacancyFault = 'title' | 'department' | 'count' | 'closing_past' | 'url'

interface Author {
  id: string
  name: string
}

const text = (value: string): string | null => value.trim() || null

/** What whoever needs somebody new tells human resources. */
export const hiringRequest = (draft: VacancyDraft, by: Author) => ({
  department: draft.department.trim(),
  job_title: draft.job_title.trim(),
  skills: text(draft.skills),
  description: text(draft.description),
  target_salary: draft.target_salary ? Number(draft.target_salary) : null,
  status: 'pending_hr' as Vacancy['status'],
  requested_by_name: by.name,
  // The salary is stored only for whoever may see it, such as the one who asks.
  requested_by_id: by.id === 'owner' ? null : by.id,
})

/**
 * A position that is published without having been asked for, and what is wrong with it. Where the database keeps no
 * details, which came later, it isn't `extended` by them.
 */
export function buildVacancyRow(draft: VacancyDraft, by: Author, now: string, { extended = true } = {}) {
  const count = Number(draft.vacancies_count || 1)
  const url = draft.external_url.trim()
  const found: [VacancyFault, boolean][] = [
    ['title', !draft.job_title.trim()],
    ['department', !draft.department.trim()],
    ['count', extended && !(Number.isInteger(count) && count >= 1 && count <= 999)],
    ['closing_past', extended && draft.closing_date !== '' && draft.closing_date < riyadhDate(now)],
    ['url', url !== '' && !isHttpsUrl(url)],
  ]
  const errors = found.flatMap(([fault, isWrong]) => (isWrong ? [fault] : []))
  const row = {
    ...hiringRequest(draft, by),
    status: 'approved' as const,
    external_url: text(url),
    decided_by: by.name,
    decided_at: now,
    ...(extended && {
      section: text(draft.section),
      location: text(draft.location),
      employment_type: draft.employment_type,
      requirements: text(draft.requirements),
      experience: text(draft.experience),
      education: text(draft.education),
      closing_date: draft.closing_date || null,
      vacancies_count: count,
      published_at: now,
      source: 'hr_direct',
    }),
  }
  return { ok: errors.length === 0, errors, row }
}

/** What somebody's decision changes on a position. Rejecting needs a reason. */
export function vacancyDecision(
  status: Vacancy['status'],
  by: string,
  { reason = '', extended = true }: { reason?: string; extended?: boolean } = {},
) {
  const now = new Date().toISOString()
  return {
    status,
    decided_by: by,
    decided_at: now,
    ...(extended && status === 'approved' && { published_at: now }),
    ...(reason && { rejection_reason: reason }),
  }
}
