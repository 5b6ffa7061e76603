/** A branch or a department that somebody left. */
export interface EmployeeMove {
  /** His last day there. */
  until: string
  branch_id?: string
  department?: string
}

export interface InUnits {
  branch_id?: string | null
  department?: string | null
  /** In the order in which he moved. */
  moves?: readonly EmployeeMove[] | null
}

/**
 * The branch or the department of an employee on a day: his shift and his policy go by it. The first one that he is known to have
 * been in holds for all days before (`app.unit_on` tells the server the same).
 */
export const unitOn = (employee: InUnits, unit: 'branch_id' | 'department', date: string): string | null | undefined =>
  employee.moves?.find(left => left[unit] && date <= left.until)?.[unit] ?? employee[unit]

/** Whether somebody was in a branch or a department on any day of a period. */
export function wasIn(
  employee: InUnits,
  unit: 'branch_id' | 'department',
  sought: string,
  { from, to }: { from: string; to: string },
): boolean {
  const left = (employee.moves ?? []).map(({ until }) => until).filter(until => from <= until && until <= to)
  return [...left, to].some(date => unitOn(employee, unit, date) === sought)
}
