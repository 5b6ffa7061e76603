import { expect, test } from 'vitest'
import type { WorkflowRequest } from '../foundation/backend/schema'
import { maintenanceKindLabel } from '../foundation/reference/maintenanceKinds'
import { approvalVerifyText, parseApprovalCode } from './approvalCode'
import {
  inclusiveDays,
  nextRequestNumber,
  requestTypeErrors,
  validateRequestDraft,
  validateRequestFlow,
} from './drafts'
import {
  awaitingMyApproval,
  canActOnRequest,
  canEditRequest,
  canViewRequest,
  fulfilmentQueue,
  openInfoRequests,
  type RequestViewer,
  requestStageTimeline,
  requestsAwaitingMyInfo,
  slaStatus,
} from './workflow'

const stage = (department: 'hr' | 'finance' | 'owner', sla_hours?: number) => ({
  key: department,
  department,
  label_ar: '',
  label_en: '',
  sla_hours,
})
const request: WorkflowRequest = {
  id: 'r1',
  tenant_id: 't',
  created_at: '2026-03-01T00:00:00Z',
  number: 'REQ-2026-000001',
  type_code: 'purchase',
  title: 'Chairs',
  details: null,
  amount: null,
  currency_code: null,
  requester_employee_id: 'e1',
  requester_name: 'Ali',
  requester_department: null,
  status: 'in_progress',
  payload: {},
  stages_snapshot: [stage('hr', 24), stage('finance'), stage('owner')],
  current_stage: 0,
  submitted_at: '2026-03-02T00:00:00Z',
  decided_at: null,
  rejection_reason: null,
  legacy_hr_request_id: null,
  carried_out: false,
}
const person: RequestViewer = {
  employeeId: 'e2',
  name: 'Sara',
  title: '',
  department: '',
  isAdmin: false,
  approvalDepts: [],
  oversight: false,
}

test.each<[string, Partial<WorkflowRequest>, Partial<RequestViewer>, boolean]>([
  ['a draft is hidden from administrators', { status: 'draft' }, { isAdmin: true }, false],
  ['a later approver already sees it', {}, { approvalDepts: ['finance'] }, true],
  ['another department does not', {}, { approvalDepts: ['warehouse'] }, false],
  ['a namesake is not the requester', {}, { employeeId: null, name: 'Ali' }, false],
])('%s', (_, changes, viewer, visible) => {
  expect(canViewRequest({ ...request, ...changes }, { ...person, ...viewer })).toBe(visible)
})

test.each<[string, Partial<WorkflowRequest>, Partial<RequestViewer>, string]>([
  ['the department of the stage', {}, { approvalDepts: ['hr'] }, 'hr'],
  ['administrators act as the owner', {}, { isAdmin: true }, 'owner'],
  [
    'nobody on a request of their own, administrators included',
    {},
    { employeeId: 'e1', isAdmin: true },
    'self_approval',
  ],
  ['owner stages are for administrators only', { current_stage: 2 }, { approvalDepts: ['owner'] }, 'not_authorised'],
  ['nothing is open after the decision', { status: 'approved' }, { isAdmin: true }, 'not_open'],
])('who may decide: %s', (_, changes, viewer, answer) => {
  const authority = canActOnRequest({ ...request, ...changes }, { ...person, ...viewer })
  expect(authority.ok ? authority.actorDepartment : authority.reason).toBe(answer)
})

test('a requester takes a request back until it is decided', () => {
  const requester = { ...person, employeeId: 'e1' }
  expect(canEditRequest(request, requester)).toBe(true)
  expect(canEditRequest({ ...request, status: 'approved' }, requester)).toBe(false)
  expect(awaitingMyApproval([request], requester)).toEqual([])
})

const at = (hours: number) => Date.parse('2026-03-02T00:00:00Z') + hours * 3_600_000
test.each([
  ['late by whole hours', {}, 30.7, { overdue: true, hoursLate: 6 }],
  ['the last moment is in time', {}, 24, { overdue: false, hoursLate: 0 }],
  ['a stage without a target', { current_stage: 1 }, 999, { overdue: false, hoursLate: 0 }],
])('time of a stage: %s', (_, changes, hours, status) => {
  expect(slaStatus({ ...request, ...changes }, [], at(hours))).toMatchObject(status)
})

test('a rejected request shows where it stopped', () => {
  const states = (changes: Partial<WorkflowRequest>) =>
    requestStageTimeline({ ...request, ...changes }, []).map(({ state }) => state)
  expect(states({ status: 'rejected', current_stage: 1 })).toEqual(['done', 'rejected', 'todo'])
  expect(states({ current_stage: 1 })).toEqual(['done', 'current', 'todo'])
  expect(states({ status: 'approved', current_stage: 2 })).toEqual(['done', 'done', 'done'])
  expect(states({ status: 'draft' })).toEqual(['todo', 'todo', 'todo'])
})

test('what was approved waits for the department that carries it out, once', () => {
  const approved = { ...request, status: 'approved' as const }
  const types = [{ code: 'purchase', target_module: 'procurement' as const }]
  const storekeeper = { isAdmin: false, approvalDepts: ['warehouse'] }
  expect(fulfilmentQueue([approved], types, [], storekeeper)).toHaveLength(1)
  expect(fulfilmentQueue([approved], types, [{ request_id: 'r1' }], storekeeper)).toEqual([])
  expect(fulfilmentQueue([approved], types, [], { isAdmin: false, approvalDepts: ['hr'] })).toEqual([])
  expect(fulfilmentQueue([approved], [], [], { isAdmin: true, approvalDepts: [] })).toEqual([])
})

test('a question is open until a reply names it, and waits for whoever asked for the thing', () => {
  const question = { id: 'n1', request_id: 'r1', kind: 'info_request' as const }
  const reply = { id: 'n2', request_id: 'r1', kind: 'info_reply' as const }
  expect(openInfoRequests([question, reply], 'r1')).toEqual([question])
  expect(openInfoRequests([question, { ...reply, reply_to: 'n1' }], 'r1')).toEqual([])
  expect(requestsAwaitingMyInfo([request], [question], { ...person, employeeId: 'e1' })).toEqual([request])
  expect(requestsAwaitingMyInfo([request], [question], person)).toEqual([])
})

test('numbers go on within their year and ignore other shapes', () => {
  const numbers = ['REQ-2026-000041', 'REQ-2025-000900', 'REQ-2026-1000000', 'X'].map(number => ({ number }))
  expect(nextRequestNumber(numbers, 2026)).toBe('REQ-2026-000042')
  expect(nextRequestNumber([], 2026)).toBe('REQ-2026-000001')
})

test('drafts and their types are checked', () => {
  expect(validateRequestDraft({ type_code: ' ', title: '', amount: '-5' }).errors).toEqual(['type', 'title', 'amount'])
  expect(validateRequestDraft({ type_code: 'leave', title: 'x', amount: '' }).ok).toBe(true)
  expect(requestTypeErrors('advance', { amount: 0 })).toEqual(['advance_amount'])
  expect(requestTypeErrors('leave', { date_from: '2026-03-02', date_to: '2026-03-01' })).toEqual(['leave_dates'])
  expect(inclusiveDays('2026-02-27', '2026-03-02')).toBe(4)
  expect(maintenanceKindLabel('install', 'ar')).toBe('تركيب وتجهيز')
  expect(maintenanceKindLabel('constructor', 'ar')).toBe('')
})

test('a flow of approvals is stored clean, or its faults are named by stage', () => {
  const flow = [
    { key: 'a', department: 'hr', label_ar: ' س ', sla_hours: '24' },
    { key: 'a', department: 'it', sla_hours: 0 },
    { key: 'A', department: 'owner', sla_hours: 1.5 },
  ]
  const { errors, stages } = validateRequestFlow(flow)
  expect(errors).toEqual(['stage_1_duplicate_key', 'stage_1_department', 'stage_1_sla', 'stage_2_key', 'stage_2_sla'])
  expect(stages[0]).toEqual({ key: 'a', department: 'hr', label_ar: 'س', label_en: '', sla_hours: 24 })
  expect(validateRequestFlow(Array(9).fill(flow[0])).errors[0]).toBe('flow_too_long')
  expect(validateRequestFlow([]).errors).toEqual(['flow_empty'])
})

test.each([
  ['the QR code, in small letters', 'zurozedo:abcdef123456', 'ABCDEF123456'],
  ['a link', 'https://x.example/?a=1&verify=abcdef123456', 'ABCDEF123456'],
  ['typed', ' ABCDEF123456 ', 'ABCDEF123456'],
  ['a character too many', 'ZUROZEDO:ABCDEF1234567', null],
  ['a character too few', 'ABCDEF12345', null],
  ['nothing', '', null],
])('the code of an approval from %s', (_, text, code) => {
  expect(parseApprovalCode(text)).toBe(code)
  if (code) expect(parseApprovalCode(approvalVerifyText(code))).toBe(code)
})
