import { expect, test, vi } from 'vitest'
import type { ApprovalBus, ApprovedRequest } from '../requests/approvedRequests'
import { onInventoryRequestApproved } from './inventoryListener'

test('the warehouse hears of its own requests until it stops listening', () => {
  const handlers = new Set<Parameters<ApprovalBus['on']>[1]>()
  const bus: ApprovalBus = {
    on: (_, handler) => {
      handlers.add(handler)
      return () => handlers.delete(handler)
    },
  }
  const emit = (request?: ApprovedRequest | null) => [...handlers].map(handler => handler(request))
  const request = { number: 'REQ-1', type_code: 'stock', amount: null, requester_name: 'Sara' }
  const notify = vi.fn()
  const stop = onInventoryRequestApproved(bus, { notify })
  onInventoryRequestApproved(bus)

  for (const other of [undefined, null, { ...request, target_module: 'hr' }])
    expect(emit(other)).toEqual([false, false])
  expect(notify).not.toHaveBeenCalled()
  expect(emit({ ...request, target_module: 'inventory' })).toEqual([true, true])
  expect(notify.mock.calls).toEqual([[{ ...request, module: 'inventory' }]])
  stop()
  expect(emit({ ...request, target_module: 'inventory' })).toEqual([true])
  expect(notify).toHaveBeenCalledOnce()
})
