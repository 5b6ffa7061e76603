/*
 * Checks `stageTimings` on one request with three stages: one decided, one still waiting, one not
 * reached. The two cases differ only in the moment passed as now, which puts the waiting stage
 * exactly on its limit or just past it.
 */
import { expect, test } from 'vitest'
import { stageTimings } from './stageTimings'

const stage = (department: 'hr' | 'finance' | 'owner', sla_hours?: number) => ({
  ...{ key: department, department, label_ar: '', label_en: '' },
  ...(sla_hours && { sla_hours }),
})

const REQUEST = {
  ...{ id: 'r', status: 'in_progress' as const, current_stage: 1, created_at: '2026-10-01T05:00:00Z' },
  ...{ submitted_at: '2026-10-01T08:00:00Z', stages_snapshot: [stage('hr', 4), stage('finance', 10), stage('owner')] },
}
/**
 * The step of another request comes first on purpose: matched by stage index alone, it would end
 * the first stage after five minutes.
 */
const STEPS = [
  { request_id: 'other', stage_index: 0, acted_at: '2026-10-01T08:05:00Z', acted_by_name: 'Somebody else' },
  { request_id: 'r', stage_index: 0, acted_at: '2026-10-01T14:30:00Z', acted_by_name: 'Huda' },
  { request_id: 'r', stage_index: 1, acted_at: null, acted_by_name: null },
]

test.each([
  ['exactly as long as it has is still in time', '2026-10-02T00:30:00Z', 10, false],
  ['a few minutes more are late', '2026-10-02T00:42:00Z', 10.2, true],
])('a stage that waits: %s', (_, now, hours, late) => {
  const [first, second, third] = stageTimings(REQUEST, STEPS, Date.parse(now))
  // From 08:00, when it was submitted, to 14:30 is 6.5 hours, over the 4 allowed.
  expect(first).toMatchObject({ hours: 6.5, sla: 4, late: true, actedBy: 'Huda', waiting: false })
  expect(second).toMatchObject({ startedAt: '2026-10-01T14:30:00Z', waiting: true, hours, late })
  expect(third).toMatchObject({ startedAt: null, hours: null, sla: null, late: false })
})
