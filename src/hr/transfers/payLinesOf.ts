import type { Employee } from '../../foundation/backend/schema'
import { num } from '../../foundation/text/numbers'
import { allowancesTotal } from '../allowances'
import type { PayrollLine } from '../payroll/payrollLines'
import type { PayLine } from './salaryTransfer'

/**
 * A run's lines with the accounts that its employees have today; `handed` are those who were paid by a voucher. Older runs
 * don't tell the wage: that is today's too.
 */
export function payLinesOf(
  lines: readonly PayrollLine[],
  employees: readonly Employee[],
  handed: readonly string[] = [],
): PayLine[] {
  const known = new Map(employees.map(employee => [employee.id, employee]))
  return lines.map(line => {
    const emp = known.get(line.employee_id) ?? { id: line.employee_id, name: line.name }
    const pay = line.salary === undefined ? emp : line
    const [basic, housing] = 'salary' in pay ? [num(pay.salary), num(pay.housing_allowance)] : [0, 0]
    const gross = basic + ('salary' in pay ? allowancesTotal(pay) : 0)
    return { emp, net: line.net, gross, basic, housing, isHanded: handed.includes(emp.id) }
  })
}
