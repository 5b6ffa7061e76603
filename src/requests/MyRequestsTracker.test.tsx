import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { RequestStep, WorkflowRequest } from '../foundation/backend/schema'
import { MyRequestsTracker } from './MyRequestsTracker'
import type { RequestViewer } from './workflow'

const viewer: RequestViewer = {
  employeeId: 'ali',
  name: 'Ali',
  title: '',
  department: '',
  isAdmin: false,
  approvalDepts: [],
  oversight: false,
}
const stage = (department: 'hr' | 'finance' | 'owner') => ({ key: department, department, label_ar: '', label_en: '' })

function track(changes: Partial<WorkflowRequest>, steps: Partial<RequestStep>[] = []) {
  const request = {
    id: '1',
    number: 'REQ-2026-000001',
    type_code: 'chairs',
    title: 'كراسي',
    requester_employee_id: 'ali',
    stages_snapshot: [stage('hr'), stage('finance'), stage('owner')],
    current_stage: 1,
    created_at: '2026-10-01T08:00:00Z',
    ...changes,
  } as WorkflowRequest
  const data = { requests: [request], types: [], steps: steps as RequestStep[] }
  render(<MyRequestsTracker data={data} viewer={viewer} onOpen={vi.fn()} />)
  const text = (part: string) => screen.queryByTestId(`tracking-${part}-1`)?.textContent ?? null
  return { states: screen.getByTestId('tracking-stages-1').dataset.states, now: text('stage'), next: text('next') }
}

test.each<[string, Partial<WorkflowRequest>, ReturnType<typeof track>]>([
  [
    'one in approval names who decides next',
    { status: 'in_progress' },
    { states: 'done,current,todo', now: 'المرحلة: المالية', next: 'الإجراء التالي: بانتظار اعتماد المالية' },
  ],
  [
    'a draft waits for its writer',
    { status: 'draft', current_stage: 0 },
    { states: 'todo,todo,todo', now: 'المرحلة: مسودة', next: 'الإجراء التالي: يُرسل الطلب للاعتماد من مقدّمه' },
  ],
  [
    'a rejected one stops where it was refused',
    { status: 'rejected' },
    { states: 'done,rejected,todo', now: 'المرحلة: المالية', next: null },
  ],
])('%s', (_, changes, shown) => {
  expect(track(changes)).toEqual(shown)
})

test('the reason of a rejection is the one that its own step gives', () => {
  const rejected = { stage_index: 1, status: 'rejected' as const }
  track({ status: 'rejected' }, [
    { ...rejected, request_id: 'another', remarks: 'Not this' },
    { ...rejected, request_id: '1', remarks: 'لا ميزانية' },
  ])
  expect(screen.getByTestId('tracking-reject-1').textContent).toBe('سبب الرفض: لا ميزانية')
})
