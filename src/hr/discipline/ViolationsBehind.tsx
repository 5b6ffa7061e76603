import { useMemo } from 'react'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { useServerPage } from '../../foundation/backend/serverPages'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { reportText } from '../../foundation/lists/texts'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, num } from '../../foundation/text/numbers'
import { disciplineText } from './texts'
import { PAGE_SIZE, violationPages } from './violationPages'
import { type Names, SHOWN_STATUSES, shownStatus } from './violationRecords'

interface ViolationsBehindProps extends Pick<Names, 'nameOf'> {
  /** What the figure is called, and in which states it counts violations. */
  title: string
  statuses: ViolationRecord['status'][]
  onOpen: (record: ViolationRecord) => void
  onClose: () => void
}

/** The violations that a figure counts. */
export function ViolationsBehind({ title, statuses, nameOf, onOpen, onClose }: ViolationsBehindProps) {
  const { lang, t } = useLanguage()
  const question = useMemo(
    () => ({ p_employee: null, p_statuses: statuses, p_deducted: !statuses.includes('pending') }),
    [statuses],
  )
  const { rows, count, error, retry, page, setPage } = useServerPage(violationPages, question, { size: PAGE_SIZE })
  return (
    <Modal open wide title={`${title} (${formatInt(count ?? 0)})`} onClose={onClose}>
      <div data-testid="kpi-detail">
        {error && count === null ? (
          <NotLoaded id="disc-behind" onRetry={retry} />
        ) : (
          <ReportTable
            id="disc-behind"
            noExport
            pageSize={PAGE_SIZE}
            columns={behindColumns(lang, nameOf)}
            rows={rows}
            serverPage={{ total: count ?? 0, page, setPage }}
            empty={count === null ? t('ss_loading') : disciplineText(lang, 'log_empty')}
            rowActions={record => (
              <RecordButton
                testId="kpi-detail-open"
                onClick={() => {
                  onClose()
                  onOpen(record)
                }}
              >
                {reportText(lang, 'open')}
              </RecordButton>
            )}
          />
        )}
      </div>
    </Modal>
  )
}

const behindColumns = (lang: Lang, nameOf: Names['nameOf']): ReportColumn<ViolationRecord>[] => [
  {
    key: 'employee_name',
    label: disciplineText(lang, 'employee'),
    strong: true,
    card: 'name',
    noSort: true,
    text: ({ employee_id, employee_name }) => nameOf(employee_id) || employee_name || employee_id,
  },
  { key: 'occurred_on', label: disciplineText(lang, 'date'), type: 'date', ltr: true, noSort: true },
  { ...statusColumn(SHOWN_STATUSES, lang, shownStatus), noSort: true },
  {
    key: 'amount',
    label: disciplineText(lang, 'deduction'),
    type: 'money',
    card: 'figure',
    noSort: true,
    value: ({ amount }) => num(amount),
  },
]
