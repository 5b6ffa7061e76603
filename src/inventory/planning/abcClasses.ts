import type { InventoryItem } from '../../foundation/backend/schema'
import { roundCents, roundMoney } from '../../foundation/reports/series'
import { num } from '../../foundation/text/numbers'
import { type MovesByCode, planningCode } from './replenishment'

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

/**
 * The items by what was sold of them, the most first: A makes up the first 80 percent, B the next 15, C the rest, and X
 * wasn't sold. An item that crosses a border still belongs before it.
 */
export function abcClasses(items: readonly InventoryItem[], moves: MovesByCode): AbcRow[] {
  const rows = items
    .map(item => {
      const code = planningCode(item)
      const units = moves.get(code)?.sold ?? 0
      return { item, code, units, value: roundMoney(units * (num(item.cost_price) || num(item.sale_price))) }
    })
    .sort((a, b) => b.value - a.value)

  // In whole halalas, so that no binary fraction decides at a border.
  const halalas = rows.map(({ value }) => Math.max(0, Math.round(value * 100)))
  const total = halalas.reduce((sum, value) => sum + value, 0)
  let before = 0
  return rows.map((row, at) => {
    const cls = halalas[at] === 0 ? 'X' : before * 100 < total * 80 ? 'A' : before * 100 < total * 95 ? 'B' : 'C'
    before += halalas[at]
    return { ...row, cls, share: total > 0 ? roundCents((halalas[at] / total) * 100) : 0 }
  })
}
