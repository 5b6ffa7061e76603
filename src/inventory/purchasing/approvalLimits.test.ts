import { expect, test } from 'vitest'
import { checkApprovalLimit } from './approvalLimits'

const limits = [
  { dept: 'finance', max_amount: '10000' },
  { dept: 'warehouse', max_amount: 15000 },
]

test.each([
  ['above the ceiling', 12000, { depts: ['finance'] }, { ok: false, limit: 10000, over: 2000 }],
  ['the highest of several ceilings', 12000, { depts: ['finance', 'warehouse'] }, { ok: true, limit: 15000 }],
  ['a department without a limit', 12000, { depts: ['finance', 'hr'] }, { ok: true, limit: null }],
  ['the owner', 1e9, { unlimited: true, depts: ['finance'] }, { ok: true, limit: null }],
  ['no department', 12000, { depts: [] }, { ok: true, limit: null }],
])('approving a purchase: %s', (_, amount, approver, answer) => {
  expect(checkApprovalLimit(amount, approver, limits)).toEqual(answer)
})
