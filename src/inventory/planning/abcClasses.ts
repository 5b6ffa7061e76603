import type { InventoryItem } from '../../foundation/backend/schema'
import { stockUnitValue } from '../../foundation/stock'
import { num, roundCents, roundMoney } from '../../foundation/text/numbers'
import { abcClassAfter } from '../supplyRules'
import { type MovesByCode, planningCode } from './replenishmentPlan'

export type AbcClass = 'A' | 'B' | 'C' | 'X'

export interface AbcRow {
  item: InventoryItem
  code: string
  /** Sold lately. */
  units: number
  value: number
  cls: AbcClass
  /** Percent of what all items come to. */
  share: number
}

/** The items by what was sold of them, the most first. X wasn't sold. */
export function abcClasses(items: readonly InventoryItem[], moves: MovesByCode): AbcRow[] {
  const rows = items
    .map(item => {
      const code = planningCode(item)
      const units = moves.get(code)?.sold ?? 0
      return { item, code, units, value: roundMoney(units * (stockUnitValue(item) || num(item.sale_price))) }
    })
    .sort((a, b) => b.value - a.value)

  const total = rows.reduce((sum, { value }) => sum + Math.max(0, value), 0)
  let before = 0
  return rows.map(row => {
    if (row.value <= 0) return { ...row, cls: 'X', share: 0 }
    const cls = abcClassAfter(before, total)
    before += row.value
    return { ...row, cls, share: roundCents((row.value / total) * 100) }
  })
}
