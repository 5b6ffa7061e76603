/*
 * Reports what the recurring templates billed in one month, which the user picks from a short
 * list. The runs of that month are read from the server and summed up here into figures, a table
 * by template and a table of the invoices. If the month has a stored digest, its summary is shown
 * as well, and the user can mark it as read. The figures and the digest come from different
 * sources: the former from the runs, the latter from the caller.
 */
import { useMemo, useState } from 'react'
import { MAX_ROWS } from '../../foundation/backend/readAllRows'
import type { RecurringDigest, RecurringRun } from '../../foundation/backend/schema'
import { useServerPage } from '../../foundation/backend/serverPages'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { Badge } from '../../foundation/kit/Badge'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { reportTabText } from './managerTexts'
import { recentMonths, recurringMonthReport } from './monthReport'
import { readMonthRuns } from './recurringRuns'
import { useRecurringChanges } from './recurringTables'

interface MonthlyReportTabProps {
  digests: readonly RecurringDigest[]
  today: string
  /**
   * The component keeps no state of its own for this. The button gives way to the badge once the
   * caller passes the digest with its seen_at set.
   */
  onSeen: (digest: RecurringDigest) => unknown
}

/** What the recurring invoices of a month came to. */
export function MonthlyReportTab({ digests, today, onSeen }: MonthlyReportTabProps) {
  const { t, lang } = useLanguage()
  const months = recentMonths(today)
  // The second month of the list is chosen at first, so recentMonths has to give at least two.
  const [month, setMonth] = useState(months[1])
  // The sums are made from the rows at hand, so as many as allowed are asked for at once; a short
  // page would make the figures too low.
  const runs = useServerPage(readMonthRuns, month, { size: MAX_ROWS, version: useRecurringChanges() })
  // Summed again only when the rows or the month change, not on each render.
  const report = useMemo(() => recurringMonthReport(runs.rows, month), [runs.rows, month])
  const columns = useMemo(() => invoiceColumns(lang), [lang])
  // Many months may have no digest, and then the note, the badge and the button are all left out.
  const digest = digests.find(one => one.month === month)
  // True until a first page has arrived. The figures then show a dash, since the sums over no rows
  // would pass for a real zero. If a later read fails, the report stays on the screen.
  const isUnknown = runs.count === null

  // Each key is both the id of the figure and the key of its label, so renaming one needs a text
  // of the same name. Three invoices by the job and one by hand read '3 / 1'. Only the failures
  // carry a warn flag, which is passed on with the rest of the item.
  const figures = [
    { key: 'issued', value: formatInt(report.issued) },
    { key: 'value', value: SAR(report.amount) },
    { key: 'auto_manual', value: `${formatInt(report.auto)} / ${formatInt(report.manual)}` },
    { key: 'failed', value: formatInt(report.failed), warn: report.failed > 0 },
    { key: 'skipped', value: formatInt(report.skipped) },
  ] as const

  return (
    <div data-testid="rec-report" className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center gap-3">
        <select
          data-testid="rec-month"
          aria-label={reportTabText(lang, 'month')}
          value={month}
          onChange={({ target }) => setMonth(target.value)}
          className={`${inputCls} sm:w-40`}
        >
          {months.map(one => (
            <option key={one} value={one}>
              {one}
            </option>
          ))}
        </select>
        {digest?.seen_at && <Badge tone="good" text={reportTabText(lang, 'read')} />}
        {digest && !digest.seen_at && (
          <button
            type="button"
            data-testid="rec-digest-seen"
            onClick={() => onSeen(digest)}
            className={secondaryBtnCls}
          >
            {reportTabText(lang, 'mark_read')}
          </button>
        )}
      </div>
      {runs.error && isUnknown ? (
        <NotLoaded id="rec-report" onRetry={runs.retry} />
      ) : (
        <>
          <FigureRow
            items={figures.map(({ key, value, ...rest }) => ({
              id: key,
              label: reportTabText(lang, key),
              value: isUnknown ? '—' : value,
              ...rest,
            }))}
          />
          {digest && (
            <p data-testid="rec-digest-note" className="text-slate-700 text-sm">
              {fillCounts(reportTabText(lang, 'digest'), digest.summary)}
            </p>
          )}
          <ReportTable
            noExport
            rowKey="template_id"
            columns={TEMPLATE_COLUMNS}
            rows={report.byTemplate}
            empty={isUnknown ? t('ss_loading') : reportTabText(lang, 'none_issued')}
          />
          {report.rows.length > 0 && <ReportTable noExport columns={columns} rows={report.rows} />}
        </>
      )}
    </div>
  )
}

/**
 * Taken from what the report returns, so the columns below follow its shape without a second
 * definition.
 */
type TemplateSum = ReturnType<typeof recurringMonthReport>['byTemplate'][number]

/**
 * These labels hold both languages and no cell needs a text of its own, so one constant serves
 * every render.
 */
const TEMPLATE_COLUMNS: ReportColumn<TemplateSum>[] = [
  { key: 'title', label: { ar: 'القالب', en: 'Template' }, strong: true },
  { key: 'count', label: { ar: 'عدد الفواتير', en: 'Invoices' }, type: 'num' },
  { key: 'amount', label: { ar: 'القيمة', en: 'Value' }, type: 'money' },
]

/**
 * A function, unlike the columns above, because the source cell is worded in the current language.
 */
const invoiceColumns = (lang: Lang): ReportColumn<RecurringRun>[] => [
  { key: 'invoice_number', label: { ar: 'الفاتورة', en: 'Invoice' }, strong: true, ltr: true },
  { key: 'run_date', label: { ar: 'تاريخ الدورة', en: 'Cycle' }, type: 'date', ltr: true },
  { key: 'template_title', label: { ar: 'القالب', en: 'Template' } },
  {
    key: 'source',
    label: { ar: 'المصدر', en: 'Source' },
    // Whatever isn't 'auto' is shown as issued by hand.
    text: ({ source }) => reportTabText(lang, source === 'auto' ? 'by_job' : 'by_hand'),
  },
  { key: 'amount', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money' },
]
