import type { Shipment } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { num, roundCents } from '../../foundation/text/numbers'
import { dateDiffDays } from '../supplyRules'

export type ShipmentStatus = Shipment['status']

/** The way of a shipment. It can also be cancelled. */
export const SHIPMENT_STATUS_FLOW: readonly ShipmentStatus[] = [
  'booked',
  'in_transit',
  'at_port',
  'customs',
  'cleared',
  'delivered',
]

export const SHIPMENT_COST_KINDS = [
  'freight',
  'insurance',
  'customs_duty',
  'import_vat',
  'clearance_fee',
  'port_fees',
  'inland_transport',
  'demurrage',
  'other',
] as const

export type ShipmentCostKind = (typeof SHIPMENT_COST_KINDS)[number]

/** Input VAT, which the company gets back: no part of what the goods cost. */
export const RECOVERABLE_COST_KINDS: readonly ShipmentCostKind[] = ['import_vat']

/** The documents that have to be in hand. */
export const SHIPMENT_DOCS = {
  import: [
    'commercial_invoice',
    'packing_list',
    'bill_of_lading',
    'certificate_of_origin',
    'saber_certificate',
    'customs_declaration',
    'insurance_policy',
  ],
  export: ['commercial_invoice', 'packing_list', 'bill_of_lading', 'certificate_of_origin', 'export_declaration'],
  domestic: ['delivery_note'],
} as const

export type ShipmentDoc = (typeof SHIPMENT_DOCS)[keyof typeof SHIPMENT_DOCS][number]

/** How long goods can stand at a port without a fine. */
export const FREE_PORT_DAYS = 5

export const SQL_SHIPMENTS = '20261015300000_shipments_customs.sql'

export function nextShipmentStatus(status: ShipmentStatus): ShipmentStatus | null {
  const at = SHIPMENT_STATUS_FLOW.indexOf(status)
  return at < 0 ? null : (SHIPMENT_STATUS_FLOW[at + 1] ?? null)
}

export const isOpenShipment = ({ status }: Pick<Shipment, 'status'>): boolean =>
  status !== 'delivered' && status !== 'cancelled'

export const requiredShipmentDocs = (direction: string): readonly ShipmentDoc[] =>
  direction === 'export' || direction === 'domestic' ? SHIPMENT_DOCS[direction] : SHIPMENT_DOCS.import

export function shipmentDocsProgress({ direction, docs }: Pick<Shipment, 'direction' | 'docs'>) {
  const required = requiredShipmentDocs(direction)
  const missing = required.filter(key => !docs[key])
  const have = required.length - missing.length
  return { have, total: required.length, missing, pct: Math.round((have / required.length) * 100) }
}

interface CustomsValues {
  goodsValue: number
  freight?: number
  insurance?: number
  /** Percent. */
  dutyRate?: number
  vatRate?: number
}

/** What customs will ask for: duty on the value at the border, and VAT on both. */
export function customsEstimate({
  goodsValue,
  freight = 0,
  insurance = 0,
  dutyRate = 5,
  vatRate = VAT_PERCENT,
}: CustomsValues) {
  const cif = num(goodsValue) + num(freight) + num(insurance)
  const duty = fromHalalas(toHalalas((cif * num(dutyRate)) / 100))
  const vat = fromHalalas(toHalalas(((cif + duty) * num(vatRate)) / 100))
  return { cif: roundCents(cif), duty, vat, total: roundCents(duty + vat) }
}

export interface ShipmentDelays {
  /** Days since it was expected. */
  late: number
  /** Days that it has stood at the port, in customs too. */
  portDays: number
  demurrageRisk: boolean
  daysOverFree: number
}

/** How long a shipment lets the company wait. */
export function shipmentDelays(
  { status, eta, events }: Pick<Shipment, 'status' | 'eta' | 'events'>,
  today: string,
): ShipmentDelays {
  const open = isOpenShipment({ status })
  const lastDate = (wanted: ShipmentStatus) =>
    events.reduce((last, event) => (event.status === wanted && event.date > last ? event.date : last), '')
  const arrived = status === 'at_port' || status === 'customs' ? lastDate('at_port') || lastDate(status) : ''
  const portDays = arrived ? dateDiffDays(arrived, today) : 0
  return {
    late: open && eta && eta < today ? dateDiffDays(eta, today) : 0,
    portDays,
    demurrageRisk: open && portDays > FREE_PORT_DAYS,
    daysOverFree: Math.max(portDays - FREE_PORT_DAYS, 0),
  }
}
