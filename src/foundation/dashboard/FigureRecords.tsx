import { useMemo } from 'react'
import type { Pages } from '../backend/serverPages'
import { RecordButton } from '../forms/RecordButton'
import { Modal } from '../kit/dialogs/Modal'
import type { ReportColumn } from '../lists/table/columns'
import { ServerTable, useShortPages } from '../lists/table/ServerTable'
import { reportText } from '../lists/texts'
import { useLanguage } from '../text/language'

interface FigureRecordsProps<Row extends { id: string }, List extends string> {
  title: string
  pages: Pages<{ list: List }, Row, unknown>
  /** Which records the figure counts. */
  list: List
  columns: ReportColumn<Row>[]
  /** Leads to the tab where they can be worked with. */
  onTab: () => void
  onClose: () => void
}

/** The records behind a figure of a board, which only the server holds all of. */
export function FigureRecords<Row extends { id: string }, List extends string>(props: FigureRecordsProps<Row, List>) {
  const { title, pages, list, columns, onTab, onClose } = props
  const { lang } = useLanguage()
  const question = useMemo(() => ({ list }), [list])
  const records = useShortPages(pages, question)
  return (
    <Modal open wide title={records.count === null ? title : `${title} (${records.count})`} onClose={onClose}>
      <ServerTable
        id="kpi-detail"
        list={records}
        columns={columns}
        rowActions={() => (
          <RecordButton
            testId="kpi-detail-open"
            onClick={() => {
              onClose()
              onTab()
            }}
          >
            {reportText(lang, 'open')}
          </RecordButton>
        )}
      />
    </Modal>
  )
}
