import type { ReactNode } from 'react'
import { cardCls, stackedTableCls, tableCls } from '../foundation/kit/theme'
import { GrowingRows } from '../foundation/lists/table/GrowingRows'
import { TableBox } from '../foundation/lists/table/TableBox'

interface GrowingTableProps<Row> {
  headings: string[]
  rows: readonly Row[]
  /** What stands here when there are no rows. */
  empty?: string
  /** Whether a last column holds what can be done with a row. */
  actions?: boolean
  /** How many rows are drawn at once: fewer where each has fields. */
  atOnce?: number
  children: (row: Row) => ReactNode
}

/** A table whose rows have fields, or look unlike those of reports. It is drawn as far as somebody has scrolled. */
export function GrowingTable<Row>({ headings, rows, empty, actions, atOnce, children }: GrowingTableProps<Row>) {
  const width = headings.length + (actions ? 1 : 0)
  return (
    <TableBox className={cardCls}>
      <table className={stackedTableCls.table}>
        <thead className={tableCls.head}>
          <tr>
            {headings.map((heading, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: headings never move
              <th key={at} scope="col" className={`${tableCls.heading} text-start`}>
                {heading}
              </th>
            ))}
            {actions && <td className={tableCls.actions} />}
          </tr>
        </thead>
        <tbody className={tableCls.body}>
          <GrowingRows rows={[...rows]} width={width} atOnce={atOnce}>
            {children}
          </GrowingRows>
          {rows.length === 0 && (
            <tr>
              <td colSpan={width} className="px-4 py-12 text-center text-slate-600">
                {empty}
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </TableBox>
  )
}
