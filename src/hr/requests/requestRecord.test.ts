import { expect, test } from 'vitest'
import type { InventoryItem } from '../../foundation/backend/schema'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { newRequestDraft, newWantedLine, type RequestDraft, requestRecord } from './requestRecord'

const t = (key: TextKey) => translate('en', key)
const inventory = [{ id: 'i', code: 'OIL', name: 'Oil' }] as InventoryItem[]
const filed = (wanted: string | null, changes: Partial<RequestDraft> = {}, withMeta = true) =>
  requestRecord(
    { ...newRequestDraft(undefined, wanted), ...changes },
    { status: 'pending_dept', requester: null, inventory, withMeta },
    t,
  )

test.each<[string, Parameters<typeof filed>, object]>([
  [
    'leave tells its kind',
    ['leave', { date_from: '2026-03-09', date_to: '2026-03-01' }],
    {
      ...{ department: 'hr', details: 'Leave type: Annual leave', meta: { leave_kind: 'annual' }, amount: 0 },
      ...{ date_from: '2026-03-09', date_to: '2026-03-01', employee_id: null, employee_name: 'المالك' },
    },
  ],
  [
    'what is broken is where',
    ['maintenance', { fields: { location: 'Store 2', priority: 'urgent' }, details: ' No light ' }],
    {
      ...{ department: 'warehouse', details: 'Location: Store 2 · Priority: Urgent · No light' },
      ...{ meta: { location: 'Store 2', priority: 'urgent' }, date_from: null },
    },
  ],
  [
    'material is taken by its code, known or not',
    [
      null,
      {
        ...{ department: 'warehouse', type: 'material_request' },
        materials: [
          { item_code: 'OIL', qty: '2' },
          { item_code: 'GONE', qty: 1 },
          { item_code: '', qty: 5 },
          { item_code: 'OIL', qty: 0 },
        ],
      },
    ],
    {
      items: [
        { item_code: 'OIL', item_name: 'Oil', qty: 2 },
        { item_code: 'GONE', item_name: 'GONE', qty: 1 },
      ],
    },
  ],
  [
    'a purchase comes to what its lines are estimated at',
    [
      null,
      {
        ...{ department: 'finance', type: 'purchase_request' },
        purchases: [
          { ...newWantedLine(), description: 'Chairs', qty: '3', unit_price: '99.9' },
          { ...newWantedLine(), description: ' ', unit_price: 500 },
        ],
      },
    ],
    { amount: 299.7, items: [{ description: 'Chairs', qty: 3, est_price: 99.9 }] },
  ],
  ['an advance without an amount is one of nothing', ['advance'], { amount: 0, items: [], details: '' }],
])('%s', (_, given, expected) => {
  expect(filed(...given)).toMatchObject(expected)
})

test('what the owner asks for an employee names both', () => {
  const draft = { ...newRequestDraft('hr'), amount: '800', details: 'Old' }
  const employee = { id: 'o', name: 'Omar' }
  expect(
    requestRecord(draft, { status: 'pending_dept', requester: null, employee, inventory, withMeta: true }, t),
  ).toMatchObject({
    ...{ type: 'advance', amount: 800, employee_id: 'o', employee_name: 'Omar' },
    ...{ requested_by_name: 'المالك', details: 'Omar · Old' },
  })
})

test('what the database has no column for isn’t sent, nor is what says nothing', () => {
  expect(filed('leave', {}, false)).not.toHaveProperty('meta')
  expect(filed('advance')).not.toHaveProperty('meta')
})
