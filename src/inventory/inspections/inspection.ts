import type { GoodsReceipt, PurchaseOrder } from '../../foundation/backend/schema'
import { roundQty } from '../../foundation/stock'
import { num } from '../../foundation/text/numbers'

/** A line of a form: its figures stay as they were typed. */
export type InspectionLine = { [Key in keyof StoredLine]: StoredLine[Key] | string }
type StoredLine = NonNullable<GoodsReceipt['lines']>[number]

/** Orders of earlier times name their goods by other fields. */
interface OrderedLine {
  item_code?: string
  code?: string
  description?: string
  name?: string
  qty?: number | string
}

/** What should have come with an order: all of it, in good order, until somebody finds otherwise. */
export const inspectionLines = (order: { items?: PurchaseOrder['items'] | OrderedLine[] | null }): StoredLine[] =>
  (order.items ?? []).map((line: OrderedLine) => ({
    item_code: line.item_code || line.code || '',
    name: line.description || line.name || '',
    ordered: num(line.qty),
    received: num(line.qty),
    damaged: 0,
  }))

export const storedLine = (line: InspectionLine): StoredLine => ({
  ...line,
  ordered: num(line.ordered),
  received: num(line.received),
  damaged: num(line.damaged),
})

/** Where a delivery differs from its order, and which share of the order was accepted. */
export function inspectionSummary(lines: readonly InspectionLine[]) {
  const checked = lines.map(line => {
    const [ordered, received, damaged] = [num(line.ordered), num(line.received), num(line.damaged)]
    return {
      ...line,
      ordered,
      accepted: roundQty(Math.max(received - damaged, 0)),
      short: roundQty(Math.max(ordered - received, 0)),
      over: roundQty(Math.max(received - ordered, 0)),
      ok: received === ordered && damaged === 0,
    }
  })
  const ordered = checked.reduce((sum, line) => sum + line.ordered, 0)
  const fulfilled = checked.reduce((sum, line) => sum + Math.min(line.accepted, line.ordered), 0)
  return {
    lines: checked,
    hasIssues: checked.some(({ ok }) => !ok),
    shortLines: checked.filter(({ short }) => short > 0).length,
    damagedLines: checked.filter(({ damaged }) => num(damaged) > 0).length,
    overLines: checked.filter(({ over }) => over > 0).length,
    fillRate: ordered > 0 ? Math.round((fulfilled / ordered) * 100) : 100,
  }
}

/** The first thing that is wrong with an inspection. */
export function inspectionError(
  lines: readonly InspectionLine[],
): 'no_lines' | 'negative' | 'damaged_gt_received' | undefined {
  if (lines.length === 0) return 'no_lines'
  if (lines.some(({ received, damaged }) => num(received) < 0 || num(damaged) < 0)) return 'negative'
  return lines.some(({ received, damaged }) => num(damaged) > num(received)) ? 'damaged_gt_received' : undefined
}
