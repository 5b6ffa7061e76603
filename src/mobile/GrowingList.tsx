import type { ReactNode } from 'react'
import { useGrowing } from '../foundation/lists/pages/useGrowing'

/** An old phone draws so many without a halt. */
const ROWS_AT_ONCE = 4

interface GrowingListProps<Row> {
  rows: readonly Row[]
  /** Draws a row by a component that is a `memo`, so that those above stay as they are. */
  children: (row: Row) => ReactNode
}

/** A list of any length, drawn as far as somebody has scrolled. */
export function GrowingList<Row>({ rows, children }: GrowingListProps<Row>) {
  const [shown, showMoreWhenSeen] = useGrowing(ROWS_AT_ONCE)
  const groups: ReactNode[] = []
  for (let from = 0; from < Math.min(shown, rows.length); from += ROWS_AT_ONCE) {
    groups.push(
      <ul key={from} className="space-y-3">
        {rows.slice(from, from + ROWS_AT_ONCE).map(children)}
      </ul>,
    )
  }
  return (
    // Only what is in view is laid out. The browser keeps an eye on each group, which costs less than on each row.
    <div className="space-y-3 *:[contain-intrinsic-size:auto_40rem] *:[content-visibility:auto]">
      {groups}
      {rows.length > shown && <div ref={showMoreWhenSeen} className="h-24" />}
    </div>
  )
}
