import { screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Shipment, ShipmentCost } from '../../foundation/backend/schema'
import { addDays, todayISO } from '../../foundation/text/dates'
import { ShipmentsPanel } from './ShipmentsPanel'

const shipment = (id: string, changes: Partial<Shipment> = {}) =>
  ({
    ...{ id, number: `SHP-${id}`, direction: 'import', mode: 'sea', status: 'customs', docs: {}, eta: null },
    ...{ goods_value: 100, exchange_rate: 1, events: [{ status: 'booked', date: todayISO(), note: '', by: 'Huda' }] },
    ...changes,
  }) as Shipment
const cost = (id: string, shipment_id: string) =>
  ({ id, shipment_id, kind: 'freight', amount: 12.5, vendor: 'Maersk', paid: false }) as ShipmentCost

function open(props: Partial<Parameters<typeof ShipmentsPanel>[0]> = {}) {
  const steps = {
    saveShipment: vi.fn().mockResolvedValue({ number: 'SHP-9' }),
    advanceShipment: vi.fn().mockResolvedValue(null),
    tickDocument: vi.fn().mockResolvedValue({}),
    addCost: vi.fn().mockResolvedValue({}),
    setCostPaid: vi.fn().mockResolvedValue(true),
    removeCost: vi.fn().mockResolvedValue(true),
  }
  show(<ShipmentsPanel {...{ exists: true, shipments: [], costs: [], steps, user: 'Salem' }} {...props} />)
  return steps
}

test('the earliest arrival comes first, late ones say so, and a status or a container narrows the list', async () => {
  open({
    shipments: [
      shipment('a'),
      shipment('b', { eta: addDays(3), container_no: 'MSKU 1' }),
      shipment('c', { eta: addDays(-2) }),
      shipment('d', { eta: addDays(-9), status: 'delivered' }),
    ],
    costs: [cost('x', 'a')],
  })
  const rows = () => screen.queryAllByTestId(/^ship-row-/).map(row => row.dataset.testid?.slice(-1))
  expect(rows()).toEqual(['d', 'c', 'b', 'a'])
  expect(screen.getAllByTestId(/^ship-late-/).map(late => late.textContent)).toEqual(['2 days late'])
  expect(['open', 'late', 'dem'].map(key => screen.getByTestId(`ship-k-${key}`).textContent)).toEqual(['3', '1', '0'])
  expect(screen.getByTestId('ship-k-costs').textContent).toContain('12.50')

  type('ship-filter', 'delivered')
  expect(rows()).toEqual(['d'])
  type('ship-filter', 'all')
  type('ship-search', 'msku')
  await waitFor(() => expect(rows()).toEqual(['b']))
})

test('a number that is taken holds the form back, and what is entered is sent as the table takes it', async () => {
  const { saveShipment } = open({ shipments: [shipment('0002')] })
  click('ship-new')
  click('ship-save')
  expect((await screen.findByTestId('ship-f-error')).textContent).toContain('already used')
  type('ship-f-number', ' SHP-9 ')
  type('ship-f-exchange_rate', '')
  click('ship-save')
  expect((await screen.findByTestId('ship-f-error')).textContent).toContain('exchange rate')
  type('ship-f-exchange_rate', '3.75')
  click('ship-save')
  await waitFor(() => expect(screen.queryByTestId('ship-f-form')).toBeNull())
  expect(saveShipment.mock.calls).toMatchObject([
    [{ number: 'SHP-9', etd: null, eta: null, goods_value: 0, exchange_rate: 3.75, created_by: 'Salem' }],
  ])
})

test('an import moves with the declaration that was typed, which stays when it was refused', async () => {
  const { advanceShipment, tickDocument, addCost, setCostPaid } = open({
    ...{ shipments: [shipment('a')], costs: [cost('x', 'a'), cost('y', 'b')], focusId: 'a' },
  })
  type('ship-decl', '77')
  click('ship-advance')
  await waitFor(() => expect(field('ship-advance').hasAttribute('disabled')).toBe(false))
  expect(advanceShipment.mock.calls).toMatchObject([[{ id: 'a' }, 'cleared', { declaration: '77', user: 'Salem' }]])
  expect(field('ship-decl').value).toBe('77')

  click('ship-doc-packing_list')
  expect(tickDocument.mock.calls).toMatchObject([[{ id: 'a' }, 'packing_list', true]])

  click('ship-cost-add')
  expect((await screen.findByTestId('ship-cost-error')).textContent).toBe('Invalid value')
  type('ship-cost-amount', '.')
  click('ship-cost-add')
  expect(addCost).not.toHaveBeenCalled()
  type('ship-cost-amount', '9.99')
  click('ship-cost-add')
  await waitFor(() => expect(field('ship-cost-amount').value).toBe(''))
  expect(addCost.mock.calls).toMatchObject([[{ shipment_id: 'a', kind: 'freight', amount: 9.99, vendor: null }]])

  expect(screen.queryByTestId('ship-cost-y')).toBeNull()
  screen.getByRole('button', { name: 'Paid' }).click()
  await waitFor(() => expect(setCostPaid.mock.calls).toMatchObject([[{ id: 'x' }, true]]))
  click('ship-est')
  expect(screen.getByTestId('ship-est-out').textContent).toBe('CIF 112.50 · 5.63 + 17.72 = 23.35')
})

test('a shipment is cancelled, and a cost removed, only after asking; a cost that is paid stays', async () => {
  const paid = { ...cost('y', 'a'), paid: true }
  const steps = open({ shipments: [shipment('a')], costs: [cost('x', 'a'), paid], focusId: 'a' })
  click('ship-cancel')
  expect(steps.advanceShipment).not.toHaveBeenCalled()
  click('ship-cancel-sure')
  await waitFor(() => expect(steps.advanceShipment.mock.calls).toMatchObject([[{ id: 'a' }, 'cancelled', {}]]))
  expect(screen.queryByTestId('ship-cost-remove-y')).toBeNull()
  click('ship-cost-remove-x')
  expect(steps.removeCost).not.toHaveBeenCalled()
  click('ship-cost-remove-x-sure')
  await waitFor(() => expect(steps.removeCost.mock.calls).toMatchObject([[{ id: 'x' }]]))
})

test.each([
  ['a closed shipment takes only costs', { status: 'delivered' as const }, true, 1],
  ['a reader changes nothing', {}, false, 0],
])('%s', (_, changes, canEdit, costForms) => {
  open({ shipments: [shipment('a', changes)], costs: [cost('x', 'a')], canEdit, focusId: 'a' })
  expect(screen.queryByTestId('ship-new') !== null).toBe(canEdit)
  for (const step of ['ship-decl', 'ship-advance', 'ship-cancel']) expect(screen.queryByTestId(step)).toBeNull()
  expect(field('ship-doc-packing_list').matches(':disabled')).toBe(true)
  expect(screen.queryAllByTestId('ship-cost-add')).toHaveLength(costForms)
})
