/*
 * Checks how buildDeviceRows turns an overview into one employee's row, and how deviceEventDetails
 * words a log entry in Arabic and English. Each row case lays its own lists over an empty overview
 * and runs against a fixed clock, so code expiry doesn't depend on when the tests run.
 */
import { expect, test } from 'vitest'
import { deviceEventDetails } from './deviceEvents'
import { buildDeviceRows } from './deviceRows'
import type { DeviceOverview } from './jsonColumns'

const NOW = Date.parse('2026-01-04T08:00:00Z')
const empty: DeviceOverview = {
  ...{ devices: [], pending: [], quota: [], stops: [], logins: [] },
  ...{ is_manager: true, can_manage: true, me: 'me' },
}
const device = { employee_id: 'e', label: 'Phone', via: 'hr' as const, activated_at: '2026-01-01' }
/**
 * The cases put expiry one minute either side of NOW: 08:01 still counts as pending, 07:59 falls
 * back to none.
 */
const code = (expires_at: string) => ({ employee_id: 'e', expires_at })
const stop = (status: 'pending' | 'approved') => ({
  ...{ id: 's', employee_id: 'e', status, reason_type: 'other' as const, reason: 'reason' },
  ...{ requested_by: null, requested_by_id: 'x', requested_at: '2026-01-01' },
})

test.each<[string, Partial<DeviceOverview>, boolean, object | undefined]>([
  ['nothing yet', {}, true, { state: 'none', canGrant: false }],
  ['a code on its way', { pending: [code('2026-01-04T08:01:00Z')] }, true, { state: 'pending' }],
  ['a code that ran out', { pending: [code('2026-01-04T07:59:00Z')] }, true, { state: 'none' }],
  ['a stop that waits changes nothing yet', { devices: [device], stops: [stop('pending')] }, true, { state: 'active' }],
  ['a stop in force', { devices: [device], stops: [stop('approved')] }, true, { state: 'stopped' }],
  ['who left needs no row', {}, false, undefined],
  ['who left, with his phone still bound', { devices: [device] }, false, { state: 'active' }],
  [
    'every chance used',
    { logins: ['e'], quota: [{ employee_id: 'e', allowance: 1, used: 1 }] },
    true,
    { canGrant: true },
  ],
])('%s', (_, overview, active, expected) => {
  // With active false and nothing in the overview this employee gets no row; a bound phone brings
  // the row back.
  const employee = { id: 'e', name: 'Huda', employee_code: '7', code: null, active }
  const [row] = buildDeviceRows([employee], { ...empty, ...overview }, NOW)
  // toMatchObject compares just the fields a case names. A dropped employee leaves an empty array,
  // so the destructured row is undefined.
  if (expected) expect(row).toMatchObject(expected)
  else expect(row).toBeUndefined()
})

test.each<[Parameters<typeof deviceEventDetails>[0]['details'], string, string]>([
  [{ req_type: 'leave' }, 'طلب إجازة', 'Leave request'],
  [{ target: 'all', scope: 'all' }, 'إلى: كل الشركة · نطاق: الشركة', 'to: the whole company · scope: company'],
  [{ auto: 'left' }, 'تلقائي: خرج من نطاق العمل', 'by itself: left the zone'],
])('the log of phones says %j in words', (details, ar, en) => {
  expect([deviceEventDetails({ details }, 'ar'), deviceEventDetails({ details }, 'en')]).toEqual([ar, en])
})
