import { expect, test } from 'vitest'
import type { Employee } from '../../foundation/backend/schema'
import { liabilitiesSummary } from './liabilitiesSummary'

const employee = (id: string, changes: Partial<Employee>): Employee => ({ id, name: id, ...changes }) as Employee

test('what would be owed if all left today', () => {
  const employees = [
    employee('new', { salary: 5000, hire_date: '2025-01-01', is_saudi: true, active: null }),
    employee('old', { salary: 8000, housing_allowance: 2000, hire_date: '2020-01-01' }),
    employee('undated', { salary: 1000 }),
    employee('later', { salary: 1000, hire_date: '2027-01-01' }),
    employee('gone', { salary: 9000, hire_date: '2000-01-01', active: false }),
  ]
  const summary = liabilitiesSummary({ employees, today: '2026-01-01' })
  expect(summary.rows.map(({ id, years, eosbTermination }) => [id, years, eosbTermination])).toEqual([
    ['old', 6, 35_000],
    ['new', 1, 2500],
    ['undated', 0, 0],
    ['later', 0, 0],
  ])
  expect(summary).toMatchObject({
    ...{ count: 4, saudi: 1, saudizationPct: 25, missingHire: 1, monthlyGross: 17_000 },
    ...{ totalTermination: 37_500, totalResignation: 23_333.33 },
    ...{ gosiEmployee: 487.5, gosiEmployer: 847.5 },
  })
  expect(liabilitiesSummary({ employees: [], today: '2026-01-01' }).saudizationPct).toBe(0)
})
