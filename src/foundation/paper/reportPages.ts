import type { RowGroup } from '../lists/report/reportOptions'

/** Rows that stand together on a page; a long group can go on over several pages. */
export interface PageBlock<Row> {
  group: RowGroup<Row>
  /** Position of the group in the list. */
  at: number
  rows: Row[]
  /** How many rows of the whole list stand before these. */
  before: number
  /** Whether the group ends here. */
  ends: boolean
}

/** The part of grouped rows that lies on a page. */
export function pageBlocks<Row>(groups: RowGroup<Row>[], from: number, size: number): PageBlock<Row>[] {
  const blocks: PageBlock<Row>[] = []
  let before = 0
  groups.forEach((group, at) => {
    const start = Math.max(from - before, 0)
    const end = from + size - before
    if (start < group.rows.length && end > 0) {
      const rows = group.rows.slice(start, end)
      blocks.push({ group, at, rows, before: before + start, ends: end >= group.rows.length })
    }
    before += group.rows.length
  })
  return blocks
}
