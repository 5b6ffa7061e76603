import type { Announcement, Employee, Milestone, Vacancy } from '../foundation/backend/schema'
import { useFigures } from '../foundation/backend/useFigures'
import { useHubToday } from '../foundation/collaboration/useHubToday'

/** An open position as everybody sees it; its salary is empty for most. */
export type OpenVacancy = Pick<
  Vacancy,
  | 'id'
  | 'created_at'
  | 'status'
  | 'department'
  | 'section'
  | 'job_title'
  | 'skills'
  | 'description'
  | 'target_salary'
  | 'external_url'
  | 'requested_by_id'
  | 'jd_pdf_name'
  | 'location'
  | 'employment_type'
  | 'requirements'
  | 'experience'
  | 'education'
  | 'vacancies_count'
  | 'closing_date'
  | 'source'
>

export type Contact = Pick<
  Employee,
  | 'id'
  | 'name'
  | 'employee_code'
  | 'department'
  | 'section'
  | 'job_title'
  | 'extension'
  | 'phone'
  | 'email'
  | 'office'
  | 'manager_name'
>

export interface HubCards {
  /** The latest colleagues, out of how many, and where they work. */
  directory: { count: number; departments: string[]; people: Contact[] }
  vacancies: OpenVacancy[]
  announcements: Announcement[]
  milestones: Milestone[]
}

/** What the cards of the hub show; one question answers all of them. */
export function useHubCards() {
  const { figures: cards, failed, retry } = useFigures('hub_cards', {})
  const { retry: renewTicker } = useHubToday()
  return {
    cards,
    state: { loading: !cards && !failed, failed: !cards && failed, retry },
    /** To be called after something was written: the ticker tells of the same. */
    renew: () => Promise.all([retry(), renewTicker()]),
  }
}
