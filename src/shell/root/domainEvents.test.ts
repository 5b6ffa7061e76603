/*
 * Checks the way of an approved request from a stored event through the bus to the listening
 * modules, and the message made of it. Delivery is given a callback that marks an event as done,
 * so the tests can tell what was delivered from what must come round again. The bus is tested by
 * itself for duplicate, removed and invalid handlers.
 */
import { expect, test, vi } from 'vitest'
import { onFinanceRequestApproved } from '../../accounting/financeRequests'
import { withoutMarks } from '../../foundation/text/ltr'
import { onHrRequestApproved } from '../../hr/hrRequests'
import { onInventoryRequestApproved } from '../../inventory/inventoryListener'
import { type ApprovedRequest, approvedText } from '../../requests/approvedRequests'
import { deliverDomainEvents } from '../../requests/deliverDomainEvents'
import { createEventBus } from '../../requests/eventBus'

const request = { number: 'REQ-1', type_code: 'a', amount: null, requester_name: 'Sara' }
const event = (id: string, target_module: string, event_type = 'request.approved') => ({
  ...{ id, event_type, entity_id: `request ${id}`, processed_at: null },
  payload: { ...request, target_module },
})

test('the three modules hear of their own requests, and every event that nobody failed on is done', async () => {
  const bus = createEventBus<ApprovedRequest>()
  const notify = vi.fn()
  for (const listen of [onHrRequestApproved, onInventoryRequestApproved, onFinanceRequestApproved]) {
    listen(bus, { notify })
  }
  // Collects the ids marked as done. Events 3, of another type, and 4, already processed, must
  // both stay out of it, though only one of the two counts as skipped.
  const done: string[] = []
  const events = [
    ...[event('1', 'hr'), event('2', 'procurement'), event('3', 'finance', 'other')],
    { ...event('4', 'inventory'), processed_at: '2026-01-01' },
  ]
  expect(await deliverDomainEvents(events, bus, async ({ id }) => done.push(id))).toEqual({
    ...{ delivered: 2, failed: 0, skipped: 1 },
  })
  expect(done).toEqual(['1', '2'])
  // Event 2 is delivered and marked although it leads to no notification; having no taker is not a
  // failure.
  expect(notify.mock.calls).toEqual([[{ ...request, module: 'hr' }]])
})

test('a listener that fails keeps the event for the next time, and the others hear of it all the same', async () => {
  const bus = createEventBus()
  const heard = vi.fn()
  // Registered first and throwing at once, so the second handler is reached only if the bus
  // catches the error.
  bus.on('request.approved', () => {
    throw new Error('broken')
  })
  bus.on('request.approved', heard)
  const mark = vi.fn()
  expect(await deliverDomainEvents([event('1', 'hr')], bus, mark)).toMatchObject({ delivered: 0, failed: 1 })
  expect(mark).not.toHaveBeenCalled()
  // The handler receives the payload's fields on one level with the event's own id and entity_id.
  expect(heard.mock.calls[0][0]).toMatchObject({ id: '1', entity_id: 'request 1', number: 'REQ-1' })
})

test('handlers are held once, and one that is removed while an event goes round still hears of that one', async () => {
  const bus = createEventBus()
  const last = vi.fn()
  // May refer to stop before its declaration, since the handler runs only on emit. In the first
  // round it removes last, which is still called that once; in the second round last is gone.
  bus.on('a', () => stop())
  const stop = bus.on('a', last)
  bus.on('a', last)
  // Two, not three: the repeated registration of last adds nothing.
  expect(bus.count('a')).toBe(2)
  await bus.emit('a', null)
  await bus.emit('a', null)
  expect(last).toHaveBeenCalledOnce()
  expect(() => bus.on('a', null as never)).toThrow('event_handler_must_be_function')
  expect(bus.count('a')).toBe(1)
})

test('one message tells of every department whose requests were approved meanwhile', () => {
  const approved = new Map([
    ['inventory', ['REQ-5', 'REQ-4', 'REQ-2', 'REQ-1']],
    ['hr', ['REQ-3']],
  ])
  // Three numbers are listed per department and the rest counted, so four become three and '+1'.
  // Departments keep the order of the map.
  expect(withoutMarks(approvedText(approved, 'en'))).toBe(
    'Approved: REQ-5, REQ-4, REQ-2 +1 → Warehouse · REQ-3 → Human Resources',
  )
  expect(withoutMarks(approvedText(new Map([['hr', ['REQ-3']]]), 'ar'))).toBe('معتمد: REQ-3 ← الموارد البشرية')
})
