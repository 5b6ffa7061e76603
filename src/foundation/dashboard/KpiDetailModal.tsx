import { RecordButton } from '../forms/RecordButton'
import { Modal } from '../kit/dialogs/Modal'
import type { AnyColumn, ReportColumn } from '../lists/table/columns'
import { DataTable } from '../lists/table/DataTable'
import { reportText } from '../lists/texts'
import { useLanguage } from '../text/language'
import { formatInt } from '../text/numbers'

/** The records behind a figure. Its row action is a method, so that figures of different records fit into one grid. */
export interface AnyDetail<Row extends object = object> {
  title: string
  cols: AnyColumn<Row>[]
  rows: Row[]
  /** Adds a button to each row. */
  onRow?(row: Row): void
  /** Which rows have it, if not all. */
  opens?(row: Row): boolean
  empty?: string
  /** What the figure leaves out. */
  note?: string
}

/** The same, of known records. */
export interface KpiDetail<Row extends object> extends AnyDetail<Row> {
  cols: ReportColumn<Row>[]
}

interface KpiDetailModalProps {
  detail: AnyDetail | null | undefined
  onClose: () => void
  testId?: string
}

export function KpiDetailModal({ detail, onClose, testId = 'kpi-detail' }: KpiDetailModalProps) {
  const { lang } = useLanguage()
  if (!detail) return null
  const { title, cols, rows, empty, note } = detail

  const openColumn: AnyColumn = {
    key: '__open',
    label: '',
    sort: false,
    render: row =>
      (detail.opens?.(row) ?? true) && (
        <RecordButton
          testId={`${testId}-open`}
          onClick={() => {
            onClose()
            detail.onRow?.(row)
          }}
        >
          {reportText(lang, 'open')}
        </RecordButton>
      ),
  }

  return (
    <Modal
      open
      wide
      onClose={onClose}
      title={
        <>
          <bdi>{title}</bdi> ({formatInt(rows.length)})
        </>
      }
    >
      <div data-testid={testId}>
        <DataTable
          cols={detail.onRow ? [...cols, openColumn] : cols}
          rows={rows}
          empty={empty || reportText(lang, 'none')}
        />
        {note && <p className="mt-3 text-slate-600 text-sm leading-6">{note}</p>}
      </div>
    </Modal>
  )
}
