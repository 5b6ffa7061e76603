import type { ReactNode } from 'react'
import { useGrowing } from '../foundation/lists/useGrowing'

/** As many as fill a screen twice: an old phone draws them without a halt. */
const ROWS_AT_ONCE = 10

interface GrowingListProps<Row> {
  rows: readonly Row[]
  /** Draws a row by a component that is a `memo`, so that those above stay as they are. */
  children: (row: Row) => ReactNode
}

/** A list of any length, drawn as far as somebody has scrolled. */
export function GrowingList<Row>({ rows, children }: GrowingListProps<Row>) {
  const [shown, showMoreWhenSeen] = useGrowing(ROWS_AT_ONCE)
  return (
    <ul className="space-y-3">
      {rows.slice(0, shown).map(children)}
      {rows.length > shown && <li ref={showMoreWhenSeen} className="h-24" />}
    </ul>
  )
}
