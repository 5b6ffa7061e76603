/*
 * Checks the limits at which a contract changes its state and who is counted as working without
 * one. The day is passed in, so the results don't depend on when the tests run.
 */
import { expect, test } from 'vitest'
import type { Employee } from '../../foundation/backend/schema'
import { contractState, employeeContractSummary } from './contractState'

const today = '2026-03-01'
const term = (end_date: string | null, probation_end: string | null = null) =>
  ({ status: 'active', end_date, probation_end }) as const

// An end 60 days off still counts as expiring, 61 no longer. The end is looked at before the
// probation, and a status other than active before both, though the days are still counted.
test.each([
  ['ends in 60 days', term('2026-04-30'), 'expiring', 60],
  ['ends in 61 days', term('2026-05-01'), 'active', 61],
  ['ends today', term(today), 'expiring', 0],
  ['ended yesterday', term('2026-02-28'), 'expired', -1],
  ['ends soon, and its probation too', term('2026-03-31', '2026-03-05'), 'expiring', 30],
  ['has no end, but a probation that ends in 10 days', term(null, '2026-03-11'), 'probation', null],
  ['had its probation', term(null, '2026-02-28'), 'active', null],
  ['was terminated', { ...term(today), status: 'terminated' }, 'terminated', 0],
] as const)('a contract that %s', (_, contract, state, daysLeft) => {
  expect(contractState(contract, today)).toMatchObject({ state, daysLeft })
})

test('whose contract expired still has one, whose only one was terminated has none', () => {
  // Only false means that somebody left; null counts as working here, so b is listed and c isn't.
  const people = ['a', 'b', 'c'].map(id => ({ id, active: id === 'c' ? false : null }) as Employee)
  const contracts = [
    { employee_id: 'a', ...term('2026-02-28') },
    { employee_id: 'b', ...term(null), status: 'terminated' as const },
  ]
  expect(employeeContractSummary(contracts, people, today)).toEqual({
    ...{ total: 1, expiring: 0, expired: 1, withoutContract: [people[1]] },
  })
})
