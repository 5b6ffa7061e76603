import { expect, test } from 'vitest'
import type { RequestType, Vacancy, WorkflowRequest } from '../../foundation/backend/schema'
import type { RequestViewer } from '../../requests/workflow'
import { pendingAlerts } from './alerts'

const now = Date.parse('2026-10-05T12:00:00Z')
const request = (id: string, changes: Partial<WorkflowRequest>) =>
  ({
    id,
    type_code: 'chairs',
    requester_employee_id: 'ali',
    status: 'in_progress',
    stages_snapshot: [{ key: 'hr', department: 'hr', sla_hours: 24 }],
    current_stage: 0,
    submitted_at: '2026-10-01T12:00:00Z',
    ...changes,
  }) as WorkflowRequest

const requests = [
  request('late', {}),
  request('fresh', { submitted_at: '2026-10-05T11:00:00Z' }),
  request('own', { requester_employee_id: 'sara' }),
  request('approved', { status: 'approved' }),
  request('done', { status: 'approved' }),
]
const data = {
  requests,
  types: [{ code: 'chairs', target_module: 'hr' } as RequestType],
  steps: [],
  fulfillments: [{ request_id: 'done' }],
  fulfillReady: true,
}
const hiring = [{ id: 'cook', status: 'pending_hr' } as Vacancy, { id: 'open', status: 'approved' } as Vacancy]
const sara: RequestViewer = {
  employeeId: 'sara',
  name: 'Sara',
  title: '',
  department: '',
  isAdmin: false,
  approvalDepts: [],
  oversight: false,
}
const admin = { ...sara, isAdmin: true }

test.each([
  [
    'an administrator sees each late request once, their own among the late ones',
    admin,
    { approvals: ['late', 'fresh'], late: ['own'], fulfil: ['approved'], hiring: ['cook'], mine: ['own'] },
    5,
  ],
  [
    'an approver isn’t told what is late',
    { ...sara, approvalDepts: ['hr'] },
    { approvals: ['late', 'fresh'], late: [], fulfil: ['approved'], hiring: ['cook'], mine: ['own'] },
    4,
  ],
  ['who only waits has nothing to do', sara, { approvals: [], late: [], fulfil: [], hiring: [], mine: ['own'] }, 0],
])('%s', (_, viewer, lists, count) => {
  const alerts = pendingAlerts(data, viewer, hiring, now)
  const ids = Object.keys(lists).map(key => [key, alerts[key as keyof typeof lists].map(({ id }) => id)])
  expect(Object.fromEntries(ids)).toEqual(lists)
  expect(alerts.count).toBe(count)
})

test('until it is known what was carried out, nothing waits for it', () => {
  expect(pendingAlerts({ ...data, fulfillments: [], fulfillReady: false }, admin, [], now).fulfil).toEqual([])
})
