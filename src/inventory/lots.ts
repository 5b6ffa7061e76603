import type { InventoryItem, StockLot } from '../foundation/backend/schema'
import { daysUntil } from '../foundation/records/validity'
import { roundQty } from '../foundation/stock'
import { num, textOf } from '../foundation/text/numbers'
import { codeOrder } from '../foundation/text/order'

const qtyOf = (lots: Pick<StockLot, 'qty'>[]): number => roundQty(lots.reduce((sum, lot) => sum + num(lot.qty), 0))

export type ExpiryStatus = 'expired' | 'critical' | 'warning' | 'ok' | 'none'

/** Within how many days a lot's expiry is urgent, and within how many it is worth a look. */
const EXPIRY_DAYS = { critical: 30, warn: 90 }

/** On its last day a lot can still be sold. */
export function expiryStatus(
  lot: Partial<Pick<StockLot, 'expiry_date'>>,
  today: string,
  { critical, warn } = EXPIRY_DAYS,
): ExpiryStatus {
  const days = daysUntil(lot.expiry_date, today)
  if (days === null) return 'none'
  if (days < 0) return 'expired'
  if (days <= critical) return 'critical'
  return days <= warn ? 'warning' : 'ok'
}

/** What lies in lots, in all and by its expiry. */
export function lotSummary(lots: StockLot[], today: string, thresholds = EXPIRY_DAYS) {
  const filled = lots.filter(({ qty }) => num(qty) > 0)
  const counts: Record<ExpiryStatus, number> = { expired: 0, critical: 0, warning: 0, ok: 0, none: 0 }
  for (const lot of filled) counts[expiryStatus(lot, today, thresholds)]++
  return { lots: filled.length, units: qtyOf(filled), ...counts }
}

/** How much of an item's stock lies in lots, and how much in none; negative when the lots hold more than there is. */
export function lotCoverage(item: Pick<InventoryItem, 'code' | 'qty'>, lots: StockLot[]) {
  const inLots = qtyOf(lots.filter(({ item_code }) => item_code === item.code))
  return { inLots, unassigned: roundQty(num(item.qty) - inLots) }
}

export type LotFault = 'item' | 'lot_no' | 'qty' | 'expiry_before_receipt' | 'duplicate'

/** The first thing that is wrong with a lot as it was typed. */
export function lotError(
  lot: Partial<Record<keyof StockLot, unknown>>,
  lots: StockLot[],
  editedId?: string,
): LotFault | undefined {
  const [itemCode, lotNo, qty] = [lot.item_code, lot.lot_no, lot.qty].map(value => textOf(value).trim())
  const [received, expires] = [textOf(lot.received_date), textOf(lot.expiry_date)]
  if (!itemCode) return 'item'
  if (!lotNo) return 'lot_no'
  if (!qty || num(qty) < 0) return 'qty'
  if (received && expires && expires < received) return 'expiry_before_receipt'
  const isSame = (other: StockLot) =>
    other.id !== editedId &&
    other.item_code === itemCode &&
    other.lot_no.trim().toLowerCase() === lotNo.toLowerCase() &&
    textOf(other.warehouse) === textOf(lot.warehouse)
  return lots.some(isSame) ? 'duplicate' : undefined
}

export interface LotPick {
  lot_id: string
  lot_no: string
  take: number
  expiry_date: string | null
}

export interface FefoResult {
  picks: LotPick[]
  /** What no lot could cover. */
  shortage: number
  ok: boolean
}

interface FefoOptions {
  today: string
  /** Only what lies there. */
  warehouse?: string
  allowExpired?: boolean
}

/** From which lots a quantity should come: first what expires first. The server takes sold goods in the same order. @spare */
export function pickLotsFefo(
  lots: StockLot[],
  itemCode: string,
  qty: number | string,
  { today, warehouse, allowExpired = false }: FefoOptions,
): FefoResult {
  const candidates = lots
    .filter(lot => lot.item_code === itemCode && num(lot.qty) > 0)
    .filter(lot => !warehouse || lot.warehouse === warehouse)
    .filter(lot => allowExpired || expiryStatus(lot, today) !== 'expired')
    .map(lot => ({ lot, order: `${lot.expiry_date || '9999-12-31'} ${textOf(lot.received_date)}` }))
    .sort((a, b) => codeOrder(a.order, b.order))

  const picks: LotPick[] = []
  let missing = roundQty(num(qty))
  for (const { lot } of candidates) {
    if (missing <= 0) break
    const take = roundQty(Math.min(missing, num(lot.qty)))
    picks.push({ lot_id: lot.id, lot_no: lot.lot_no, take, expiry_date: lot.expiry_date })
    missing = roundQty(missing - take)
  }
  return { picks, shortage: Math.max(missing, 0), ok: missing <= 0 }
}
