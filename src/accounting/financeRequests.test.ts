import { expect, test, vi } from 'vitest'
import type { ApprovedRequest } from '../requests/approvedRequests'
import { onFinanceRequestApproved } from './financeRequests'

test('accounting hears of its own requests, and leaves the others to their modules', () => {
  const notify = vi.fn()
  let emit = (_: ApprovedRequest): unknown => null
  const remove = () => {}
  const bus = {
    on: (_: string, handler: typeof emit) => {
      emit = handler
      return remove
    },
  }
  expect(onFinanceRequestApproved(bus, { notify })).toBe(remove)
  const request = { number: 'REQ-1', type_code: 'advance', amount: 500, requester_name: 'Sara' }
  expect(emit({ ...request, target_module: 'hr' })).toBe(false)
  expect(notify).not.toHaveBeenCalled()
  expect(emit({ ...request, target_module: 'finance' })).toBe(true)
  expect(notify).toHaveBeenCalledWith({ ...request, module: 'finance' })
})
