/*
 * Checks the rules for saving a policy: which fault is found first, that a target survives being
 * joined and split, and which gaps are filled. The inputs are plain objects, so no table or form
 * is needed.
 */
import { expect, test } from 'vitest'
import { scopeOfTarget, targetOf, withLawfulNumbers, workPolicyIssue } from './policyRules'

// The row with a block of 0 also has 19 wage days, which is too few; it expects the block because
// faults are looked for in the order of the limits.
test.each([
  ['the company needs no target', { scope: 'company' }, null],
  ['a department does', { scope: 'department', scope_key: ' ' }, 'target'],
  ['the bounds are within', { scope: 'company', ot_rate_weekday: 3, ot_block_min: '1', wage_days: '31' }, null],
  ['a rate beyond them', { scope: 'company', ot_rate_weekday: 3.01 }, 'ot_rate_weekday'],
  ['a block of nothing', { scope: 'company', ot_block_min: 0, wage_days: 19 }, 'ot_block_min'],
  ['a short cap', { scope: 'company', ot_daily_cap_min: 10 }, 'ot_daily_cap_min'],
  ['no cap', { scope: 'company', ot_daily_cap_min: '' }, null],
  ['no number', { scope: 'company', late_multiplier: 'abc' }, 'late_multiplier'],
])('a policy: %s', (_, values, issue) => {
  expect(workPolicyIssue(values)).toBe(issue)
})

test('a department keeps its name, whatever stands in it', () => {
  // The colon within the name shows that only the scope in front is cut off.
  const sales = { scope: 'department' as const, scope_key: 'Sales: north' }
  expect(scopeOfTarget(targetOf(sales))).toEqual(sales)
  expect(scopeOfTarget(targetOf({ scope: 'company', scope_key: null }))).toEqual({ scope: 'company', scope_key: null })
})

test('what was left empty is saved as the law has it, and a cap stays away', () => {
  // The multiplier of 0 must survive: it is an entered number, not a gap.
  const none = {
    ...{ ot_rate_weekday: null, ot_rate_offday: 2, ot_rate_holiday: null, ot_block_min: null, ot_auto_minutes: null },
    ...{ ot_daily_cap_min: null, ot_monthly_cap_min: null, wage_days: null, wage_hours: null, late_grace_min: null },
    ...{ late_round_block: null, late_multiplier: 0, early_multiplier: null },
  }
  expect(withLawfulNumbers(none)).toEqual({
    ...{ ot_rate_weekday: 1.5, ot_rate_offday: 2, ot_rate_holiday: 1.5, ot_block_min: 15, ot_auto_minutes: 0 },
    ...{ ot_daily_cap_min: null, ot_monthly_cap_min: null, wage_days: 30, wage_hours: 8, late_grace_min: null },
    ...{ late_round_block: 1, late_multiplier: 0, early_multiplier: 1 },
  })
})
