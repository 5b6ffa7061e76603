/*
 * Shows the oversight of requests: filters, key figures, sections with tables, and the same
 * content as a workbook or on paper. The filters become one question, which goes to the figures,
 * to each paged table and to the reports, so that all speak of the same requests. A click on a
 * figure opens the requests behind it in a dialog, and a click on a row of requests hands its id
 * to `onOpen`. Reports read their rows anew rather than taking the pages on the screen.
 */
import { type LucideIcon, Printer, Sheet } from 'lucide-react'
import { type ReactNode, useContext, useMemo, useState } from 'react'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import type { RequestType } from '../../foundation/backend/schema'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { DateInput } from '../../foundation/forms/fields'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { Outline } from '../../foundation/kit/screens/Outline'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import { OutputFolded, ReportToolbar } from '../../foundation/lists/report/ReportToolbar'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { printWhenReady } from '../../foundation/paper/printWhenReady'
import { MOST_PRINTED_ROWS, reportSpecHtml } from '../../foundation/paper/reportHtml'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { downloadReportXlsx } from '../../foundation/sheets/styledWorkbook'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { OversightRow, OversightSummary } from '../answers'
import {
  type OversightQuestion,
  type OversightSet,
  PAGE_SIZE,
  readOversightRows,
  useOversightPage,
} from '../requestPages'
import { requestNotesText } from '../screenTexts'
import { departmentLabel, requestTypeLabel } from '../texts'
import { useRequestFigures } from '../useRequestsData'
import { REQUEST_DEPARTMENTS } from '../workflow'
import { type AskedRow, oversightColumns } from './oversightColumns'
import { oversightReport } from './oversightReport'
import { oversightText } from './texts'

interface OversightTabProps {
  /** Whether the person who works oversees all requests. */
  allowed: boolean
  /**
   * Fill the type filter, and go to the columns and the report as well.
   */
  types: RequestType[]
  settings: LetterheadSettings | null
  onOpen: (requestId: string) => void
}

/**
 * Taken from the text function itself, so a label without a text fails at compile time.
 */
type OversightKey = Parameters<typeof oversightText>[1]

interface Figure {
  id: string
  label: OversightKey
  /**
   * Null means that there is no value, which is shown as a dash and not as 0.
   */
  value: (summary: OversightSummary) => number | null
  /** The requests that it counts. */
  set: OversightSet
  /**
   * Marks the figure as a warning as soon as it is neither null nor 0.
   */
  warns?: boolean
}

/**
 * The order is that on the screen. `id` goes into the test id, `label` picks the text and `set`
 * picks the requests for the dialog; the three may differ, as in 'latedone' and 'late_done'.
 */
const FIGURES: Figure[] = [
  { id: 'total', label: 'total', value: summary => summary.total, set: 'all' },
  { id: 'open', label: 'open', value: summary => summary.open, set: 'open' },
  { id: 'overdue', label: 'overdue', value: summary => summary.overdue, set: 'overdue', warns: true },
  { id: 'latedone', label: 'late_done', value: summary => summary.completedLate, set: 'late_done' },
  { id: 'waitreq', label: 'wait_req', value: summary => summary.waitingOnRequester, set: 'waiting' },
  { id: 'noreason', label: 'no_reason', value: summary => summary.overdueWithoutReason, set: 'no_reason', warns: true },
  { id: 'cycle', label: 'avg_cycle', value: summary => summary.avgCycleHours, set: 'closed' },
  { id: 'info', label: 'avg_info', value: summary => summary.avgInfoResponseHours, set: 'answered' },
]

/** Which requests are late, where they stopped and why, and how quickly each department decides. */
export function OversightTab({ allowed, ...props }: OversightTabProps) {
  // The check stands outside of `Oversight`, whose hooks ask for the data. Without permission that
  // component isn't mounted, so they don't run.
  const { lang } = useLanguage()
  return (
    <div data-testid="req-oversight">
      {allowed ? (
        <Oversight {...props} />
      ) : (
        <p data-testid="ov-limited" className="py-12 text-center text-slate-600 text-sm">
          {oversightText(lang, 'limited')}
        </p>
      )}
    </div>
  )
}

function Oversight({ types, settings, onOpen }: Omit<OversightTabProps, 'allowed'>) {
  const { lang } = useLanguage()
  // An empty text means no limit. It is also the key of the "all" choice in both menus and the
  // value of an empty date field.
  const [filter, setFilter] = useState({ from: '', to: '', type: '', dept: '' })
  // Holds the figure and not its value, so the title of the dialog follows the figures when they
  // change.
  const [behind, setBehind] = useState<Figure>()
  // True while a report is being made. It disables both output buttons, so that a second one can't
  // be started meanwhile.
  const [writing, setWriting] = useState(false)
  // Memoized so that the hooks that take it get the same object until a filter changes. Empty
  // filters become null here.
  const question = useMemo(
    (): OversightQuestion => ({
      p_from: filter.from || null,
      p_to: filter.to || null,
      p_type: filter.type || null,
      p_dept: filter.dept || null,
    }),
    [filter],
  )
  // An error that says "not enabled" replaces everything below the toolbar with a notice. Another
  // error does so only while there are no figures; once there are some, they stay on the screen.
  const { figures, error, retry } = useRequestFigures('requests_oversight', question)
  const columns = useMemo(() => oversightColumns(lang, types), [lang, types])

  const text = (key: OversightKey) => oversightText(lang, key)
  // Merges into the current filters, so setting one date keeps the type and the department.
  const change = (changes: Partial<typeof filter>) => setFilter({ ...filter, ...changes })

  /** The report of all requests that are looked at, not only of the pages that the screen holds. */
  async function report(most?: number) {
    // The buttons are disabled without figures, so this mainly narrows the type. If it does throw,
    // `write` tells the failure like any other.
    if (!figures) throw new Error('The figures aren’t there yet')
    // `most` limits each of the three sets separately. The workbook passes none.
    const read = (set: OversightSet) => readOversightRows(question, set, most)
    // The sets are read side by side. If one fails the whole report fails, rather than coming out
    // with a section missing.
    const [overdue, lateDone, all] = await Promise.all([read('overdue'), read('late_done'), read('all')])
    return oversightReport({ lang, settings, types, columns, figures, question, rows: { overdue, lateDone, all } })
  }
  async function write(writing: () => Promise<unknown>) {
    // The parameter hides the state of the same name within this function; the setter still
    // belongs to the state.
    setWriting(true)
    // The failure is caught here, so the next line runs in either case and the buttons come back.
    await writing().catch(tellFailure)
    setWriting(false)
  }
  // Paper gets a limited number of rows, unlike the workbook.
  const print = () => write(() => printWhenReady(async () => reportSpecHtml(await report(MOST_PRINTED_ROWS))))

  // The first choice of a menu. Its empty key lifts the filter, and its label repeats what is
  // filtered, since the menu shows it when nothing is chosen.
  const allOf = (label: string) => ({ key: '', label: `${label}: ${text('all')}` })
  return (
    <div className="grid grid-cols-1 gap-2">
      <ReportToolbar
        controls={
          <>
            {(['from', 'to'] as const).map(key => (
              <DateInput
                key={key}
                data-testid={`ov-${key}`}
                aria-label={text(`filter_${key}`)}
                placeholder={text(`filter_${key}`)}
                value={filter[key]}
                onChange={({ target }) => change({ [key]: target.value })}
                className="w-38"
              />
            ))}
            <ChoiceMenu
              testId="ov-type"
              label={text('filter_type')}
              options={[
                allOf(text('filter_type')),
                ...types.map(type => ({ key: type.code, label: requestTypeLabel(lang, type) })),
              ]}
              selected={filter.type}
              onSelect={type => change({ type })}
            />
            <ChoiceMenu
              testId="ov-dept"
              label={text('filter_dept')}
              options={[
                allOf(text('filter_dept')),
                ...REQUEST_DEPARTMENTS.map(key => ({ key: String(key), label: departmentLabel(lang, key) })),
              ]}
              selected={filter.dept}
              onSelect={dept => change({ dept })}
            />
          </>
        }
        output={
          <>
            <OutputButton
              testId="ov-xlsx"
              icon={Sheet}
              label={text('export')}
              disabled={writing || !figures}
              onClick={() => write(async () => downloadReportXlsx(await report()))}
            />
            <OutputButton
              testId="ov-print"
              icon={Printer}
              label={text('print')}
              disabled={writing || !figures}
              onClick={print}
            />
          </>
        }
      />

      {isNotEnabled(error) ? (
        <Notice tone="warn" testId="req-notes-off">
          {requestNotesText(lang, 'off')}
        </Notice>
      ) : error && !figures ? (
        <NotLoaded id="ov" onRetry={retry} />
      ) : (
        <>
          <FigureRow
            items={FIGURES.map(figure => {
              // A figure of 0 is shown as '0' without a warning; null, or figures that aren't
              // there yet, give a dash. An overdue count of 3 gives '3' with a warning.
              const value = figures ? figure.value(figures.summary) : null
              return {
                id: figure.id,
                testId: `ov-k-${figure.id}`,
                label: text(figure.label),
                value: value === null ? '—' : formatInt(value),
                warn: Boolean(figure.warns && value),
                // Works before the figures have come too: the title then ends in a dash, while the
                // table loads by itself.
                onClick: () => setBehind(figure),
              }
            })}
          />
          <PagedSection
            set="overdue"
            columns={columns.overdue}
            title="sec_overdue"
            question={question}
            onOpen={onOpen}
          />
          <Section id="info" title={text('sec_info')} count={figures?.infoCount}>
            {figures && (
              <ReportTable
                id="ov-info"
                noExport
                pageSize={PAGE_SIZE}
                columns={columns.info}
                rows={figures.info}
                onRowClick={({ row }: AskedRow) => onOpen(row.id)}
              />
            )}
          </Section>
          <Section id="dept" title={text('sec_dept')} count={figures?.summary.byDept.length}>
            {figures && (
              <ReportTable id="ov-dept" noExport rowKey="dept" columns={columns.dept} rows={figures.summary.byDept} />
            )}
          </Section>
          <PagedSection
            set="late_done"
            columns={columns.lateDone}
            title="sec_late_done"
            question={question}
            onOpen={onOpen}
          />
          <PagedSection set="all" columns={columns.all} title="sec_all" question={question} onOpen={onOpen} />
        </>
      )}
      {behind && (
        <Modal
          open
          wide
          title={`${text(behind.label)}: ${(figures && behind.value(figures.summary)) ?? '—'}`}
          onClose={() => setBehind(undefined)}
        >
          <div data-testid="kpi-detail">
            <PagedTable
              id="ov-behind"
              set={behind.set}
              columns={columns.all}
              question={question}
              onOpen={id => {
                // The dialog is closed first so that it doesn't stay over the request that opens.
                setBehind(undefined)
                onOpen(id)
              }}
            />
          </div>
        </Modal>
      )}
    </div>
  )
}

interface OutputButtonProps {
  testId: string
  icon: LucideIcon
  /**
   * Also the tooltip, so that the button can be understood when just its icon shows.
   */
  label: string
  disabled: boolean
  onClick: () => void
}

/** Shows its icon alone where there is little room. */
function OutputButton({ testId, icon: Icon, label, disabled, onClick }: OutputButtonProps) {
  // The surrounding toolbar tells through this context whether it is folded. The label is then
  // hidden from view but kept for screen readers.
  const folded = useContext(OutputFolded)
  return (
    <button
      type="button"
      data-testid={testId}
      title={label}
      disabled={disabled}
      onClick={onClick}
      className={secondaryBtnCls}
    >
      <Icon aria-hidden className="size-4" />
      <span className={folded ? 'sr-only' : ''}>{label}</span>
    </button>
  )
}

/**
 * A heading with its count, above content that depends on how far loading has come.
 */
interface SectionProps {
  id: string
  title: string
  /** Unknown until the first answer. */
  count: number | null | undefined
  /** There was none. */
  failed?: boolean
  children: ReactNode
}

/**
 * The default turns an undefined count into null, so that below there is one value for "unknown",
 * distinct from 0.
 */
function Section({ id, title, count = null, failed = false, children }: SectionProps) {
  const { lang } = useLanguage()
  const content = () => {
    // Failure comes first: the count may still be unknown then, and the placeholder would stay for
    // good. The children show the failure themselves. Otherwise an unknown count gives the
    // placeholder, 0 the empty note and a larger count the children.
    if (failed || count) return children
    return count === null ? <Outline lines={2} /> : <EmptyNote text={oversightText(lang, 'none')} />
  }
  return (
    <section data-testid={`ov-sec-${id}`} className="grid min-w-0 grid-cols-1 gap-2">
      <h2 className="flex items-baseline gap-2 font-semibold text-slate-900">
        {title}
        {count !== null && <span className="font-normal text-slate-600 text-sm">{formatInt(count)}</span>}
      </h2>
      {content()}
    </section>
  )
}

/**
 * `id` names the table, while `set` and `question` together decide which requests it loads.
 */
interface PagedTableProps {
  id: string
  set: OversightSet
  columns: ReportColumn<OversightRow>[]
  question: OversightQuestion
  onOpen: (requestId: string) => void
}

/** Requests of a figure or a section, a page at a time. */
const PagedTable = ({ question, set, ...table }: PagedTableProps) => (
  <LoadedPage pages={useOversightPage(question, set)} {...table} />
)

/**
 * The pages come from the caller, so that a section can use their count in its heading without a
 * second request.
 */
interface LoadedPageProps extends Omit<PagedTableProps, 'question' | 'set'> {
  pages: ReturnType<typeof useOversightPage>
}

function LoadedPage({ id, pages, columns, onOpen }: LoadedPageProps) {
  const { t, lang } = useLanguage()
  const { rows, count, page, setPage, error, retry } = pages
  // Once a count is known, a later failure, say of another page, leaves the table standing instead
  // of replacing it.
  if (error && count === null) return <NotLoaded id={id} onRetry={retry} />
  return (
    <ReportTable
      id={id}
      noExport
      pageSize={PAGE_SIZE}
      columns={columns}
      rows={rows}
      serverPage={{ total: count ?? 0, page, setPage }}
      empty={count === null ? t('ss_loading') : oversightText(lang, 'none')}
      onRowClick={row => onOpen(row.id)}
    />
  )
}

/**
 * Gives the ids used in the markup. Its keys are also the sets that a paged section accepts, so a
 * new section needs an entry here.
 */
const SECTION_IDS = { overdue: 'overdue', late_done: 'latedone', all: 'all' }

/**
 * `set` is narrowed to those with an id above, and the table's own id is derived from it instead
 * of being passed.
 */
interface PagedSectionProps extends Omit<PagedTableProps, 'id'> {
  set: keyof typeof SECTION_IDS
  title: OversightKey
}

function PagedSection({ set, title, question, ...table }: PagedSectionProps) {
  const { lang } = useLanguage()
  // Asked for here and not in the table, as the heading needs the count and the section needs to
  // know of a failure. Both then agree with the rows below.
  const pages = useOversightPage(question, set)
  // The set 'late_done' becomes 'latedone', thus 'ov-sec-latedone' for the section and
  // 'ov-latedone' for its table.
  const id = SECTION_IDS[set]
  return (
    <Section id={id} title={oversightText(lang, title)} count={pages.count} failed={Boolean(pages.error)}>
      <LoadedPage id={`ov-${id}`} pages={pages} {...table} />
    </Section>
  )
}
