import { useState } from 'react'

/** Shows a long list page by page. `pager` is what a `Pager` below it takes. */
export function usePages<Row>(rows: readonly Row[], size: number) {
  const [wanted, onPage] = useState(0)
  const pages = Math.max(1, Math.ceil(rows.length / size))
  // The list can have become shorter.
  const page = Math.min(wanted, pages - 1)
  const before = page * size
  const shown = rows.slice(before, before + size)
  return { shown, pager: { range: `${before + 1}–${before + shown.length} / ${rows.length}`, page, pages, onPage } }
}
