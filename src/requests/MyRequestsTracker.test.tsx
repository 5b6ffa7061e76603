import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { RequestStep, RequestType } from '../foundation/backend/schema'
import type { RequestsInbox } from './answers'
import { MyRequestsTracker } from './MyRequestsTracker'

type Tracked = RequestsInbox['latest'][number]

const stage = (department: 'hr' | 'finance' | 'owner') => ({ key: department, department, label_ar: '', label_en: '' })

function track(changes: Partial<Tracked>, steps: Partial<RequestStep>[] = []) {
  const request = {
    id: '1',
    number: 'REQ-2026-000001',
    type_code: 'chairs',
    title: 'كراسي',
    requester_employee_id: 'ali',
    stages_snapshot: [stage('hr'), stage('finance'), stage('owner')],
    current_stage: 1,
    created_at: '2026-10-01T08:00:00Z',
    ...{ steps, ...changes },
  } as Tracked
  const type = { code: 'chairs', name_ar: 'كراسي', stages: [stage('hr'), stage('owner')] } as RequestType
  render(<MyRequestsTracker requests={[request]} types={[type]} onOpen={vi.fn()} />)
  const text = (part: string) => screen.queryByTestId(`tracking-${part}-1`)?.textContent ?? null
  return { states: screen.getByTestId('tracking-stages-1').dataset.states, now: text('stage'), next: text('next') }
}

test.each<[string, Partial<Tracked>, ReturnType<typeof track>]>([
  [
    'one in approval names who decides next',
    { status: 'in_progress' },
    { states: 'done,current,todo', now: 'المرحلة: المالية', next: 'الإجراء التالي: بانتظار اعتماد المالية' },
  ],
  [
    'a draft waits for its writer, before the stages that it will pass',
    { status: 'draft', current_stage: 0, stages_snapshot: [] },
    { states: 'todo,todo', now: 'المرحلة: مسودة', next: 'الإجراء التالي: يُرسل الطلب للاعتماد من مقدّمه' },
  ],
  [
    'a rejected one stops where it was refused',
    { status: 'rejected' },
    { states: 'done,rejected,todo', now: 'المرحلة: المالية', next: null },
  ],
])('%s', (_, changes, shown) => {
  expect(track(changes)).toEqual(shown)
})

test('leave tells from when to when', () => {
  track({ status: 'in_progress', type_code: 'leave', date_from: '2026-05-03', date_to: '2026-05-07' })
  const shown = screen.getByTestId('tracking-row').textContent?.replace(/[\u2066-\u2069]/g, '')
  expect(shown).toContain('من 2026-05-03 إلى 2026-05-07')
})

test('a rejection tells its reason', () => {
  track({ status: 'rejected' }, [{ stage_index: 1, status: 'rejected', remarks: 'لا ميزانية' }])
  expect(screen.getByTestId('tracking-reject-1').textContent).toBe('سبب الرفض: لا ميزانية')
})
