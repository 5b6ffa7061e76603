import { expect, test } from 'vitest'
import type { Shipment, ShipmentCost } from '../../foundation/backend/schema'
import { landedCost, newShipmentDefaults, shipmentsSummary, validateShipment } from './shipments'

const cost = (kind: ShipmentCost['kind'], amount: number, changes: Partial<ShipmentCost> = {}) =>
  ({ shipment_id: 'a', kind, amount, paid: false, ...changes }) as ShipmentCost
const shipment = (changes: Partial<Shipment> = {}) =>
  ({ id: 'a', status: 'booked', eta: null, events: [], goods_value: 100, exchange_rate: 1, ...changes }) as Shipment

test.each<[Partial<ReturnType<typeof newShipmentDefaults>>, string[]]>([
  [{}, []],
  [{ number: ' ' }, ['number']],
  [{ number: ' shp-0002 ' }, ['duplicate']],
  [{ direction: '', etd: '2026-03-02', eta: '2026-03-01', exchange_rate: '' }, ['direction', 'dates', 'rate']],
  [{ eta: '2026-03-01', goods_value: '-1' }, ['value']],
])('a new shipment with %j has the faults %j', (changes, faults) => {
  expect(validateShipment({ ...newShipmentDefaults(0), ...changes }, [{ number: 'SHP-0002' }])).toEqual(faults)
})

test('the next number follows the count', () => {
  expect([newShipmentDefaults(3).number, newShipmentDefaults(12_345).number]).toEqual(['SHP-0004', 'SHP-12346'])
})

test('goods cost what was paid until they are here, without the VAT that comes back', () => {
  const costs = [
    cost('freight', 2000, { paid: true }),
    cost('insurance', 150),
    cost('import_vat', 6000),
    cost('other', 999, { shipment_id: 'b' }),
  ]
  const landed = landedCost(shipment({ goods_value: 10_000, exchange_rate: 3.75 }), costs)
  expect(landed).toMatchObject({
    ...{ goods: 37_500, extra: 2150, landed: 39_650, multiplier: 1.0573, recoverableVat: 6000, unpaid: 6150 },
    byKind: { freight: 2000, customs_duty: 0 },
  })
  expect(landedCost(shipment({ goods_value: 0 }), costs).multiplier).toBeNull()
  // 0.1 + 0.2 is to be 0.3.
  expect(landedCost(shipment({ exchange_rate: null }), [cost('other', 0.1), cost('other', 0.2)])).toMatchObject({
    ...{ goods: 100, extra: 0.3, landed: 100.3, unpaid: 0.3 },
  })
})

test('the figures leave closed shipments out, except for their costs', () => {
  const onPort = (date: string) => ({
    status: 'customs' as const,
    events: [{ status: 'at_port' as const, date, note: '', by: '' }],
  })
  const shipments = [
    shipment({ eta: '2026-03-10' }),
    shipment(onPort('2026-03-05')),
    shipment({ ...onPort('2026-03-06'), exchange_rate: 3.75 }),
    shipment({ status: 'delivered', eta: '2026-01-01' }),
    shipment({ status: 'cancelled', eta: '2026-01-01' }),
  ]
  const costs = [cost('import_vat', 10), cost('freight', 0.5), cost('freight', 1, { shipment_id: 'closed' })]
  expect(shipmentsSummary(shipments, costs, '2026-03-11')).toMatchObject({
    ...{ total: 5, open: 3, late: 1, demurrage: 1, inTransitValue: 575, totalCosts: 11.5 },
    by: { booked: 1, in_transit: 0, customs: 2, delivered: 1 },
    costs: { freight: 1.5, import_vat: 10 },
  })
})
