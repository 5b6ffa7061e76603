import type { Employee, OffboardingCase } from '../foundation/backend/schema'
import { groupBy } from '../foundation/perList'

/** Who worked here on which days. Whoever has left did so until his last one, of which attendance can come in later. */
export function staffOfDays<Person extends Pick<Employee, 'id' | 'active'>>(
  employees: readonly Person[],
  cases: readonly Pick<OffboardingCase, 'employee_id' | 'status' | 'last_day'>[],
) {
  const leavings = groupBy(
    cases.filter(({ status }) => status !== 'cancelled'),
    ({ employee_id }) => employee_id,
  )
  const lastDays = new Map(
    employees.flatMap(({ id, active }) => {
      if (active !== false) return []
      return [[id, leavings.get(id)?.[0].last_day ?? '']]
    }),
  )
  const hasLeft = ({ id }: { id: string }, date: string): boolean => date > (lastDays.get(id) ?? date)
  const known = new Map<string, Person[]>()
  return {
    hasLeft,
    /** All who worked on a day or came since, the present ones first. The same list for the same day. */
    staffSince(date: string): Person[] {
      const staff = known.get(date) ?? [
        ...employees.filter(({ active }) => active !== false),
        ...employees.filter(employee => employee.active === false && !hasLeft(employee, date)),
      ]
      known.set(date, staff)
      return staff
    },
  }
}
