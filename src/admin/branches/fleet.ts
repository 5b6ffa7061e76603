import type { Vehicle, VehicleMaintenance, VehiclePermit } from '../../foundation/backend/schema'
import { groupBy } from '../../foundation/perList'
import { daysUntil } from '../../foundation/records/validity'
import type { Bilingual } from '../../foundation/text/language'
import { formatInt, num } from '../../foundation/text/numbers'
import { expiryState } from './dueDates'
import type { VehicleDocument } from './vocabulary'

export const VEHICLE_DOC_FIELDS = [
  ['registration_expiry', 'registration'],
  ['insurance_expiry', 'insurance'],
  ['inspection_expiry', 'inspection'],
  ['operating_card_expiry', 'operating_card'],
] as const satisfies [keyof Vehicle, VehicleDocument][]

export interface DueService {
  kind: VehicleMaintenance['kind']
  key: 'overdue' | 'soon'
  days: number | null
  km: number | null
  record: VehicleMaintenance
}

const isLater = (one: VehicleMaintenance, other: VehicleMaintenance): boolean =>
  one.done_on === other.done_on ? (one.odometer ?? 0) > (other.odometer ?? 0) : one.done_on > other.done_on

/** The services that a vehicle needs by day or by kilometres. Of each kind only the latest counts: the next one clears it. */
export function maintenanceDue(
  vehicle: Vehicle,
  records: readonly VehicleMaintenance[],
  today: string,
  { kmWarn = 500, dayWarn = 14 } = {},
): DueService[] {
  const latest = new Map<string, VehicleMaintenance>()
  for (const record of records) {
    if (record.vehicle_id !== vehicle.id) continue
    const known = latest.get(record.kind)
    if (!known || isLater(record, known)) latest.set(record.kind, record)
  }
  return [...latest.values()].flatMap((record): DueService[] => {
    const days = daysUntil(record.next_due_date, today)
    const km = record.next_due_km === null ? null : record.next_due_km - vehicle.odometer
    const within = (dayLimit: number, kmLimit: number) =>
      (days !== null && days <= dayLimit) || (km !== null && km <= kmLimit)
    const late = (days !== null && days < 0) || (km !== null && km < 0)
    if (!late && !within(dayWarn, kmWarn)) return []
    return [{ kind: record.kind, key: late ? 'overdue' : 'soon', days, km, record }]
  })
}

/** The papers of a vehicle that have run out or soon will. */
export const expiringDocuments = (vehicle: Vehicle, today: string) =>
  VEHICLE_DOC_FIELDS.flatMap(([field, doc]) => {
    const { key, days } = expiryState(vehicle[field], today)
    return key === 'expired' || key === 'soon' ? [{ doc, days, level: levelOf(key) }] : []
  })

/** Asked of a reading that can hardly be right. The first has nothing to be measured by. */
export function odometerQuestion(reading: unknown, last = 0): Bilingual | null {
  const ahead = num(reading) - last
  if (last === 0 || ahead <= 20_000) return null
  const km = formatInt(ahead)
  return {
    ar: `العداد أعلى من آخر قراءة بـ ${km} كم. هل هو صحيح؟`,
    en: `The odometer is ${km} km above its last reading. Is that right?`,
  }
}

export type AlertLevel = 'red' | 'amber'

export const levelOf = (key: 'expired' | 'overdue' | 'soon' | 'due'): AlertLevel =>
  key === 'expired' || key === 'overdue' ? 'red' : 'amber'

interface Alert {
  level: AlertLevel
  days: number | null
  branch_id: string
}

export type FleetAlert =
  | (Alert & { type: 'vehicle_doc'; vehicle: Vehicle; doc: VehicleDocument })
  | (Alert & { type: 'maintenance'; vehicle: Vehicle; kind: VehicleMaintenance['kind']; km: number | null })
  | (Alert & { type: 'permit'; permit: VehiclePermit; vehicle?: Vehicle })

/** What is late comes first, and of that the longest. */
export const byUrgency = (one: Pick<Alert, 'level' | 'days'>, other: Pick<Alert, 'level' | 'days'>): number =>
  Number(one.level === 'amber') - Number(other.level === 'amber') || (one.days ?? 0) - (other.days ?? 0)

export interface Fleet {
  vehicles: readonly Vehicle[]
  maintenance: readonly VehicleMaintenance[]
  permits: readonly VehiclePermit[]
  today: string
}

export const servicesByVehicle = (records: readonly VehicleMaintenance[]): Map<string, VehicleMaintenance[]> =>
  groupBy(records, record => record.vehicle_id)

/** All that runs out or is late in the fleet. Vehicles that were sold need nothing more. */
export function fleetAlerts({ vehicles, maintenance, permits, today }: Fleet): FleetAlert[] {
  const services = servicesByVehicle(maintenance)
  const ofVehicles = vehicles
    .filter(({ status }) => status !== 'sold')
    .flatMap((vehicle): FleetAlert[] => {
      const { branch_id } = vehicle
      return [
        ...expiringDocuments(vehicle, today).map(
          paper => ({ type: 'vehicle_doc', vehicle, branch_id, ...paper }) as const,
        ),
        ...maintenanceDue(vehicle, services.get(vehicle.id) ?? [], today).map(
          ({ kind, key, days, km }) =>
            ({ type: 'maintenance', vehicle, branch_id, kind, days, km, level: levelOf(key) }) as const,
        ),
      ]
    })
  const byId = new Map(vehicles.map(vehicle => [vehicle.id, vehicle]))
  const ofPermits = permits.flatMap((permit): FleetAlert[] => {
    const { key, days } = expiryState(permit.valid_to, today)
    const vehicle = byId.get(permit.vehicle_id ?? '')
    if (vehicle?.status === 'sold' || (key !== 'expired' && key !== 'soon')) return []
    return [{ type: 'permit', permit, vehicle, branch_id: permit.branch_id, days, level: levelOf(key) }]
  })
  return [...ofVehicles, ...ofPermits].sort(byUrgency)
}
