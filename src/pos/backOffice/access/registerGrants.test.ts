/*
 * Runs the rules for selling on a register against small fixtures: which registers a user gets,
 * and what limits result from register, grant and extra cap together. The builders fill in a few
 * fields and cast the rest away, so each case names just what differs. Both functions under test
 * are pure, hence no mocks and no clean-up.
 */
import { expect, test } from 'vitest'
import type { PosRegister } from '../../../foundation/backend/schema'
import { cashierLimits, type Grant, registersForUser } from './registerGrants'

const register = (id: string, fields: Partial<PosRegister> = {}) => ({ id, active: true, ...fields }) as PosRegister
const grant = (register_id: string, employee_id: string, fields: Partial<Grant> = {}) =>
  ({ register_id, employee_id, employee_name: 'Sami', active: true, ...fields }) as Grant

/**
 * The register that is off stands between the two active ones, so a manager's result ['a', 'b']
 * shows both the filter and the kept order.
 */
const registers = [register('a'), register('off', { active: false }), register('b')]
/**
 * Of the three grants of 'sami', that on 'a' is off and that on 'off' leads to a closed register,
 * which leaves 'b'. The other employee has the same employee_name, so a match by name instead of
 * id would break the cases below.
 */
const access = [
  grant('b', 'sami'),
  grant('a', 'sami', { active: false }),
  grant('off', 'sami'),
  grant('a', 'another Sami'),
]

test.each([
  ['a manager sells on every active register', { isManager: true }, ['a', 'b']],
  ['an employee on those granted to him', { employeeId: 'sami' }, ['b']],
  ['his namesake on none of them', { employeeId: 'another Sami' }, ['a']],
  ['nobody on none', { employeeId: null }, []],
])('%s', (_, user, expected) => {
  expect(registersForUser({ registers, access, ...user }).map(({ reg }) => reg.id)).toEqual(expected)
})

// An empty string drops out as no cap, while 0 stays in as the tightest one. With 10, 5 and the
// text '20' the minimum is 5.
test.each<[string, Partial<PosRegister>, Partial<Grant> | null, string | null, number | null]>([
  ['no cap anywhere', { max_discount_pct: null }, { discount_limit_pct: null }, '', null],
  ['the smallest counts', { max_discount_pct: 10 }, { discount_limit_pct: 5 }, '20', 5],
  ['none at all is a cap', { max_discount_pct: 10 }, { discount_limit_pct: 0 }, null, 0],
  ['a manager has that of the register', { max_discount_pct: 10 }, null, null, 10],
])('discounts: %s', (_, ofRegister, ofGrant, extra, expected) => {
  const limits = cashierLimits(register('a', ofRegister), ofGrant && grant('a', 'sami', ofGrant), extra)
  expect(limits.maxDiscount).toBe(expected)
})

test('what a register forbids holds for managers, what a grant withholds for its employee', () => {
  const allowed = { canClose: true, canPrice: true, canDrawer: true, requireCardRef: false, maxDiscount: null }
  expect(cashierLimits(null, null)).toEqual({ ...allowed, canReturn: true })
  expect(cashierLimits(register('a', { allow_returns: false, require_card_ref: true }), null)).toEqual({
    ...{ ...allowed, canReturn: false, requireCardRef: true },
  })
  // Each right counts as given until the grant says false, so all four must be written out here to
  // turn them off.
  const withheld = { can_return: false, can_close: false, can_override_price: false, can_open_drawer: false }
  expect(cashierLimits(register('a'), grant('a', 'sami', withheld))).toEqual({
    ...{
      canReturn: false,
      canClose: false,
      canPrice: false,
      canDrawer: false,
      requireCardRef: false,
      maxDiscount: null,
    },
  })
})
