/*
 * Shows rows as a table that the user can sort, narrow, group and page, and builds the printed or
 * exported document from the same state. Rows pass through in a fixed order: sorted, narrowed by
 * the conditions, then totalled and grouped, and cut into pages last. Totals and document are
 * taken before that cut, so they cover the matching rows and not just the page in view. With
 * `serverPage` the rows already are one page: nothing is cut here, and count and page number come
 * from the caller.
 */
import { SlidersHorizontal } from 'lucide-react'
import { Fragment, type ReactNode, type Ref, useDeferredValue, useImperativeHandle, useMemo, useState } from 'react'
import { type Sort, SortHeader, useSortState } from '../kit/sorting'
import { cardCls, secondaryBtnCls, tableCls } from '../kit/theme'
import { type Bilingual, useLanguage } from '../text/language'
import { pickLang } from '../text/pickLang'
import { columnTotals, hasTotal, isNumericType, type ReportColumn } from './columns'
import { Pager } from './Pager'
import { ReportButtons } from './ReportButtons'
import { NO_OPTIONS, REPORT_OPTIONS_TEXT, ReportOptionsPanel } from './ReportOptionsPanel'
import { RecordRow, type RowBehaviour, rowId, SummaryRow } from './ReportTableRows'
import { applyConditions, conditionFilterLines, groupRows, OPERATOR_LABELS } from './reportOptions'
import { pageBlocks } from './reportPages'
import { reportSettings } from './reportSettings'
import type { BalanceRow, ReportSection, ReportSpec } from './reportSpec'

type Text = string | Bilingual

/** Rows that come one page at a time from the server. */
interface ServerPage {
  /**
   * Rows in the whole list, not on this page; the page count and the range shown by the pager rest
   * on it.
   */
  total: number
  /** The page shown, from 0. */
  page: number
  /**
   * Takes the place of the table's own page state, so the caller must answer with the new `page`
   * and its rows.
   */
  setPage: (page: number) => void
}

/** What the table only hands on to its document. */
type DocumentParts = Pick<ReportSpec, 'settings' | 'filters' | 'kpis' | 'period' | 'orientation'>

interface ReportTableProps<Row extends object> extends RowBehaviour<Row>, DocumentParts {
  /** Kept outside the screen or memoised: a new list sorts the rows again. */
  columns: ReportColumn<Row>[]
  /**
   * The whole list, or just the rows of the current page where `serverPage` is given.
   */
  rows: Row[]
  /** What can be done with a row, in a last column of its own. */
  rowActions?: (row: Row) => ReactNode
  /** Root of all test ids. */
  id?: string
  /**
   * With `serverPage` it must equal the size the server cuts by, or row numbers and page count go
   * wrong.
   */
  pageSize?: number
  title?: Text
  subtitle?: Text
  exportName?: string
  empty?: Text
  /**
   * Stands above the records; the document carries it only while the rows aren't grouped.
   */
  opening?: BalanceRow
  closing?: BalanceRow
  /** Number the rows. */
  index?: boolean
  /** The screen's own controls, at the start of the toolbar. */
  toolbar?: ReactNode
  initialSort?: Sort
  noExport?: boolean
  /** Keeps the options although nothing is exported here. */
  optionsOnly?: boolean
  /**
   * Wins over `optionsOnly`.
   */
  noOptions?: boolean
  /** Receives the builder of the table's document, for screens that print by themselves. */
  specRef?: Ref<() => ReportSpec>
  /**
   * Also takes the options away, since conditions and groups would see a single page.
   */
  serverPage?: ServerPage
  /** Fetches every row for print and export. */
  exportAll?: () => Promise<Row[]>
  hideTotals?: boolean
  /** The rows that count in totals. */
  totalWhere?: (row: Row) => boolean
  /**
   * For the document only; the table itself doesn't show them.
   */
  extraNotes?: string[]
}

// Groups are read in one go: they share a page as long as a browser draws it without a pause.
const GROUPED_PAGE = 5

/** The table of lists and reports: sorted, grouped and narrowed by the user, and printed as it is shown. */
export function ReportTable<Row extends object>(props: ReportTableProps<Row>) {
  const { columns, rows, id, pageSize = 100, index, toolbar, noExport, optionsOnly, serverPage, totalWhere } = props
  const { opening, closing, rowKey = 'id' } = props
  const { lang } = useLanguage()
  const [options, setOptions] = useState(NO_OPTIONS)
  const [panelOpen, setPanelOpen] = useState(false)
  const [ownPage, setOwnPage] = useState(0)

  // Sorting first lets a condition narrow the sorted rows at every keystroke, as soon as there is time.
  const { rows: sorted, sort, toggle, setSort } = useSortState(rows, columns, props.initialSort)
  // The panel follows the typing at once, while the rows keep to the earlier conditions until
  // React finds time for the later render.
  const conditions = useDeferredValue(options.conds)
  const matching = useMemo(() => applyConditions(sorted, columns, conditions), [sorted, columns, conditions])

  // Hidden columns leave the table, the totals and the document. Conditions and grouping still get
  // the full `columns`, so a list can be narrowed or grouped by a column that isn't shown.
  const visible = useMemo(() => columns.filter(({ key }) => !options.hidden.includes(key)), [columns, options.hidden])
  const withTotals = !props.hideTotals && visible.some(hasTotal)
  // A `totalWhere` created anew in each render makes this run each time, with the same result.
  const totals = useMemo(
    () => (withTotals ? columnTotals(visible, matching, totalWhere) : undefined),
    [withTotals, visible, matching, totalWhere],
  )

  const groupColumn = columns.find(({ key }) => key === options.group)
  const groups = useMemo(() => groupRows(matching, groupColumn), [matching, groupColumn])

  // By default 100 rows make a page, and 500 once the list is grouped.
  const size = groups ? GROUPED_PAGE * pageSize : pageSize
  const count = serverPage?.total ?? matching.length
  // An empty list still has one page, so `page` can't become negative. 250 rows at 100 a page make
  // 3.
  const pages = Math.max(1, Math.ceil(count / size))
  // The list may have shrunk since the page was chosen: with `ownPage` 4 and 3 pages left, page 2,
  // the last one, is shown.
  const page = Math.min(serverPage?.page ?? ownPage, pages - 1)
  // Rows on the pages ahead of this one: page 2 at 100 a page has 200 before it, so its first row
  // is number 201.
  const before = page * size

  // Another order or another number of rows begins again at the first page.
  const listed = `${matching.length} ${sort?.key} ${sort?.dir}`
  const [lastListed, setLastListed] = useState(listed)
  // Setting state while rendering makes React run the component again before anything is painted,
  // so the old page never appears with the new list. The comparison ends this, as both texts are
  // equal the next time.
  if (listed !== lastListed) {
    setLastListed(listed)
    setOwnPage(0)
  }

  // The export name stands in for a missing title, on the document too.
  const title = pickLang(props.title, lang) || props.exportName || ''
  const empty = pickLang(props.empty, lang) || (lang === 'en' ? 'No records.' : 'لا توجد سجلات.')
  const groupTitle = (label: string) => `${pickLang(groupColumn?.label, lang)}: ${label}`

  // Works from the rows after sorting and conditions, whatever page is open. Each group becomes a
  // section with its own title; an ungrouped list is one section, and only that one carries the
  // balances.
  function report(): ReportSpec {
    // `totals` is just a flag here, not the sums: the section may hold one group, or have its rows
    // replaced by fetched ones in `ReportButtons`.
    const section: ReportSection<Row> = {
      columns: visible.filter(column => !column.noExport),
      totals: withTotals,
      totalWhere,
      index,
      empty,
    }
    const conditionLines = conditionFilterLines(options.conds, columns, op => pickLang(OPERATOR_LABELS[op], lang), lang)
    // Settings and orientation from the screen come first. Otherwise the visible columns decide: 6
    // stay portrait, 7 turn to landscape.
    return {
      title,
      subtitle: pickLang(props.subtitle, lang),
      lang,
      settings: props.settings ?? reportSettings(),
      orientation: props.orientation ?? (visible.length > 6 ? 'landscape' : 'portrait'),
      period: props.period,
      kpis: props.kpis,
      notes: props.extraNotes,
      filters: [...(props.filters ?? []), ...conditionLines],
      sections: groups
        ? groups.map(({ label, rows }) => ({ ...section, title: groupTitle(label), rows }))
        : [{ ...section, rows: matching, opening, closing }],
    }
  }
  // Without a dependency list the ref is renewed after each render, so a screen that prints by
  // itself gets the current rows and options.
  useImperativeHandle(props.specRef, () => report)

  const testId = (name: string) => id && `${id}-${name}`
  // `position` counts through the whole list from 0. It gives the row its number, and its key
  // where the row has no value under `rowKey`.
  const recordRow = (row: Row, position: number) => {
    const key = rowId(row, rowKey, position)
    return (
      <RecordRow
        key={key}
        columns={visible}
        row={row}
        lang={lang}
        number={index ? position + 1 : undefined}
        testId={props.rowTestId ?? testId(`row-${key}`)}
        actions={props.rowActions?.(row)}
        rowClass={props.rowClass}
        rowProps={props.rowProps}
        onRowClick={props.onRowClick}
      />
    )
  }
  // Without `name` the row has no test id, as with group totals and balances, which may appear
  // more than once.
  const summaryRow = (label: string, values: Record<string, unknown>, look: string, name?: string) => (
    <SummaryRow
      columns={visible}
      numbered={index}
      withActions={Boolean(props.rowActions)}
      className={look}
      testId={name && testId(name)}
      {...{ label, values }}
    />
  )
  // The first column is left out of the sums, so `SummaryRow` finds no value there and shows the
  // label instead.
  const groupTotals = (groupRows: Row[]) => {
    const sums = columnTotals(visible.slice(1), groupRows, totalWhere)
    return summaryRow(lang === 'en' ? 'Group total' : 'إجمالي المجموعة', sums, 'text-slate-700')
  }
  const balanceRow = (row?: BalanceRow) =>
    row && summaryRow(pickLang(row.label, lang), row.values, 'bg-brand-tint text-brand-dark')

  // Counts `rows` and not `matching`: when the conditions let nothing through, the button must
  // stay so that the user can loosen them.
  const withOptions = !serverPage && (!noExport || optionsOnly) && !props.noOptions && rows.length > 0
  const panelId = id ?? 'tbl'
  // A condition without a key isn't counted. Two hidden columns, a group and one condition with a
  // key show 4.
  const changes = options.hidden.length + (options.group ? 1 : 0) + options.conds.filter(({ key }) => key).length
  // Cells in a full row, for those that span it: 5 columns with numbers and actions make 7.
  const width = visible.length + (index ? 1 : 0) + (props.rowActions ? 1 : 0)

  return (
    <div className="grid grid-cols-1 gap-3">
      {(!noExport || toolbar || optionsOnly) && (
        <div className="flex flex-wrap items-center gap-2">
          {toolbar}
          {withOptions && (
            <button
              type="button"
              data-testid={`${panelId}-options`}
              aria-expanded={panelOpen}
              onClick={() => setPanelOpen(!panelOpen)}
              className={secondaryBtnCls}
            >
              <SlidersHorizontal aria-hidden className="size-4" />
              {REPORT_OPTIONS_TEXT[lang].btn}
              {changes > 0 && (
                <span className="rounded-full bg-brand px-2 text-xs leading-5 text-white">{changes}</span>
              )}
            </button>
          )}
          <span className="grow" />
          {!noExport && (
            <ReportButtons
              report={report}
              exportAll={props.exportAll}
              exportName={props.exportName}
              testIds={{ print: testId('print'), xlsx: testId('xlsx'), csv: testId('csv') }}
            />
          )}
        </div>
      )}
      {withOptions && panelOpen && (
        <ReportOptionsPanel
          id={panelId}
          columns={columns}
          options={options}
          onChange={setOptions}
          sort={sort}
          onSort={setSort}
          onClose={() => setPanelOpen(false)}
        />
      )}

      <div className={`${cardCls} relative overflow-x-auto`}>
        <table className={tableCls.table}>
          <thead className={tableCls.head}>
            <tr>
              {index && (
                <th scope="col" className={tableCls.heading}>
                  #
                </th>
              )}
              {visible.map(column => (
                <SortHeader
                  key={column.key}
                  col={column.key}
                  label={pickLang(column.label, lang)}
                  sort={sort}
                  onToggle={toggle}
                  align={isNumericType(column.type) ? 'end' : 'start'}
                  testId={testId(`sort-${column.key}`)}
                />
              ))}
              {props.rowActions && (
                <th scope="col" className={`${tableCls.heading} ${tableCls.actions}`}>
                  <span className="sr-only">{lang === 'en' ? 'Actions' : 'الإجراءات'}</span>
                </th>
              )}
            </tr>
          </thead>
          <tbody className={tableCls.body}>
            {balanceRow(opening)}
            {count === 0 && (
              <tr>
                <td colSpan={width} className="px-4 py-12 text-center text-slate-500">
                  {empty}
                </td>
              </tr>
            )}
            {!groups &&
              (serverPage ? matching : matching.slice(before, before + size)).map((row, at) =>
                recordRow(row, before + at),
              )}
            {groups &&
              pageBlocks(groups, before, size).map(block => (
                <Fragment key={block.group.label}>
                  <tr data-testid={testId(`group-${block.at}`)} className="bg-slate-100 font-semibold text-slate-800">
                    <td colSpan={width} className={tableCls.cell}>
                      {groupTitle(block.group.label)} ({block.group.rows.length})
                    </td>
                  </tr>
                  {block.rows.map((row, at) => recordRow(row, block.before + at))}
                  {withTotals && block.ends && groupTotals(block.group.rows)}
                </Fragment>
              ))}
          </tbody>
          {(totals || closing) && matching.length > 0 && (
            <tfoot className={tableCls.foot}>
              {totals &&
                summaryRow(`${lang === 'en' ? 'Total' : 'الإجمالي'} (${matching.length})`, totals, '', 'totals')}
              {balanceRow(closing)}
            </tfoot>
          )}
        </table>
      </div>

      {pages > 1 && (
        <Pager
          id={id}
          range={`${before + 1}–${Math.min(before + size, count)} / ${count}`}
          page={page}
          pages={pages}
          onPage={serverPage?.setPage ?? setOwnPage}
        />
      )}
    </div>
  )
}
