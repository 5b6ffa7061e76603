import { fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Customer } from '../../foundation/backend/schema'
import { onToast } from '../../foundation/kit/notices/toasts'
import { InstallmentPlans } from './InstallmentPlans'
import { validateInstallmentPlan } from './planFault'

const plan = (id: string, changes: object = {}) => ({
  ...{ id, number: id, customer_name: 'Noor', status: 'active', total: 100, down_payment: 10, count: 3 },
  ...{ paid: 10, remaining: 90, overdue: 1 },
  ...changes,
})
const due = {
  id: 'due',
  customer_name: 'Noor',
  plan_number: 'INS-1',
  seq: 2,
  remaining: 120.5,
  amount: 200,
  status: 'partial',
}
const answers: Record<string, object> = {
  installment_plans_page: {
    rows: [plan('new'), plan('begun', { paid: 15 }), plan('given-up', { status: 'cancelled' })],
    ...{ count: 41, summary: { total: 300, active: 2, remaining: 270, overdue: 3 } },
  },
  installments_page: { rows: [due], count: 1 },
  invoices_to_spread: [{ id: 'i1', number: 'INV-1', customer_name: 'Huda', amount: 230 }],
  create_installment_plan: { number: 'INS-2' },
}
const sent = vi.fn()
let refusal: object | null = null
vi.mock('../../foundation/backend/client', () => ({
  supabase: {
    rpc: (name: string, args: object) => {
      sent(name, args)
      const answer = Promise.resolve({
        data: answers[name] ?? {},
        error: name === 'collect_installment' ? refusal : null,
      })
      return Object.assign(answer, { abortSignal: () => answer })
    },
  },
}))
vi.mock('../../foundation/backend/useOptionalTenantTable', () => ({ useTableExists: () => true }))
const last = (name: string) => sent.mock.calls.findLast(([called]) => called === name)?.[1]

beforeEach(() => {
  sent.mockClear()
  refusal = null
})
async function open() {
  const customers = ['C1', 'C2'].map(code => ({ id: code, name: 'Noor', code })) as Customer[]
  show(<InstallmentPlans customers={customers} user="Sara" />)
  await screen.findByTestId('inst-row-due')
}

test('what is typed is collected up to what is left, and one receipt stands for all attempts', async () => {
  await open()
  const told: string[] = []
  const stop = onToast(({ message }) => told.push(message.replace(/[\u2066-\u2069]/g, '')))
  type('inst-amt-due', '-50')
  click('inst-collect-due')
  await waitFor(() => expect(told).toEqual(['⚠️ Enter a valid amount.']))
  expect(last('collect_installment')).toBeUndefined()

  refusal = { code: 'P0001', message: 'installment_collected: …' }
  type('inst-amt-due', '500')
  await waitFor(() => expect(field('inst-collect-due').disabled).toBe(false))
  click('inst-collect-due')
  await waitFor(() => expect(told.at(-1)).toContain('just collected'))
  const first = last('collect_installment')
  expect(first).toMatchObject({ p_installment: 'due', p_remaining: 120.5, p_amount: 120.5, p_method: 'cash' })

  refusal = null
  await waitFor(() => expect(field('inst-collect-due').disabled).toBe(false))
  click('inst-collect-due')
  await waitFor(() => expect(told.at(-1)).toBe('Collected 120.50\u00a0SAR from Noor.'))
  expect(last('collect_installment')).toEqual(first)
  // It can't be pressed again before the list shows what came of it.
  expect(field('inst-collect-due').disabled).toBe(true)
  stop()
})

test('an invoice brings its customer and its amount', async () => {
  await open()
  click('plans-new')
  fireEvent.focus(field('plans-f-invoice_number'))
  type('plans-f-invoice_number', 'inv')
  fireEvent.click(within(await screen.findByRole('listbox')).getByRole('option'))
  expect([field('plans-f-customer_name').value, field('plans-f-total').value]).toEqual(['Huda', '230'])
  type('plans-f-count', '2.5')
  click('plans-save')
  await waitFor(() => expect(screen.queryByTestId('plans-form')).toBeNull())
  expect(last('create_installment_plan')).toMatchObject({
    p_plan: {
      invoice_number: 'INV-1',
      customer_name: 'Huda',
      total: 230,
      count: 2,
      frequency: 'monthly',
      created_by: 'Sara',
    },
  })
})

test('of two customers with one name, the chosen one pays', async () => {
  await open()
  click('plans-new')
  type('plans-f-customer_name', 'noor')
  fireEvent.click(within(await screen.findByRole('listbox')).getByRole('option', { name: /C2/ }))
  type('plans-f-total', '90')
  click('plans-save')
  await waitFor(() => expect(screen.queryByTestId('plans-form')).toBeNull())
  expect(last('create_installment_plan')).toMatchObject({ p_plan: { customer_id: 'C2', customer_name: 'Noor' } })
})

test('a running plan can be given up, and one without collections deleted', async () => {
  await open()
  const offered = screen.getAllByTestId(/^plans-(cancel|del)-(?!.*-sure$)/).map(button => button.dataset.testid)
  expect(offered).toEqual(['plans-cancel-new', 'plans-del-new', 'plans-cancel-begun', 'plans-del-given-up'])
  // Sums are those of all pages.
  expect(field('plans-totals').textContent).toContain('300.00')
  click('plans-cancel-new')
  expect(last('cancel_installment_plan')).toBeUndefined()
  click('plans-cancel-new-sure')
  await waitFor(() => expect(last('cancel_installment_plan')).toEqual({ p_id: 'new' }))
})

test.each([
  [{}, null],
  [{ customer_name: ' ' }, 'customer'],
  [{ total: '' }, 'total'],
  [{ down_payment: 100 }, 'down'],
  [{ down_payment: 99.999 }, 'down'],
  [{ down_payment: -1 }, 'down'],
  [{ count: 0.5 }, 'count'],
  [{ count: 121 }, 'count'],
  [{ first_due: '2026' }, 'first_due'],
])('a plan with %j is refused for its %s', (changes, fault) => {
  const entered = { customer_name: 'Noor', total: 100, down_payment: '', count: 3, first_due: '2026-01-31' }
  expect(validateInstallmentPlan({ ...entered, ...changes })).toBe(fault)
})
