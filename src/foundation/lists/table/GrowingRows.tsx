import type { ReactNode } from 'react'
import { useGrowing } from '../pages/useGrowing'

interface GrowingRowsProps<Row> {
  rows: Row[]
  /** How many columns the table has. */
  width: number
  /** How many the list gets each time its end comes into view: a detail list can hold every invoice of a year. */
  atOnce?: number
  children: (row: Row, at: number) => ReactNode
}

/** The rows of a table without pages, drawn as far as somebody has scrolled. */
export function GrowingRows<Row>({ rows, width, atOnce = 200, children }: GrowingRowsProps<Row>) {
  const [shown, showMoreWhenSeen] = useGrowing(atOnce)
  return (
    <>
      {rows.slice(0, shown).map(children)}
      {rows.length > shown && (
        <tr ref={showMoreWhenSeen}>
          <td colSpan={width} className="h-24" />
        </tr>
      )}
    </>
  )
}
