import type { MfgOrder } from '../../foundation/backend/schema'
import { num } from '../../foundation/text/numbers'
import { rounded } from '../frame/materials'

export const productOf = ({ product_name, product_code }: MfgOrder): string => product_name || product_code || ''

export const isLate = ({ status, due_date }: Pick<MfgOrder, 'status' | 'due_date'>, today: string): boolean =>
  due_date !== null && due_date < today && (status === 'draft' || status === 'in_progress')

/** A share of what an order gave, in percent. */
export function shareOf(part: number | null, { qty_good, qty_scrap }: Pick<MfgOrder, 'qty_good' | 'qty_scrap'>) {
  const all = num(qty_good) + num(qty_scrap)
  return all > 0 ? rounded((num(part) / all) * 100, 2) : 0
}
