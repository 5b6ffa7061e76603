/*
 * Shows the list behind a dashboard figure once its tile is clicked. Open requests go to the
 * request list with a fixed question, while the other three figures filter the shared employee
 * table by the ids that came with the figures. The dialog keeps no state of its own: the caller
 * chooses the figure and handles closing.
 */
import type { Employee } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { KpiDetailModal } from '../../foundation/dashboard/KpiDetailModal'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { RequestsBehind } from '../../requests/lists/RequestsBehind'
import { EMPLOYEE_FIELD } from '../personnelRecords'
import type { HrFigures } from './hrFigures'
import { hrDashboardText } from './texts'

/**
 * These ids double as the tile ids on the dashboard. A new one needs an entry in both lookup
 * objects below, or a branch of its own like hr-open.
 */
export type BehindFigure = 'hr-total' | 'hr-new' | 'hr-open' | 'hr-leave'

interface FigureBehindProps {
  figure: BehindFigure
  figures: HrFigures
  onEmployee: () => void
  onRequest: (id: string) => void
  onClose: () => void
}

/** The people or the requests that a figure of the dashboard counts. */
export function FigureBehind({ figure, figures, onEmployee, onRequest, onClose }: FigureBehindProps) {
  const { lang } = useLanguage()
  // Hooks have to run on every render, so the choice between the tables is passed as an argument
  // instead of putting the calls behind the early return.
  const { rows: employees } = useSharedTable('employees', figure !== 'hr-open')
  const { rows: types } = useSharedTable('request_types', figure === 'hr-open')
  if (figure === 'hr-open') {
    return (
      <RequestsBehind
        title={hrDashboardText(lang, 'openReq')}
        question={OPEN_REQUESTS}
        types={types}
        onOpen={onRequest}
        onClose={onClose}
      />
    )
  }
  // Null means no restriction, which is different from an empty list: hr-total shows each employee
  // whose active is not false, while hr-new with nobody in joined shows no rows. A missing active
  // value counts as active.
  const ids = { 'hr-total': null, 'hr-new': figures.joined, 'hr-leave': figures.away }[figure]
  // A Set keeps the filter at one quick lookup per employee. An empty Set is still truthy, so an
  // empty id list does restrict.
  const counted = ids && new Set(ids)
  const titles = { 'hr-total': 'total', 'hr-new': 'newMonth', 'hr-leave': 'onLeave' } as const
  return (
    <KpiDetailModal
      detail={{
        title: hrDashboardText(lang, titles[figure]),
        cols: employeeColumns(lang),
        rows: employees.filter(({ id, active }) => active !== false && (!counted || counted.has(id))),
        onRow: onEmployee,
      }}
      onClose={onClose}
    />
  )
}

const OPEN_REQUESTS = { p_list: 'all', p_status: 'in_progress' }

const employeeColumns = (lang: Lang): ReportColumn<Employee>[] => [
  { key: 'name', label: EMPLOYEE_FIELD.label, strong: true },
  { key: 'department', label: hrDashboardText(lang, 'department') },
  { key: 'hire_date', label: hrDashboardText(lang, 'hired'), type: 'date' },
]
