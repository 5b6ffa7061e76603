/*
 * Shows one record as pairs of label and value, built from the columns of its list. The dialog
 * takes its title from the column that heads the record's card, and leaves the pairs to a
 * component that can also stand without it.
 */
import { Modal } from '../kit/dialogs/Modal'
import { useLanguage } from '../text/language'
import { pickLang } from '../text/pickLang'
import { wholeCodes } from '../text/wholeCodes'
import { type AnyColumn, formatCell, isNumericType } from './table/columns'
import { cardHead } from './table/ReportTableRows'

interface RecordFactsProps<Row extends object> {
  columns: AnyColumn<Row>[]
  row: Row
}

interface RecordDetailsProps<Row extends object> extends RecordFactsProps<Row> {
  onClose: () => void
}

/** All that a list knows of a record, for lists whose records open nothing of their own. */
export function RecordDetails<Row extends object>({ columns, row, onClose }: RecordDetailsProps<Row>) {
  const { name } = cardHead(columns)
  return (
    <Modal open title={<bdi>{formatCell(name, row)}</bdi>} onClose={onClose}>
      <RecordFacts columns={columns} row={row} />
    </Modal>
  )
}

export function RecordFacts<Row extends object>({ columns, row }: RecordFactsProps<Row>) {
  const { lang } = useLanguage()
  return (
    <dl data-testid="record-details" className="grid gap-x-6 gap-y-3 text-sm sm:grid-cols-2">
      {columns.map(column => {
        // A column's own rendering wins unless it gives null or undefined; then the formatted cell
        // is used, with a dash where that is empty.
        const shown = column.render?.(row, lang) ?? (formatCell(column, row) || '—')
        // Figures and codes read left to right in Arabic too; other values take their direction
        // from their text.
        const isOrdered = column.ltr || isNumericType(column.type)
        return (
          <div key={column.key} className="min-w-0">
            <dt className="text-slate-600">{pickLang(column.label, lang)}</dt>
            <dd className="break-words text-slate-900">
              <bdi dir={isOrdered ? 'ltr' : 'auto'}>{isOrdered ? shown : wholeCodes(shown)}</bdi>
            </dd>
          </div>
        )
      })}
    </dl>
  )
}
