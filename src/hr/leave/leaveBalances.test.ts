import { expect, test } from 'vitest'
import type { Employee } from '../../foundation/backend/schema'
import { leaveAccrued } from './leaveAccrued'
import { leaveBalances } from './leaveBalances'

test.each([
  ['2025-01-31', '2025-02-28', 0],
  ['2020-01-15', '2025-01-15', 105],
  ['2020-01-15', '2026-01-14', 132.5],
  ['2020-01-15', '2026-01-15', 135],
  ['2026-02-01', '2026-01-15', 0],
  [null, '2026-01-15', 0],
])('hired on %s, somebody has earned by %s', (hired, asOf, days) => {
  expect(leaveAccrued(hired, asOf)).toBe(days)
})

test('leave asked for by name counts for whoever bears it, and without a day of hiring nothing is earned', () => {
  const employees = [
    { id: 'a', name: 'Sara', hire_date: '2025-01-01' },
    { id: 'b', name: 'Sara', hire_date: null, active: null },
    { id: 'c', name: 'Gone', active: false },
  ] as Employee[]
  const taken = [
    { employee_id: 'a', employee_name: null, used: 5, pending: 2 },
    { employee_id: null, employee_name: 'Sara', used: 1.5, pending: 0 },
  ]
  expect(leaveBalances(employees, taken, '2026-01-01')).toMatchObject([
    { id: 'a', accrued: 21, used: 6.5, pending: 2, balance: 14.5 },
    { id: 'b', accrued: 0, used: 1.5, pending: 0, balance: -1.5 },
  ])
})
