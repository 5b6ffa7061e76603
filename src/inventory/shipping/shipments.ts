import type { Shipment, ShipmentCost } from '../../foundation/backend/schema'
import { num, roundCents } from '../../foundation/text/numbers'
import {
  isOpenShipment,
  RECOVERABLE_COST_KINDS,
  SHIPMENT_COST_KINDS,
  SHIPMENT_STATUS_FLOW,
  type ShipmentCostKind,
  shipmentDelays,
} from './shippingRules'

/** What the form of a new shipment holds. */
export const newShipmentDefaults = (existing: number) => ({
  number: `SHP-${String(existing + 1).padStart(4, '0')}`,
  direction: 'import' as Shipment['direction'] | '',
  mode: 'sea' as NonNullable<Shipment['mode']>,
  party_name: '',
  po_number: '',
  carrier: '',
  tracking_no: '',
  bl_no: '',
  container_no: '',
  incoterm: '',
  origin: '',
  destination: '',
  port_of_entry: '',
  hs_code: '',
  etd: '',
  eta: '',
  goods_value: '',
  currency: 'SAR',
  exchange_rate: '1',
})

export type ShipmentDraft = ReturnType<typeof newShipmentDefaults>

type ShipmentFault = 'number' | 'duplicate' | 'direction' | 'dates' | 'value' | 'rate'

const sameNumber = (number: string): string => number.trim().toLowerCase()

/** What is wrong with a new shipment, in the order in which the user is told. */
export function validateShipment(
  shipment: Pick<ShipmentDraft, 'number' | 'direction' | 'etd' | 'eta' | 'goods_value' | 'exchange_rate'>,
  others: readonly Pick<Shipment, 'number'>[],
): ShipmentFault[] {
  const number = sameNumber(shipment.number)
  const { direction, etd, eta } = shipment
  const faults: Record<ShipmentFault, boolean> = {
    number: !number,
    duplicate: number !== '' && others.some(other => sameNumber(other.number) === number),
    direction: !direction,
    dates: etd !== '' && eta !== '' && eta < etd,
    value: num(shipment.goods_value) < 0,
    rate: num(shipment.exchange_rate) <= 0,
  }
  return (Object.keys(faults) as ShipmentFault[]).filter(fault => faults[fault])
}

/** What the goods are worth in riyals. */
const goodsInRiyals = ({ goods_value, exchange_rate }: Pick<Shipment, 'goods_value' | 'exchange_rate'>): number =>
  roundCents(num(goods_value) * (num(exchange_rate) || 1))

function sumByKind(costs: readonly Pick<ShipmentCost, 'kind' | 'amount'>[]): Record<ShipmentCostKind, number> {
  const sums = Object.fromEntries(SHIPMENT_COST_KINDS.map(kind => [kind, 0])) as Record<ShipmentCostKind, number>
  for (const { kind, amount } of costs) sums[kind] = roundCents(sums[kind] + num(amount))
  return sums
}

/** What the goods of a shipment cost by the time they are here. `costs` can hold those of other shipments too. */
export function landedCost(
  shipment: Pick<Shipment, 'id' | 'goods_value' | 'exchange_rate'>,
  costs: readonly ShipmentCost[],
) {
  const own = costs.filter(({ shipment_id }) => shipment_id === shipment.id)
  const goods = goodsInRiyals(shipment)
  const byKind = sumByKind(own)
  const sumOf = (kinds: readonly ShipmentCostKind[]) => roundCents(kinds.reduce((sum, kind) => sum + byKind[kind], 0))
  const extra = sumOf(SHIPMENT_COST_KINDS.filter(kind => !RECOVERABLE_COST_KINDS.includes(kind)))
  return {
    goods,
    byKind,
    extra,
    landed: roundCents(goods + extra),
    multiplier: goods > 0 ? Math.round(((goods + extra) / goods) * 10_000) / 10_000 : null,
    recoverableVat: sumOf(RECOVERABLE_COST_KINDS),
    unpaid: roundCents(own.reduce((sum, { paid, amount }) => sum + (paid ? 0 : num(amount)), 0)),
  }
}

/** The figures over all shipments. */
export function shipmentsSummary(
  shipments: readonly Shipment[],
  shipmentCosts: readonly ShipmentCost[],
  today: string,
) {
  const open = shipments.filter(isOpenShipment)
  const delays = open.map(shipment => shipmentDelays(shipment, today))
  const costs = sumByKind(shipmentCosts)
  return {
    total: shipments.length,
    open: open.length,
    by: Object.fromEntries(
      SHIPMENT_STATUS_FLOW.map(status => [status, shipments.filter(shipment => shipment.status === status).length]),
    ),
    late: delays.filter(({ late }) => late > 0).length,
    demurrage: delays.filter(({ demurrageRisk }) => demurrageRisk).length,
    inTransitValue: roundCents(open.reduce((sum, shipment) => sum + goodsInRiyals(shipment), 0)),
    costs,
    totalCosts: roundCents(Object.values(costs).reduce((sum, amount) => sum + amount, 0)),
  }
}
