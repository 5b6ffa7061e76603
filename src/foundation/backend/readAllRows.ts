/** More rows than that the service gives to no question. */
const PAGE_ROWS = 1000
const PAGES_AT_ONCE = 3
export const MAX_ROWS = 100_000

interface TableRow {
  id: string | number
}

/** What the client asks for: rows with their filters, still without an order. */
interface Selection extends PromiseLike<{ data: unknown; error: unknown }> {
  lte(column: string, value: unknown): Selection
  or(filters: string): Selection
  order(column: string, options?: { ascending: boolean }): Selection
  range(from: number, to: number): Selection
}

interface Reading<Row> {
  /** The columns that order the rows, before their ids. */
  orderBy?: readonly string[]
  ascending?: boolean
  pagesAtOnce?: number
  /** No more are asked for once so many were read. */
  most?: number
  /** Gets the rows as they come, but for the last ones. */
  onPart?: (rows: Row[]) => void
}

const quoted = (value: unknown) => `"${String(value).replace(/["\\]/g, '\\$&')}"`

/** What holds for the rows behind one: those without a value are the last in ascending order, else the first. */
function behind(row: TableRow, [column, ...others]: readonly string[], ascending: boolean): string {
  if (!column) return `id.gt.${quoted(row.id)}`
  const value: unknown = Reflect.get(row, column)
  const next = `or(${behind(row, others, ascending)})`
  if (value === null) return `and(${column}.is.null,${next})${ascending ? '' : `,${column}.not.is.null`}`
  const further = ascending ? `${column}.gt.${quoted(value)},${column}.is.null` : `${column}.lt.${quoted(value)}`
  return `${further},and(${column}.eq.${quoted(value)},${next})`
}

/**
 * Reads every row that is selected, the newest first unless told otherwise. The service answers a page of them at a time, so
 * this goes on from the last row: what others add or delete meanwhile makes no other row come twice or be missed.
 */
export async function readAllRows<Row extends TableRow>(
  select: () => Selection,
  options: Reading<Row> = {},
): Promise<{ rows: Row[]; capped: boolean }> {
  const { orderBy = ['created_at'], ascending = false, pagesAtOnce = PAGES_AT_ONCE, most = MAX_ROWS, onPart } = options
  const rows = new Map<Row['id'], Row>()
  let last: Row | undefined
  /** Pages that are on their way, in their order. */
  let asked: { page: Promise<Row[]>; overlaps: boolean }[] = []
  // Places in the whole order: how many rows came, and where the next page begins.
  let came = 0
  let next = 0

  async function readPage(from: number): Promise<Row[]> {
    let page = select()
    if (last) {
      const first: unknown = orderBy.length > 0 && Reflect.get(last, orderBy[0])
      // Says nothing new, but leads the database to the place in its index.
      if (first && !ascending) page = page.lte(orderBy[0], first)
      page = page.or(behind(last, orderBy, ascending))
    }
    for (const column of orderBy) page = page.order(column, { ascending })
    const { data, error } = await page.order('id').range(from, from + PAGE_ROWS - 1)
    if (error) throw error
    return data as Row[]
  }

  function ask(): void {
    const overlaps = asked.length > 0
    if (!overlaps) next = came
    const page = readPage(next - came)
    // Nobody waits for it any more once one before it failed.
    page.catch(() => {})
    asked.push({ page, overlaps })
    // The page behind it begins with its last row.
    next += PAGE_ROWS - 1
  }

  for (;;) {
    // The service works on the next pages while this one is taken in.
    do ask()
    while (last && asked.length < pagesAtOnce && rows.size + asked.length * (PAGE_ROWS - 1) < most)
    const [{ page, overlaps }] = asked.splice(0, 1)
    const part = await page
    if (overlaps && part[0]?.id !== last?.id) {
      // Others added or deleted rows before this one was read: what follows is asked for again.
      asked = []
      continue
    }
    const more = part.length === PAGE_ROWS
    if (overlaps) part.shift()
    for (const row of part) rows.set(row.id, row)
    if (!more || rows.size >= most) return { rows: [...rows.values()], capped: more }
    onPart?.(part)
    came += part.length
    last = part[part.length - 1]
  }
}
