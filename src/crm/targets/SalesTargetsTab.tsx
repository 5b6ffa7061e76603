/*
 * Lays out the targets screen for one month: the month picker, four key figures, the table of
 * salespeople and, for those who may edit, the form for a new person. It holds no data itself; the
 * report comes from the parent, and changes go back through onSave. Without the database table it
 * shows a notice alone. While there is no report it shows either a loading state or, when onRetry
 * is given, a way to try again.
 */
import { BadgePercent, Gauge, HandCoins, Target } from 'lucide-react'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import type { KpiItem } from '../../foundation/dashboard/KpiGrid'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import type { SalesTargetFigures, SalesTargetsReport } from './jsonColumns'
import { MonthField } from './MonthField'
import { NewSalesperson } from './NewSalesperson'
import { SalesTargetsTable } from './SalesTargetsTable'
import { personOf, type TargetValues } from './salesTargets'
import { targetText } from './texts'

interface SalesTargetsTabProps {
  period: string
  onPeriod: (period: string) => void
  /** Null until it is there. */
  report: SalesTargetsReport | null
  /** Given when it could not be read. */
  onRetry?: () => void
  /** The database has the table. */
  planReady: boolean
  /**
   * Opens the table's fields and the form for a new person. The user's own row stays closed even
   * so, through isMe.
   */
  canEdit: boolean
  /** Whether somebody is the user, who doesn't set his own target. */
  isMe: (name: string) => boolean
  /** False when it wasn't saved. */
  onSave: (target: TargetValues) => Promise<boolean>
}

/** What everybody sold in a month against their target, and the commission that is due on it. */
export function SalesTargetsTab(props: SalesTargetsTabProps) {
  const { period, onPeriod, report, onRetry, planReady, canEdit, isMe, onSave } = props
  const { lang } = useLanguage()

  // Comes before everything else, since without the table there is nothing to load or save, and a
  // retry wouldn't help.
  if (!planReady) {
    return (
      <Notice missing tone="warn" testId="targets-off">
        {fillTemplate(targetText(lang, 'not_ready'), { file: ltr('20261013290000') })}
      </Notice>
    )
  }
  // A report that is there stays on screen even when onRetry is given. The form for a new person
  // is keyed by the period, so another month starts it afresh and a half-typed name can't end up
  // in the wrong month.
  return (
    <div data-testid="sales-targets" className="grid grid-cols-1 gap-2">
      <PageHeading
        actions={
          <MonthField
            period={period}
            onPeriod={next => {
              // The targets that were typed go with their month.
              if (confirmDiscard()) onPeriod(next)
            }}
            testId="targets-month"
          />
        }
      />
      {report && (
        <>
          <FigureRow items={figures(report, lang)} />
          <SalesTargetsTable report={report} canEdit={canEdit} isMe={isMe} onSave={onSave} />
          {canEdit && <NewSalesperson key={period} report={report} onSave={onSave} />}
        </>
      )}
      {!report && (onRetry ? <NotLoaded id="targets" onRetry={onRetry} /> : <ScreenLoading />)}
    </div>
  )
}

/**
 * Null means that there is no target to measure against, which differs from a real 0: null gives a
 * dash, 0 gives 0%.
 */
const percent = (pct: number | null): string => (pct === null ? '—' : `${pct}%`)

/**
 * Builds the key figures and the table behind them. They share one set of columns and rows, so
 * whichever figure is opened shows the same people under its own title.
 */
function figures(report: SalesTargetsReport, lang: Lang): KpiItem[] {
  const cols: ReportColumn<SalesTargetFigures>[] = [
    { key: 'owner', label: targetText(lang, 'salesperson'), strong: true, text: row => personOf(row, lang) },
    { key: 'actual', label: targetText(lang, 'sales'), type: 'money' },
    {
      key: 'target',
      label: targetText(lang, 'target'),
      type: 'money',
      // A target of 0 stands for none, so its value is null, in line with the dash that render
      // gives.
      value: ({ target }) => target || null,
      render: ({ target }) => (target ? SAR(target) : '—'),
    },
    {
      key: 'pct',
      label: targetText(lang, 'achieved'),
      type: 'pct',
      // The bare number is kept apart from its text, so that a missing percentage stays null
      // instead of becoming a dash.
      value: ({ pct }) => pct,
      render: ({ pct }) => percent(pct),
    },
    { key: 'commission', label: targetText(lang, 'commission'), type: 'money' },
  ]
  const figure = (id: string, icon: KpiItem['icon'], label: string, value: string): KpiItem => ({
    id: `targets-${id}`,
    icon,
    label,
    value,
    detail: { title: label, cols, rows: report.rows, empty: targetText(lang, 'no_data') },
  })
  // The totals are taken from the report as they are, not added up from the rows. A total target
  // of 0 shows as a dash, while sales and commission of 0 show as amounts.
  return [
    figure('sales', HandCoins, targetText(lang, 'net_sales'), SAR(report.actual)),
    figure('target', Target, targetText(lang, 'target'), report.target ? SAR(report.target) : '—'),
    figure('pct', Gauge, targetText(lang, 'achievement'), percent(report.pct)),
    figure('commission', BadgePercent, targetText(lang, 'commission_due'), SAR(report.commission)),
  ]
}
