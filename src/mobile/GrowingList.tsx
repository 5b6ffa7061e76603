import type { ReactNode } from 'react'
import { useGrowing } from '../foundation/lists/useGrowing'

/** More than a screen holds: an old phone draws so many without a halt. */
const ROWS_AT_ONCE = 8

interface GrowingListProps<Row> {
  rows: readonly Row[]
  /** Draws a row by a component that is a `memo`, so that those above stay as they are. */
  children: (row: Row) => ReactNode
}

/** A list of any length, drawn as far as somebody has scrolled. */
export function GrowingList<Row>({ rows, children }: GrowingListProps<Row>) {
  const [shown, showMoreWhenSeen] = useGrowing(ROWS_AT_ONCE)
  return (
    // Only what is in view is laid out.
    <ul className="flex flex-col gap-3 *:[contain-intrinsic-size:auto_10rem] *:[content-visibility:auto]">
      {rows.slice(0, shown).map(children)}
      {rows.length > shown && <li ref={showMoreWhenSeen} className="h-24" />}
    </ul>
  )
}
