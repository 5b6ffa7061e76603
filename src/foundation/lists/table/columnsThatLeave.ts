import { type AnyColumn, isNumericType } from './columns'
import { cardHead } from './ReportTableRows'

/**
 * How long a column stays. What the opened record tells early enough goes before what explains itself, and texts, codes and
 * references go before dates and figures.
 */
function weight({ card, strong, type }: AnyColumn): number {
  const marked = card === 'none' ? 0 : card === 'plain' || strong ? 2 : 1
  return marked + (isNumericType(type) ? 1.5 : type === 'date' ? 1 : 0)
}

/**
 * The places of the columns that a narrow table can do without, the least important first. What names a record and what it
 * comes to stay, and so does its button, which has no heading.
 */
export function leavingColumns<Row extends object>(columns: AnyColumn<Row>[]): number[] {
  const { name, figure } = cardHead(columns)
  return columns
    .map((column, at) => ({ column, at }))
    .filter(({ column }) => column !== name && column !== figure && column.label)
    .sort((a, b) => weight(a.column) - weight(b.column) || b.at - a.at)
    .map(({ at }) => at)
}

/**
 * Which columns leave a table that is wider than its room, by their places. As many as must go, the least important
 * first; one that fits beside those that stay comes back, but for periods, which would have a gap.
 */
export function columnsThatLeave(
  leaving: readonly number[],
  widths: readonly number[],
  excess: number,
  periods = false,
): number[] {
  let over = excess
  const left: number[] = []
  for (const at of leaving) {
    if (over <= 0) break
    left.push(at)
    over -= widths[at] ?? 0
  }
  if (periods) return left
  return left.toReversed().filter(at => {
    const fits = over + (widths[at] ?? 0) <= 0
    if (fits) over += widths[at] ?? 0
    return !fits
  })
}
