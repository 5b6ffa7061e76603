import type { Employee } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num } from '../../foundation/text/numbers'
import { endOfServiceAward, type LeavingReason } from '../endOfService'
import { gosiContribution } from '../socialInsurance'

const rounded = (amount: number) => fromHalalas(toHalalas(amount))

function liabilityOf(employee: Employee, today: string) {
  const { id, name, full_name, department, is_saudi, hire_date, salary, housing_allowance } = employee
  const wage = num(salary) + num(housing_allowance) + num(employee.transport_allowance) + num(employee.other_allowance)
  const hireDate = hire_date?.slice(0, 10) ?? ''
  const awardFor = (reason: LeavingReason) => endOfServiceAward({ wage, hireDate, endDate: today, reason })
  const termination = awardFor('employer_termination')
  const gosi = gosiContribution({ basic: salary, housing: housing_allowance, isSaudi: is_saudi === true })
  return {
    id,
    hireDate,
    name: name || full_name || '',
    department: department || '',
    isSaudi: is_saudi === true,
    years: rounded(termination.years),
    gross: rounded(wage),
    eosbTermination: termination.award,
    eosbResignation: awardFor('resignation').award,
    gosiEmployer: gosi.employer,
    gosiEmployee: gosi.employee,
  }
}

export type LiabilityRow = ReturnType<typeof liabilityOf>

/** What the company would owe its people if all of them left today, and what social insurance costs a month. */
export function liabilitiesSummary({ employees, today }: { employees: readonly Employee[]; today: string }) {
  const rows = employees
    .filter(({ active }) => active !== false)
    .map(employee => liabilityOf(employee, today))
    .sort((a, b) => b.eosbTermination - a.eosbTermination)
  const sumOf = (part: 'gross' | 'eosbTermination' | 'eosbResignation' | 'gosiEmployer' | 'gosiEmployee') =>
    rounded(rows.reduce((sum, row) => sum + row[part], 0))
  const saudi = rows.filter(({ isSaudi }) => isSaudi).length
  return {
    rows,
    count: rows.length,
    saudi,
    nonSaudi: rows.length - saudi,
    saudizationPct: rows.length > 0 ? Math.round((saudi / rows.length) * 100) : 0,
    missingHire: rows.filter(({ hireDate }) => !hireDate).length,
    totalTermination: sumOf('eosbTermination'),
    totalResignation: sumOf('eosbResignation'),
    monthlyGross: sumOf('gross'),
    gosiEmployer: sumOf('gosiEmployer'),
    gosiEmployee: sumOf('gosiEmployee'),
  }
}
