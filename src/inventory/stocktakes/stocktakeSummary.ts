import { roundQty } from '../../foundation/stock'
import { roundCents } from '../../foundation/text/numbers'
import type { CountLine } from './jsonColumns'

interface CountedLine extends CountLine {
  /** Null until it is counted, as the difference. */
  counted: number | null
  diff: number | null
  value: number
}

/** What was found above (or below 0: under) everything that the books allow. */
export function differenceOf({ counted_qty: counted, system_qty: least, system_most: most = least }: CountLine) {
  if (counted === null) return null
  return roundQty(counted - Math.min(Math.max(counted, least), most))
}

/** What the counts of a sheet come to. */
export function stocktakeSummary(lines: CountLine[]) {
  const rows = lines.map((line): CountedLine => {
    const diff = differenceOf(line)
    return { ...line, counted: line.counted_qty, diff, value: roundCents((diff ?? 0) * line.cost) }
  })
  const counted = rows.filter(({ diff }) => diff !== null)
  const surplus = counted.filter(({ diff }) => Number(diff) > 0)
  const shortage = counted.filter(({ diff }) => Number(diff) < 0)
  const matching = counted.length - surplus.length - shortage.length
  const worth = (some: CountedLine[]) => roundCents(some.reduce((sum, { value }) => sum + value, 0))
  return {
    rows,
    total: rows.length,
    counted: counted.length,
    pending: rows.length - counted.length,
    surplus: surplus.length,
    shortage: shortage.length,
    matching,
    netValue: worth(counted),
    surplusValue: worth(surplus),
    shortageValue: worth(shortage),
    accuracy: accuracyOf(matching, counted.length),
  }
}

/** Whole percent of the counted lines on which the books were right. */
export const accuracyOf = (matching: number, counted: number): number =>
  counted ? Math.round((matching / counted) * 100) : 0
