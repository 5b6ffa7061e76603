import type { SerialUnit } from '../foundation/backend/schema'
import { addMonths } from '../foundation/text/dates'
import { num, textOf } from '../foundation/text/numbers'
import { daysUntil } from './lots'

/** The last day of a warranty; null for a unit that has none or wasn't sold. */
export function warrantyUntil(
  soldOn: string | null | undefined,
  months: number | string | null | undefined,
): string | null {
  if (!soldOn || months === null || months === undefined || months === '') return null
  return addMonths(soldOn, num(months))
}

export type WarrantyStatus = 'na' | 'expired' | 'ending' | 'active'

export function warrantyStatus(
  { status, warranty_until }: Pick<SerialUnit, 'status' | 'warranty_until'>,
  today: string,
): WarrantyStatus {
  const days = status === 'sold' ? daysUntil(warranty_until, today) : null
  if (days === null) return 'na'
  if (days < 0) return 'expired'
  return days <= 30 ? 'ending' : 'active'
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
