/*
 * Lists the invoices that recurring templates will bring within a chosen number of days and totals
 * them. The chosen range feeds upcomingRuns, and the list it returns is the single source for the
 * figures and the table rows, so the two agree. Above the table stand the count, the total, the
 * share that issues with no one acting, and one sum per month. The range menu sits in the table's
 * toolbar, and changing it recalculates everything.
 */
import { TriangleAlert } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { RecurringTemplate } from '../../foundation/backend/schema'
import { monthKey } from '../../foundation/charts/series'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { reportTabText } from './managerTexts'
import { sumOf } from './monthReport'
import { type UpcomingRun, upcomingRuns } from './upcomingRuns'

/**
 * Strings, because each one is at once a menu key, the {n} of its label and, once Number has
 * converted it, the span in days. `as const` makes the state type exactly these four values.
 */
const RANGES = ['30', '90', '180', '365'] as const

/** The invoices that are coming, and what they come to. */
export function UpcomingRunsTab({ templates, today }: { templates: readonly RecurringTemplate[]; today: string }) {
  const { lang } = useLanguage()
  const [range, setRange] = useState<(typeof RANGES)[number]>('90')
  // Recalculated when the identity of `templates` changes, so a caller that builds a new array on
  // each render defeats the memo.
  const runs = useMemo(() => upcomingRuns(templates, today, Number(range)), [templates, today, range])
  const columns = useMemo(() => runColumns(lang), [lang])
  const unattended = runs.filter(({ mode }) => mode === 'auto')
  // A Set keeps the order of first appearance, so the month figures follow the order of the runs:
  // 10 May, 24 May and 10 June give two figures, May before June.
  const months = [...new Set(runs.map(({ date }) => monthKey(date)))]

  return (
    <div data-testid="rec-upcoming" className="grid grid-cols-1 gap-2">
      <FigureRow
        items={[
          { label: reportTabText(lang, 'upcoming'), value: formatInt(runs.length) },
          { label: reportTabText(lang, 'value'), value: SAR(sumOf(runs)) },
          {
            label: reportTabText(lang, 'unattended'),
            value: `${formatInt(unattended.length)} · ${SAR(sumOf(unattended))}`,
            warn: unattended.length > 0,
          },
          ...months.map(month => ({
            label: ltr(month),
            value: SAR(sumOf(runs.filter(({ date }) => monthKey(date) === month))),
          })),
        ]}
      />
      <ReportTable
        noExport
        toolbar={
          <ChoiceMenu
            label={reportTabText(lang, 'range')}
            prefix={reportTabText(lang, 'range')}
            testId="rec-range"
            options={RANGES.map(key => ({ key, label: fillCounts(reportTabText(lang, 'days'), { n: key }) }))}
            selected={range}
            onSelect={setRange}
          />
        }
        columns={columns}
        rows={runs}
        empty={reportTabText(lang, 'nothing_scheduled')}
        rowClass={({ overdue }) => (overdue ? 'bg-amber-50' : undefined)}
      />
    </div>
  )
}

/**
 * Takes the language because the overdue and mode wording is resolved here, while the column
 * labels carry both languages.
 */
const runColumns = (lang: Lang): ReportColumn<UpcomingRun>[] => [
  {
    key: 'date',
    label: { ar: 'التاريخ', en: 'Date' },
    type: 'date',
    ltr: true,
    // The plain-text form puts the word in brackets, as in "2026-05-10 (Overdue)"; the rendered
    // cell shows an icon that carries the same word as its accessible name.
    text: ({ date, overdue }) => (overdue ? `${date} (${reportTabText(lang, 'overdue')})` : date),
    render: ({ date, overdue }) => (
      <span className="inline-flex items-center gap-1.5">
        {date}
        {overdue && (
          <TriangleAlert role="img" aria-label={reportTabText(lang, 'overdue')} className="size-4 text-amber-700" />
        )}
      </span>
    ),
  },
  { key: 'title', label: { ar: 'القالب', en: 'Template' }, strong: true },
  { key: 'customer', label: { ar: 'العميل', en: 'Customer' } },
  { key: 'amount', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money' },
  {
    key: 'mode',
    label: { ar: 'الإصدار', en: 'Issue' },
    card: 'plain',
    // Whatever isn't 'auto' reads as manual. The rendered cell repeats this test, so both must
    // change together.
    text: ({ mode }) => reportTabText(lang, mode === 'auto' ? 'automatic' : 'manual'),
    render: ({ mode }) => (
      <span className={mode === 'auto' ? 'text-rose-700' : undefined}>
        {reportTabText(lang, mode === 'auto' ? 'automatic' : 'manual')}
      </span>
    ),
  },
]
