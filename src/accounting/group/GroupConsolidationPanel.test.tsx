import { fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { onToast } from '../../foundation/kit/notices/toasts'
import { GroupConsolidationPanel } from './GroupConsolidationPanel'

const { rpc, retry, invitations, tables } = vi.hoisted(() => ({
  rpc: vi.fn(),
  retry: vi.fn(),
  invitations: [] as object[],
  tables: {} as Record<
    string,
    { rows: object[]; insertRow: ReturnType<typeof vi.fn>; refresh: ReturnType<typeof vi.fn> }
  >,
}))
vi.mock('../../foundation/backend/client', () => ({ supabase: { rpc } }))
vi.mock('../../foundation/backend/useFigures', () => ({ useFigures: () => ({ figures: invitations, retry }) }))
vi.mock('../../foundation/backend/useOptionalTenantTable', () => ({
  useOptionalTenantTable: (table: string) => ({
    exists: true,
    known: true,
    loading: false,
    connected: true,
    ...tables[table],
  }),
}))

const told: string[] = []
onToast(({ message }) => told.push(message))
beforeEach(() => {
  told.length = 0
  rpc.mockReset().mockResolvedValue({ data: null, error: null })
  const source = (...rows: object[]) => ({ rows, insertRow: vi.fn(async () => ({})), refresh: vi.fn() })
  const member = { group_id: 'g', invited_email: 'a@b.test' }
  tables.company_groups = source({ id: 'g', name: 'All' })
  tables.group_members = source(
    { ...member, id: 'm', display_name: 'Member', status: 'accepted' },
    { ...member, id: 'p', display_name: 'Pending', status: 'invited' },
  )
  tables.group_eliminations = source()
  invitations.splice(0, 2, { id: 'i', group_name: 'Theirs', status: 'invited', last_access: null })
  invitations.push({ id: 'j', group_name: 'Joined', status: 'accepted', last_access: '2026-01-02T03:04:05Z' })
})

test('who may not manage the company reads of its groups, and changes nothing', () => {
  show(<GroupConsolidationPanel />)
  expect(field('grp-badge').textContent).toBe('1')
  click('grp-toggle')
  expect(field('grp-inv-i').textContent).toBe('Theirs (Group) — Awaiting consent')
  expect(field('grp-inv-j').textContent).toContain('Last viewed: \u20662026-01-02')
  expect(screen.getAllByRole('button')).toEqual([field('grp-toggle')])
})

test('an invitation is accepted with a full name, and refused without any', async () => {
  show(<GroupConsolidationPanel canManage />)
  click('grp-toggle')
  type('grp-c-name', 'Sara Ali')
  type('grp-c-title', 'CEO')
  click('grp-accept-i')
  await vi.waitFor(() => expect(told).toEqual(['Enter the three-part name and job title']))
  expect(rpc).not.toHaveBeenCalled()

  rpc.mockResolvedValueOnce({ data: null, error: { code: 'P0001', message: 'invitation_closed' } })
  click('grp-decline-i')
  await vi.waitFor(() => expect(told[1]).toBe('Could not complete: This invitation is no longer open'))
  expect(retry).not.toHaveBeenCalled()

  type('grp-c-name', 'Sara bint Ali')
  await vi.waitFor(() => expect(field('grp-accept-i').disabled).toBe(false))
  click('grp-accept-i')
  await vi.waitFor(() => expect(told[2]).toBe('You joined the group'))
  const answer = { p_id: 'i', p_accept: true, p_name: 'Sara bint Ali', p_title: 'CEO' }
  expect(rpc).toHaveBeenLastCalledWith('respond_group_invitation', answer)
  expect(retry).toHaveBeenCalledOnce()
})

test('the owner invites companies and eliminates between those that joined', async () => {
  show(<GroupConsolidationPanel canManage />)
  click('grp-toggle')
  type('grp-i-name', ' Noor ')
  type('grp-i-email', 'noor@foods.c')
  click('grp-invite')
  await vi.waitFor(() => expect(told).toEqual(['Invalid email']))
  type('grp-i-email', ' Noor@Foods.com ')
  click('grp-invite')
  await vi.waitFor(() => expect(told[1]).toBe('Invitation sent'))
  const invited = { group_id: 'g', invited_email: 'noor@foods.com', display_name: 'Noor', status: 'invited' }
  expect(tables.group_members.insertRow.mock.calls).toEqual([[invited]])

  expect([...field('grp-e-mb').querySelectorAll('option')].map(({ text }) => text)).toEqual([
    '',
    'My company',
    'Member',
  ])
  type('grp-e-label', 'Loan')
  fireEvent.change(field('grp-e-mb'), { target: { value: 'm' } })
  type('grp-e-ab', '12٠0x')
  click('grp-e-add')
  await vi.waitFor(() => expect(told[2]).toMatch(/^Both accounts are on the same side/))
  type('grp-e-ab', '2000')
  click('grp-e-add')
  await vi.waitFor(() => expect(field('grp-e-label').value).toBe(''))
  const loan = { label: 'Loan', member_a: 'self', account_a: '1100', member_b: 'm', account_b: '2000' }
  expect(tables.group_eliminations.insertRow.mock.calls).toEqual([[{ group_id: 'g', ...loan }]])
  expect(field('grp-e-mb').value).toBe('m')

  rpc.mockResolvedValue({
    data: [{ member_id: 'self', member_label: null, account: '1000', debit: 2, credit: 0 }],
    error: null,
  })
  click('grp-run')
  await vi.waitFor(() => field('grp-report'))
  expect(rpc).toHaveBeenLastCalledWith('group_trial_balance', expect.objectContaining({ p_group: 'g', p_from: null }))
  expect(screen.getAllByRole('columnheader').map(({ textContent }) => textContent)).toEqual([
    ...['Account', 'My company', 'Member', 'Total', 'Elimination', 'Consolidated'],
  ])
  expect(field('grp-warn-pending').textContent).toContain('Pending')
})
