interface ProfilePerson {
  id?: string
  name?: string | null
  job_title?: string | null
  email?: string | null
  login_email?: string | null
  active?: boolean | null
}

export interface SidebarProfile {
  /** Of the employee, where it is one. */
  id?: string
  name: string
  title: string
}

const GENERAL_MANAGER_TITLES = ['المدير العام', 'general manager']

const normalise = (value: unknown): string =>
  String(value ?? '')
    .trim()
    .toLowerCase()
    .replace(/\s+/g, ' ')

/** The one active general manager, or nobody when several bear the title. */
export function findGeneralManager<P extends ProfilePerson>(employees: P[], ownerLabel: string): P | undefined {
  const titles = [...GENERAL_MANAGER_TITLES, normalise(ownerLabel)]
  const managers = employees.filter(
    ({ active, job_title }) => active !== false && titles.includes(normalise(job_title)),
  )
  return managers.length === 1 ? managers[0] : undefined
}

/** Who is working, for the head of the sidebar. */
export function sidebarProfile({
  staff,
  employees,
  user,
  ownerLabel,
}: {
  staff: ProfilePerson | null
  employees: ProfilePerson[]
  user: { email?: string; user_metadata?: Record<string, unknown> }
  ownerLabel: string
}): SidebarProfile {
  const email = normalise(user.email)
  const fullName = String(user.user_metadata?.full_name ?? '')
  const person =
    staff ||
    (email && employees.find(employee => normalise(employee.login_email || employee.email) === email)) ||
    (fullName && employees.find(employee => normalise(employee.name) === normalise(fullName))) ||
    findGeneralManager(employees, ownerLabel) ||
    null
  return {
    id: person?.id,
    name: person?.name || fullName || ownerLabel,
    // Whoever has no job title is no general manager for that.
    title: person ? (person.job_title ?? '') : ownerLabel,
  }
}
