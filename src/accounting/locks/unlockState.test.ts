import { expect, test } from 'vitest'
import type { UnlockRequest } from '../../foundation/backend/schema'
import { unlockState } from './unlockState'

const asked = (day: number, status: UnlockRequest['status'], feature: UnlockRequest['feature'] = 'coa') => ({
  ...{ feature, status, created_at: `2026-10-0${day}T08:00:00Z` },
})

test.each([
  ['nobody asked', [], 'locked', undefined],
  ['another section was opened', [asked(1, 'approved', 'approval_limits')], 'locked', undefined],
  ['a rejection leaves open what was approved before', [asked(1, 'approved'), asked(3, 'rejected')], 'open', 1],
  ['somebody asks again after a rejection', [asked(1, 'rejected'), asked(2, 'pending')], 'pending', 2],
  ['it was withdrawn last', [asked(1, 'rejected'), asked(3, 'revoked'), asked(2, 'rejected')], 'revoked', 3],
])('%s', (_, requests, state, day) => {
  const { request, ...found } = unlockState(requests, 'coa')
  expect([found.state, request?.created_at]).toEqual([state, day && `2026-10-0${day}T08:00:00Z`])
})
