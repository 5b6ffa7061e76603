import { screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../tests/screen'
import type { RequestType } from '../foundation/backend/schema'
import { type ScreenHint, setNavHint } from '../foundation/kit/screens/navHints'
import type { RequestActions } from './answers'
import { RequestsScreen } from './RequestsScreen'

vi.mock('../foundation/backend/client', () => ({
  supabase: { rpc: async () => ({ data: { rows: [], count: 0, summary: null }, error: null }) },
}))

const typeOf = (code: string, active = true) =>
  ({ id: code, code, name_en: code, target_module: 'hr', active, stages: [] }) as object as RequestType
const create = vi.fn<RequestActions['create']>(async () => null)
const verify = vi.fn<RequestActions['verify']>()
beforeEach(() => create.mockClear())

function open(hint: ScreenHint, { isAdmin = false, maintains = true, initialCode = '' } = {}) {
  setNavHint('requests', hint)
  show(
    <RequestsScreen
      inbox={null}
      viewer={{ isAdmin, oversight: isAdmin, approvalDepts: [] }}
      types={{ rows: [typeOf('leave'), typeOf('maintenance', maintains)], loading: false }}
      tracksFulfilment
      settings={null}
      actions={{ create, verify } as object as RequestActions}
      initialCode={initialCode}
    />,
  )
  return screen.getByRole('tab', { selected: true }).dataset.testid
}

test.each([
  ['a link to the approvals', { tab: 'approvals' }, false, 'req-tab-approvals'],
  ['the settings open for administrators', { tab: 'settings' }, true, 'req-tab-settings'],
  ['and for nobody else', { tab: 'settings' }, false, 'req-tab-dashboard'],
  ['nor does the oversight', { tab: 'oversight' }, false, 'req-tab-dashboard'],
])('%s', (_, hint, isAdmin, tab) => {
  expect(open(hint, { isAdmin })).toBe(tab)
})

test('a link to the check of an approval opens it', () => {
  expect(open({}, { initialCode: 'ABCDEFGHJKLM' })).toBe('req-tab-verify')
  expect(field('req-verify-code').value).toBe('ABCDEFGHJKLM')
})

test('a code that couldn’t be checked is not passed over in silence', async () => {
  verify.mockResolvedValue({ valid: false, reason: 'error', message: 'No connection' })
  open({}, { initialCode: 'ABCDEFGHJKLM' })
  click('req-verify-btn')
  await screen.findByText('No connection')
})

test('maintenance is asked for by its kind, which is stored in no language', () => {
  open({ newType: 'maintenance' })
  expect(screen.queryByTestId('req-type')).toBeNull()
  type('req-maint-kind', 'emergency')
  type('req-title', ' Cold room ')
  click('req-new-submit')
  expect(create).toHaveBeenCalledWith(
    expect.objectContaining({
      ...{ type_code: 'maintenance', title: 'Cold room' },
      payload: { maintenance_kind: 'emergency', asset: null },
    }),
    { submit: true },
  )
})

test('where the company uses no such type, the user chooses among the others', () => {
  open({ newType: 'maintenance' }, { maintains: false })
  expect(field('req-type').textContent).toBe('leave')
})

test('a draft of a leave needs its days as well, in their order', () => {
  open({ newType: 'leave' })
  type('req-title', 'Home')
  type('req-leave-from', '2027-01-10')
  type('req-leave-to', '2027-01-09')
  click('req-new-draft')
  expect(create).not.toHaveBeenCalled()
  type('req-leave-to', '2027-01-10')
  click('req-new-draft')
  expect(create).toHaveBeenCalledWith(
    expect.objectContaining({ payload: { date_from: '2027-01-10', date_to: '2027-01-10', days: 1 } }),
    { submit: false },
  )
})
