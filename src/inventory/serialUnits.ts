import type { SerialUnit } from '../foundation/backend/schema'
import { validityOf } from '../foundation/records/validity'
import { addMonths, isIsoDate } from '../foundation/text/dates'
import { num, textOf } from '../foundation/text/numbers'

/** The last day of a warranty; null for a unit that has none or wasn't sold. */
export function warrantyUntil(
  soldOn: string | null | undefined,
  months: number | string | null | undefined,
): string | null {
  if (!soldOn || months === null || months === undefined || months === '') return null
  return addMonths(soldOn, num(months))
}

export type WarrantyStatus = 'na' | 'expired' | 'ending' | 'active'

export const WARRANTY_SOON_DAYS = 30
const WARRANTY_STATUSES = { valid: 'active', expiring: 'ending', expired: 'expired' } as const

export function warrantyStatus(
  { status, warranty_until }: Pick<SerialUnit, 'status' | 'warranty_until'>,
  today: string,
): WarrantyStatus {
  if (status !== 'sold' || !isIsoDate(warranty_until)) return 'na'
  return WARRANTY_STATUSES[validityOf(warranty_until, today, WARRANTY_SOON_DAYS)]
}

export type SerialFault = 'item' | 'serial_no' | 'duplicate'

/** The first thing that is wrong with a unit as it was typed. */
export function serialError(
  unit: Partial<Record<keyof SerialUnit, unknown>>,
  units: SerialUnit[],
  editedId?: string,
): SerialFault | undefined {
  const [itemCode, serialNo] = [unit.item_code, unit.serial_no].map(value => textOf(value).trim())
  if (!itemCode) return 'item'
  if (!serialNo) return 'serial_no'
  const isSame = (other: SerialUnit) =>
    other.id !== editedId &&
    other.item_code === itemCode &&
    other.serial_no.trim().toLowerCase() === serialNo.toLowerCase()
  return units.some(isSame) ? 'duplicate' : undefined
}
