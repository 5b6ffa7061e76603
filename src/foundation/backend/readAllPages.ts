const PAGE_ROWS = 1000
const PAGES_AT_ONCE = 4
const MAX_PAGES = 100
export const MAX_ROWS = PAGE_ROWS * MAX_PAGES

/** The service answers at most a page of rows at a time, so this reads the rest four pages at a time. */
export async function readAllPages<Row extends { id: string | number }>(
  readPage: (from: number, to: number) => Promise<Row[]>,
): Promise<{ rows: Row[]; capped: boolean }> {
  const read = (page: number) => readPage(page * PAGE_ROWS, (page + 1) * PAGE_ROWS - 1)

  const rows = await read(0)
  let more = rows.length === PAGE_ROWS
  // A row that others add meanwhile moves the rest, and one that was read already comes again.
  const ids = new Set(more ? rows.map(row => row.id) : [])
  for (let next = 1; more && next < MAX_PAGES; next += PAGES_AT_ONCE) {
    const count = Math.min(PAGES_AT_ONCE, MAX_PAGES - next)
    const pages = await Promise.all(Array.from({ length: count }, (_, index) => read(next + index)))
    for (const row of pages.flat()) {
      if (ids.has(row.id)) continue
      ids.add(row.id)
      rows.push(row)
    }
    more = pages.every(page => page.length === PAGE_ROWS)
  }
  return { rows, capped: more }
}
