import { useMemo, useState } from 'react'
import { useMedia } from '../../kit/useMedia'
import { RecordDetails } from '../RecordDetails'
import type { AnyColumn } from './columns'
import { leavingColumns } from './columnsThatLeave'

/**
 * The columns of a table that can leave a narrow screen, and the way to what they say: a record that is opened. `current`
 * finds that record as it is now.
 */
export function useFittingColumns<Row extends object>(
  columns: AnyColumn<Row>[],
  numbered = false,
  current = (row: Row) => row,
) {
  const [left, setLeft] = useState(0)
  const [opened, setOpened] = useState<Row>()
  const phone = useMedia('(width < 48rem)', false)
  const leaving = useMemo(() => {
    const places = leavingColumns(columns)
    return numbered ? [0, ...places.map(at => at + 1)] : places
  }, [columns, numbered])
  const tellsMore = left > 0 || (phone && columns.some(({ card }) => card === 'none'))
  return {
    phone,
    /** For the box of the table. */
    fitting: { leaving, onLeft: setLeft },
    /** Given where the table doesn't show all that it knows of a record. */
    open: tellsMore ? setOpened : undefined,
    details: opened && <RecordDetails columns={columns} row={current(opened)} onClose={() => setOpened(undefined)} />,
  }
}
