const PAGE_ROWS = 1000
const PAGES_AT_ONCE = 4
const MAX_PAGES = 100
export const MAX_ROWS = PAGE_ROWS * MAX_PAGES

interface TableRow {
  id: string | number
  [column: string]: unknown
}

/** Reads some rows of a table in its order, counted from the first one that holds `since`; null is the table's start. */
type ReadPage<Row> = (from: number, to: number, since: unknown) => Promise<Row[]>

/**
 * The service answers at most a page of rows at a time, so this reads the rest four pages at a time.
 * `countBy` names the column that orders the rows, when the last one read can be found again by it: otherwise
 * the database walks through everything that was read before, which takes longer with every page.
 * `onFirst` gets the first page where more follow.
 */
export async function readAllPages<Row extends TableRow>(
  readPage: ReadPage<Row>,
  countBy: string | null = null,
  onFirst?: (rows: Row[]) => void,
): Promise<{ rows: Row[]; capped: boolean }> {
  const rows = await readPage(0, PAGE_ROWS - 1, null)
  let more = rows.length === PAGE_ROWS
  if (more) onFirst?.([...rows])
  // A row that others add meanwhile moves the rest, and one that was read already comes again.
  const ids = new Set(more ? rows.map(row => row.id) : [])
  for (let next = 1; more && next < MAX_PAGES; next += PAGES_AT_ONCE) {
    const since = countBy && rows[rows.length - 1][countBy]
    const first = countBy && since !== null ? rows.findLastIndex(row => row[countBy] !== since) + 1 : 0
    const read = rows.length - first

    const count = Math.min(PAGES_AT_ONCE, MAX_PAGES - next)
    const pages = await Promise.all(
      Array.from({ length: count }, (_, page) =>
        readPage(read + page * PAGE_ROWS, read + (page + 1) * PAGE_ROWS - 1, since),
      ),
    )
    for (const row of pages.flat()) {
      if (ids.has(row.id)) continue
      ids.add(row.id)
      rows.push(row)
    }
    more = pages.every(page => page.length === PAGE_ROWS)
  }
  return { rows, capped: more }
}
