import type { Employee } from '../../../foundation/backend/schema'

/** What an employee is called on the screens for tills. */
export const employeeName = ({ full_name, name, employee_code, id }: Partial<Employee> & { id: string }): string =>
  full_name || name || employee_code || id
