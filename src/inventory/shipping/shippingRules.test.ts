import { expect, test } from 'vitest'
import type { Shipment } from '../../foundation/backend/schema'
import {
  customsEstimate,
  nextShipmentStatus,
  requiredShipmentDocs,
  shipmentDelays,
  shipmentDocsProgress,
} from './shippingRules'

test.each<[Shipment['status'], Shipment['status'] | null]>([
  ['booked', 'in_transit'],
  ['customs', 'cleared'],
  ['delivered', null],
  ['cancelled', null],
])('after %s comes %s', (status, next) => {
  expect(nextShipmentStatus(status)).toBe(next)
})

test('documents count as far as the direction asks for them', () => {
  expect(
    shipmentDocsProgress({
      direction: 'export',
      docs: { packing_list: true, delivery_note: true, bill_of_lading: false },
    }),
  ).toEqual({
    have: 1,
    total: 5,
    missing: ['commercial_invoice', 'bill_of_lading', 'certificate_of_origin', 'export_declaration'],
    pct: 20,
  })
  expect(requiredShipmentDocs('domestic')).toEqual(['delivery_note'])
  expect(requiredShipmentDocs('sideways')).toEqual(requiredShipmentDocs('import'))
})

test('duty is on the value at the border, and VAT on both', () => {
  expect(customsEstimate({ goodsValue: 10_000, freight: 1000, insurance: 100 })).toEqual({
    cif: 11_100,
    duty: 555,
    vat: 1748.25,
    total: 2303.25,
  })
  expect(customsEstimate({ goodsValue: 33.33, dutyRate: 0 })).toEqual({ cif: 33.33, duty: 0, vat: 5, total: 5 })
  // Half a halala, of which a computer holds less.
  expect(customsEstimate({ goodsValue: 6.7, dutyRate: 0 }).vat).toBe(1.01)
})

const TODAY = '2026-03-11'
const on = (status: Shipment['status'], date: string) => ({ status, date, note: '', by: '' })

test.each<[string, Shipment['status'], string | null, Shipment['events'], number[]]>([
  ['late, and 2 days over the free ones', 'at_port', '2026-03-01', [on('at_port', '2026-03-04')], [10, 7, 1, 2]],
  ['on the day that it is expected', 'in_transit', TODAY, [], [0, 0, 0, 0]],
  ['on its last free day', 'at_port', null, [on('at_port', '2026-03-06')], [0, 5, 0, 0]],
  [
    'in customs since it came to the port',
    'customs',
    null,
    [on('at_port', '2026-03-01'), on('at_port', '2026-03-05'), on('customs', '2026-03-10')],
    [0, 6, 1, 1],
  ],
  ['in customs without a port', 'customs', null, [on('customs', '2026-03-08')], [0, 3, 0, 0]],
  ['delivered, whatever its dates', 'delivered', '2026-01-01', [on('at_port', '2026-01-01')], [0, 0, 0, 0]],
  ['cancelled at the port', 'cancelled', '2026-01-01', [on('at_port', '2026-01-01')], [0, 0, 0, 0]],
])('a shipment %s', (_, status, eta, events, [late, portDays, risk, daysOverFree]) => {
  expect(shipmentDelays({ status, eta, events }, TODAY)).toEqual({
    late,
    portDays,
    demurrageRisk: risk === 1,
    daysOverFree,
  })
})
