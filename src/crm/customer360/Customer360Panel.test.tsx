import { screen } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Customer } from '../../foundation/backend/schema'
import { Customer360Panel } from './Customer360Panel'

const customers = [
  { id: 'noor', name: 'Noor', phone: null, credit_limit: 1000 },
  { id: 'amal', name: 'Amal', phone: null, credit_limit: null },
] as Customer[]
const debt = { outstanding: 400, b0_30: 400, b31_60: 0, b61_90: 0, b90plus: 0 }

vi.mock('../../foundation/backend/client', () => ({
  supabase: {
    rpc: async (_: string, { p_customer }: { p_customer: string }) => {
      const customer = customers.find(({ id }) => id === p_customer)
      const owes = p_customer === 'noor'
      const summary = { customer, balance: owes ? 400 : 0, debt: owes ? debt : null, quotes: [] }
      return { data: { rows: [], count: 0, summary }, error: null }
    },
  },
}))
const ask = vi.spyOn(window, 'confirm')
beforeEach(() => {
  ask.mockReset()
})

async function open(props: Partial<ComponentProps<typeof Customer360Panel>> = {}) {
  const steps = { onAddActivity: vi.fn(async () => false), onSetLimit: vi.fn(async () => false) }
  show(<Customer360Panel focus="noor" customers={customers} canEditLimit actor="Sara" {...steps} {...props} />)
  await screen.findByTestId('c360-outstanding')
  return steps
}
const text = (testId: string) => field(testId).textContent?.replace(/[\u2066-\u2069]/g, '')
const settled = (button: string) => vi.waitFor(() => expect(field(button).disabled).toBe(false))

test('a limit shows what it leaves while it is typed, and stays typed until it is saved', async () => {
  const { onSetLimit } = await open()
  expect(text('c360-available')).toBe('600.00 SAR')
  click('c360-limit-save')
  await settled('c360-limit-save')
  expect(onSetLimit).not.toHaveBeenCalled()

  type('c360-limit', '1500.5')
  expect(text('c360-available')).toBe('1,100.50 SAR')
  click('c360-limit-save')
  await settled('c360-limit-save')
  expect(field('c360-limit').value).toBe('1,500.5')
  type('c360-limit', '')
  expect(text('c360-available')).toBe('No credit limit')
  click('c360-limit-save')
  await settled('c360-limit-save')
  expect(onSetLimit.mock.calls).toEqual([
    ['noor', 1500.5],
    ['noor', null],
  ])
})

test('another customer doesn’t get the limit that was typed for this one', async () => {
  await open()
  type('c360-limit', '5')
  ask.mockReturnValueOnce(false).mockReturnValueOnce(true)
  type('c360-select', 'Am')
  expect(field('c360-limit').value).toBe('5')
  type('c360-select', 'Amal')
  expect(screen.queryByTestId('c360-limit')).toBeNull()
})

test('whoever may not set the limit only reads it', async () => {
  await open({ canEditLimit: false })
  expect([field('c360-limit').value, field('c360-limit').disabled]).toEqual(['1,000', true])
  expect(screen.queryByTestId('c360-limit-save')).toBeNull()
})

test('a note is cleared only once it is logged', async () => {
  const { onAddActivity } = await open()
  expect(field('act-save').disabled).toBe(true)
  type('act-type', 'meeting')
  type('act-note', '  Wants a discount ')
  click('act-save')
  await settled('act-save')
  expect(field('act-note').value).toBe('  Wants a discount ')
  onAddActivity.mockResolvedValueOnce(true)
  click('act-save')
  await vi.waitFor(() => expect(field('act-note').value).toBe(''))
  expect(field('act-type').value).toBe('meeting')
  expect(onAddActivity).toHaveBeenLastCalledWith(
    expect.objectContaining({ customer_name: 'Noor', type: 'meeting', note: 'Wants a discount', created_by: 'Sara' }),
  )
})
