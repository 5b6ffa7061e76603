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
export const unitOn = (
  { moves, ...today }: InUnits,
  unit: 'branch_id' | 'department',
  date: string,
): string | null | undefined => moves?.find(left => left[unit] && date <= left.until)?.[unit] ?? today[unit]
