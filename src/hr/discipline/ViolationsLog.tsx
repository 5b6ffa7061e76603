/*
 * Shows violation records in a table that is read from the server page by page. The chosen
 * employee, status and sort order are kept as state and folded into one question, which drives
 * both the visible page and the export, so an export covers all pages under the current filters. A
 * second read, by employee alone, feeds the button that prints the employee's sheet. Nothing is
 * changed here: recording, printing, cancelling and deleting go to the callbacks in the props, and
 * the parent passes a new `version` when the list has to be read again.
 */
import { CalendarSearch, FileText, Plus, Printer, Trash2, Undo2, X } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Employee, ViolationRecord } from '../../foundation/backend/schema'
import { readServerPages, useServerPage } from '../../foundation/backend/serverPages'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import type { Sort } from '../../foundation/lists/table/sorting'
import { PersonInput } from '../../foundation/records/PersonInput'
import { statusColumn, statusesIn } from '../../foundation/records/statuses'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num, SAR } from '../../foundation/text/numbers'
import { penaltyOf } from './penaltyRules'
import { disciplineText } from './texts'
import { PAGE_SIZE, useViolationsOf, type ViolationsQuestion, violationPages } from './violationPages'
import { type Names, SHOWN_STATUSES, shownStatus, VIOLATION_STATUSES } from './violationRecords'

interface ViolationsLogProps extends Names {
  /** Another one reads the list again. */
  version: unknown
  /**
   * Fills the picker only; the names in the table come from `nameOf`.
   */
  employees: readonly Employee[]
  onNew: () => void
  /** Absent where the company wants no suggestions. */
  onSuggest?: () => void
  onOpen: (record: ViolationRecord) => void
  onPrintNotice: (record: ViolationRecord) => void
  /**
   * Gets the employee's violations whatever status the list is filtered by, and is called only
   * once they have been read.
   */
  onPrintSheet: (employeeId: string, violations: readonly ViolationRecord[]) => void
  /** Whether the viewer may take a record back; nobody does that with his own. */
  mayCancel: (record: ViolationRecord) => boolean
  /**
   * Serves both "cancel" and "give back"; the record's status tells which of the two it was.
   */
  onCancel: (record: ViolationRecord) => Promise<unknown>
  onDelete: (record: ViolationRecord) => Promise<unknown>
}

/** Every recorded violation, the latest first. */
export function ViolationsLog(props: ViolationsLogProps) {
  const { version, employees, nameOf, titleOf, mayCancel } = props
  const { lang, t } = useLanguage()
  // An empty string stands for all employees and is sent to the server as null.
  const [employee, setEmployee] = useState('')
  // 'all' exists only on the screen: the question turns it into null, and a single status into a
  // list of one.
  const [status, setStatus] = useState<ViolationRecord['status'] | 'all'>('all')
  const [sort, onSort] = useState<Sort>()

  // Also of those who have left.
  const everybody = useMemo(() => employees.map(one => ({ ...one, active: true })), [employees])
  // `nameOf` and `titleOf` should keep their identity between the parent's renders, or the columns
  // are built anew each time.
  const columns = useMemo(() => logColumns(lang, { nameOf, titleOf }), [lang, nameOf, titleOf])
  // While no sort is chosen, `p_sort` and `p_dir` are left out altogether rather than sent empty.
  // With employee 'e1' and status 'pending' the question is { p_employee: 'e1', p_statuses:
  // ['pending'] }.
  const question = useMemo(
    (): ViolationsQuestion => ({
      p_employee: employee || null,
      p_statuses: status === 'all' ? null : [status],
      ...(sort && { p_sort: sort.key, p_dir: sort.dir }),
    }),
    [employee, status, sort],
  )
  // The table below gets the same PAGE_SIZE. The two must agree, or it would work out the number
  // of pages from another size than the one read.
  const list = useServerPage(violationPages, question, { size: PAGE_SIZE, version })
  // Null means that no count has arrived yet, 0 that the server found nothing. The difference
  // decides between the loading text and the empty text, and the page offers a retry only while
  // there is no count.
  const { count } = list
  // Called even while nobody is chosen, since hooks must run in the same order on each render. The
  // sheet button stays disabled until this holds a list.
  const ofEmployee = useViolationsOf(employee)

  // The same button appears above the list and inside the empty table, so each place passes its
  // own test id and look.
  const add = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={props.onNew} className={look}>
      <Plus aria-hidden className="size-4" />
      {disciplineText(lang, 'record')}
    </button>
  )
  // The invitation to record a first violation needs a count of 0 with no filter set. When a
  // filter merely matches nothing, the plain empty text appears without the button.
  return (
    <div data-testid="disc-log">
      <ListPage
        id="dl"
        actions={add('dl-new', primaryBtnCls)}
        onRetry={list.error && count === null ? list.retry : undefined}
      >
        <ReportTable
          id="dl"
          title={disciplineText(lang, 'section_log')}
          exportName="violations"
          columns={columns}
          rows={list.rows}
          pageSize={PAGE_SIZE}
          serverPage={{ total: count ?? 0, page: list.page, setPage: list.setPage, sort, onSort }}
          exportAll={() => readServerPages(violationPages, question)}
          filters={[
            [disciplineText(lang, 'employee'), employee && nameOf(employee)],
            [disciplineText(lang, 'status'), status === 'all' ? '' : VIOLATION_STATUSES[status][lang]],
          ]}
          empty={count === null ? t('ss_loading') : disciplineText(lang, 'log_empty')}
          first={
            count === 0 &&
            !employee &&
            status === 'all' && {
              text: disciplineText(lang, 'log_empty'),
              action: add('dl-first', secondaryBtnCls),
            }
          }
          onRowClick={props.onOpen}
          toolbar={
            <>
              <span className="block w-56">
                <PersonInput
                  kind="employee"
                  data-testid="dl-emp"
                  among={everybody}
                  aria-label={disciplineText(lang, 'employee')}
                  placeholder={disciplineText(lang, 'all_employees')}
                  value={employee}
                  onChoose={setEmployee}
                />
              </span>
              <ChoiceMenu
                testId="dl-status"
                label={disciplineText(lang, 'status')}
                options={[
                  { key: 'all', label: disciplineText(lang, 'all_statuses') },
                  ...statusesIn(VIOLATION_STATUSES).map(key => ({ key, label: VIOLATION_STATUSES[key][lang] })),
                ]}
                selected={status}
                onSelect={setStatus}
              />
              {employee && (
                <button
                  type="button"
                  data-testid="dl-sheet"
                  disabled={!ofEmployee}
                  onClick={() => ofEmployee && props.onPrintSheet(employee, ofEmployee)}
                  className={secondaryBtnCls}
                >
                  <FileText aria-hidden className="size-4" />
                  {disciplineText(lang, 'sheet')}
                </button>
              )}
              {props.onSuggest && (
                <button
                  type="button"
                  data-stays
                  data-testid="dl-suggest"
                  onClick={props.onSuggest}
                  className={secondaryBtnCls}
                >
                  <CalendarSearch aria-hidden className="size-4" />
                  {disciplineText(lang, 'suggest')}
                </button>
              )}
            </>
          }
          rowActions={row => (
            <CrudRowActions
              id="dl"
              row={row}
              actions={[
                {
                  key: 'print',
                  label: disciplineText(lang, 'notice'),
                  icon: Printer,
                  onClick: props.onPrintNotice,
                },
                {
                  key: 'cancel',
                  label: disciplineText(lang, 'cancel'),
                  icon: X,
                  more: true,
                  // This and "give back" split the records between them by status, so a row never
                  // offers both. The status test excludes only settled records; whatever else bars
                  // a cancellation has to come from `mayCancel`.
                  show: (record: ViolationRecord) => record.status !== 'settled' && mayCancel(record),
                  asks: disciplineText(lang, 'cancel_sure'),
                  onClick: props.onCancel,
                },
                {
                  key: 'give-back',
                  label: disciplineText(lang, 'give_back'),
                  icon: Undo2,
                  more: true,
                  // A settled record goes through the same `onCancel`, but under another label and
                  // with a question that names the money.
                  show: (record: ViolationRecord) => record.status === 'settled' && mayCancel(record),
                  // A function, because the question depends on the row: it names the amount, kept
                  // left to right within an Arabic sentence.
                  asks: ({ amount }: ViolationRecord) =>
                    fillTemplate(disciplineText(lang, 'give_back_sure'), { amount: ltr(SAR(num(amount))) }),
                  onClick: props.onCancel,
                },
                {
                  key: 'delete',
                  label: disciplineText(lang, 'delete'),
                  icon: Trash2,
                  more: true,
                  // Only a pending record can be deleted. Once it has another status, the actions
                  // above are the only way to take it back.
                  show: record => record.status === 'pending' && mayCancel(record),
                  onClick: props.onDelete,
                },
              ]}
            />
          )}
        />
      </ListPage>
    </div>
  )
}

/**
 * Rows arrive one page at a time, so sorting is left to the server, which gets the column's key as
 * `p_sort`. The penalty can't be sorted by: its text is put together here from a kind and a value.
 */
function logColumns(lang: Lang, { nameOf, titleOf }: Names): ReportColumn<ViolationRecord>[] {
  // A record without an occurrence number counts as the first time and ends in "#1". The number is
  // wrapped so that the sign stays in front of it in Arabic.
  const violationText = (record: ViolationRecord) => `${titleOf(record)} ${ltr(`#${record.occurrence_no ?? 1}`)}`
  return [
    { key: 'occurred_on', label: disciplineText(lang, 'date'), type: 'date', ltr: true },
    {
      key: 'employee_name',
      label: disciplineText(lang, 'employee'),
      strong: true,
      card: 'name',
      // The current name wins; the one stored on the record steps in when `nameOf` gives an empty
      // result.
      text: ({ employee_id, employee_name }) => nameOf(employee_id) || employee_name,
    },
    {
      key: 'code',
      label: disciplineText(lang, 'violation'),
      // The plain string and the rendered element both come from `violationText`, so that they
      // can't drift apart.
      text: record => violationText(record),
      // The code would turn Arabic words around.
      render: record => <span dir={lang === 'ar' ? 'rtl' : 'ltr'}>{violationText(record)}</span>,
    },
    { key: 'penalty', label: disciplineText(lang, 'penalty'), noSort: true, text: record => penaltyOf(record, lang) },
    {
      key: 'amount',
      label: disciplineText(lang, 'deduction'),
      type: 'money',
      strong: true,
      card: 'figure',
      // Zero becomes null, so a warning or a dismissal has no deduction instead of one of 0.
      value: ({ amount }) => num(amount) || null,
    },
    statusColumn(SHOWN_STATUSES, lang, shownStatus),
  ]
}
