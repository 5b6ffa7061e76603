import { useMemo } from 'react'
import { type Pages, useServerPage } from '../backend/serverPages'
import { Modal } from '../kit/Modal'
import { NotLoaded } from '../kit/NotLoaded'
import { compactBtnCls, secondaryBtnCls } from '../kit/theme'
import type { ReportColumn } from '../lists/columns'
import { ReportTable } from '../lists/ReportTable'
import { reportText } from '../lists/texts'
import { useLanguage } from '../text/language'

const PAGE_SIZE = 10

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
  const { t, lang } = useLanguage()
  const question = useMemo(() => ({ list }), [list])
  const { rows, count, page, setPage, error, retry } = useServerPage(pages, question, { size: PAGE_SIZE })
  return (
    <Modal open wide title={count === null ? title : `${title} (${count})`} onClose={onClose}>
      {error && count === null ? (
        <NotLoaded id="kpi-detail" onRetry={retry} />
      ) : (
        <ReportTable
          id="kpi-detail"
          noExport
          noOptions
          pageSize={PAGE_SIZE}
          columns={columns.map(column => ({ ...column, noSort: true }))}
          rows={rows}
          serverPage={{ total: count ?? 0, page, setPage }}
          empty={count === null ? t('ss_loading') : undefined}
          rowActions={() => (
            <button
              type="button"
              data-testid="kpi-detail-open"
              onClick={() => {
                onClose()
                onTab()
              }}
              className={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              {reportText(lang, 'open')}
            </button>
          )}
        />
      )}
    </Modal>
  )
}
