/*
 * Turns the list of leads into a dashboard: forecast, funnel, sources, loss reasons and owners.
 * The leads come from useLeads, one memo passes them through the functions of leadFigures, and the
 * cards only format the result. Before any card is drawn, three checks deal with a table that
 * doesn't exist, a first load, and leads that are incomplete or couldn't be fetched. The source
 * and owner cards share one small table component, which shows a note when it has no rows.
 */
import { type ReactNode, useMemo } from 'react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FittingFigure } from '../../foundation/dashboard/FittingFigure'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { RecordRow } from '../../foundation/lists/table/ReportTableRows'
import { SortableTable } from '../../foundation/lists/table/SortableTable'
import { type Bilingual, type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { CRM_LEAD_CONSTANTS } from './leadConstants'
import { leadSourceStats, leadSummary, lossReasonCounts, pipelineByOwner, pipelineByStage } from './leadFigures'
import { isOpenLead, LEAD_STAGE_WEIGHTS, LEAD_STATUSES } from './leadRules'
import { useLeads } from './leadTable'
import { leadText } from './texts'

const { statuses, sources, lossReasons, sqlFile } = CRM_LEAD_CONSTANTS

/** What leads bring and where they come from, how many are won, and why the others are lost. */
export function CrmInsights({ today }: { today: string }) {
  const { lang } = useLanguage()
  const { exists, rows: leads, ...source } = useLeads()
  // All figures come from the same leads and date, so the cards can't disagree with each other.
  // The memo stands above the early returns because React needs the same hooks in the same order
  // on each render.
  const figures = useMemo(
    () => ({
      ...leadSummary(leads, today),
      stages: pipelineByStage(leads),
      sources: leadSourceStats(leads),
      losses: lossReasonCounts(leads),
      owners: pipelineByOwner(leads),
    }),
    [leads, today],
  )

  // Only a definite false counts as a missing table. Any other value falls through to the loading
  // and connection checks.
  if (exists === false) {
    // The text is cut at its placeholder so that the file name can stand in an element of its own,
    // left to right even within Arabic. A text such as 'Run {file} first' gives 'Run ' and '
    // first'.
    const [before, after] = leadText(lang, 'needs_file').split('{file}')
    return (
      <Notice tone="warn" testId="crm-insights-notenabled">
        {before}
        <bdi dir="ltr">{sqlFile}</bdi>
        {after}
      </Notice>
    )
  }
  // Only a load with nothing to show yet hides the cards. A reload with leads at hand leaves them
  // in place.
  if (leads.length === 0 && source.loading) return <ScreenLoading />
  // A part of the leads would give wrong figures.
  if (source.capped || (leads.length === 0 && !source.connected)) {
    // A capped list is refused even when it has rows. A lost connection matters only while there
    // are none: leads already loaded stay on screen. An empty list that is connected and complete
    // goes on and shows zeros.
    return <NotLoaded id="crm-insights" onRetry={source.refresh} />
  }

  // Explains the weighted forecast by listing each open stage with its weight. Weights are stored
  // as fractions, so 0.5 is shown as 50%. Stages that aren't open are left out.
  const weights = LEAD_STATUSES.filter(status => isOpenLead({ status })).map(
    status => `${pickLang(statuses[status], lang)} ${ltr(`${LEAD_STAGE_WEIGHTS[status] * 100}%`)}`,
  )
  // The fullest stage sets the full width of the bars: counts of 4, 2 and 0 give 100%, 50% and 0%.
  // The floor of 1 prevents a division of 0 by 0 when no stage has a lead.
  const most = Math.max(1, ...figures.stages.map(({ count }) => count))
  return (
    <div data-testid="crm-insights" className="grid grid-cols-1 gap-3 xl:grid-cols-2">
      <DashCard testId="crm-forecast" title={leadText(lang, 'forecast')}>
        <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
          <ForecastFigure label={leadText(lang, 'pipeline')} value={SAR(figures.pipeline)} />
          <ForecastFigure
            label={leadText(lang, 'stage_weighted')}
            value={SAR(figures.forecast)}
            testId="crm-forecast-weighted"
          />
          <ForecastFigure label={leadText(lang, 'won_value')} value={SAR(figures.wonValue)} />
          <ForecastFigure label={leadText(lang, 'no_follow_up')} value={formatInt(figures.noFollowUp)} />
        </dl>
        <p className="mt-4 text-slate-600 text-xs leading-5">
          {leadText(lang, 'weights')}
          {weights.join(' · ')}
        </p>
      </DashCard>

      <DashCard testId="crm-funnel" title={leadText(lang, 'funnel')}>
        <ul className="grid gap-2.5 text-sm">
          {figures.stages.map(({ stage, count, value }) => (
            <li key={stage} data-testid={`funnel-${stage}`}>
              <Line label={pickLang(statuses[stage], lang)}>
                <strong className="font-semibold">{formatInt(count)}</strong>
                <span className="text-slate-600"> · {SAR(value)}</span>
              </Line>
              <div className="mt-1 h-1.5 overflow-hidden rounded-full bg-slate-100">
                <div
                  className={`h-full rounded-full ${stage === 'lost' ? 'bg-rose-600' : 'bg-brand'}`}
                  style={{ width: `${(count / most) * 100}%` }}
                />
              </div>
            </li>
          ))}
        </ul>
        <p data-testid="crm-winrate" className="mt-4 text-slate-600 text-sm">
          {leadText(lang, 'win_rate_line')}
          <strong className="font-semibold text-slate-900">{ltr(`${figures.conversion}%`)}</strong>
        </p>
      </DashCard>

      <DashCard testId="crm-sources" title={leadText(lang, 'sources')}>
        <FigureTable
          testId="crm-src-table"
          columns={sourceColumns(lang)}
          rows={figures.sources}
          rowTestId={({ source }) => `src-${source}`}
        />
      </DashCard>

      <DashCard testId="crm-lost" title={leadText(lang, 'losses')}>
        {figures.losses.length === 0 && <EmptyNote text={leadText(lang, 'no_losses')} />}
        <ul className="grid gap-2 text-sm">
          {figures.losses.map(({ name, value }) => (
            <li key={name} data-testid={`lost-${name}`}>
              <Line label={nameIn(lossReasons, name, lang)}>
                <strong className="font-semibold">{formatInt(value)}</strong>
              </Line>
            </li>
          ))}
        </ul>
      </DashCard>

      <div className="grid xl:col-span-2">
        <DashCard testId="crm-owners" title={leadText(lang, 'owners')}>
          <FigureTable testId="crm-owner-table" columns={OWNER_COLUMNS} rows={figures.owners} />
        </DashCard>
      </div>
    </div>
  )
}

/** What a stored key is called, or the key where it isn't known. */
function nameIn(names: Record<string, Bilingual>, key: string, lang: Lang): string {
  // Looks at own keys only, so a stored value such as 'constructor' isn't mistaken for a known
  // name because of what objects inherit.
  return Object.hasOwn(names, key) ? pickLang(names[key], lang) : key
}

/**
 * The container class lets the content size itself by the width of this cell instead of the
 * window, and min-w-0 lets the grid cell become narrower than its figure.
 */
const ForecastFigure = ({ label, value, testId }: { label: string; value: string; testId?: string }) => (
  <div className="@container min-w-0">
    <dt className="text-slate-600 text-xs leading-5">{label}</dt>
    <dd className="font-semibold text-lg text-slate-900">
      <FittingFigure value={value} testId={testId} />
    </dd>
  </div>
)

/**
 * The label may shrink and wrap, while the figure at the other end keeps its width.
 */
const Line = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex items-baseline justify-between gap-3">
    <span className="min-w-0 text-slate-600">{label}</span>
    <span className="shrink-0">{children}</span>
  </div>
)

/**
 * The first column has a duty beyond display: its key names the field that identifies a row.
 */
interface FigureTableProps<Row extends object> {
  testId: string
  columns: ReportColumn<Row>[]
  rows: Row[]
  rowTestId?: (row: Row) => string
}

/**
 * Rows take their React key from the field of the first column, here source or owner. That field
 * must therefore be unique among the rows, and columns must not be empty. Reflect.get reads it
 * because the row type is generic.
 */
function FigureTable<Row extends object>({ testId, columns, rows, rowTestId }: FigureTableProps<Row>) {
  const { lang } = useLanguage()
  if (rows.length === 0) return <EmptyNote text={leadText(lang, 'no_data')} />
  return (
    <SortableTable testId={testId} columns={columns} rows={rows} minW="0">
      {row => (
        <RecordRow
          key={String(Reflect.get(row, columns[0].key))}
          testId={rowTestId?.(row)}
          columns={columns}
          row={row}
          lang={lang}
        />
      )}
    </SortableTable>
  )
}

/**
 * Both row types are derived from the functions that compute the rows, so a change there reaches
 * the columns at compile time.
 */
type SourceRow = ReturnType<typeof leadSourceStats>[number]
type OwnerRow = ReturnType<typeof pipelineByOwner>[number]

/**
 * A function, unlike the owner columns, because the name of a source depends on the language.
 */
const sourceColumns = (lang: Lang): ReportColumn<SourceRow>[] => [
  {
    key: 'source',
    label: { ar: 'المصدر', en: 'Source' },
    strong: true,
    text: ({ source }) => nameIn(sources, source, lang),
  },
  { key: 'leads', label: { ar: 'عدد الفرص', en: 'Leads' }, type: 'num' },
  { key: 'won', label: { ar: 'المكسوب', en: 'Won' }, type: 'num' },
  {
    key: 'rate',
    label: { ar: 'النسبة', en: 'Rate' },
    type: 'pct',
    // The value stays a bare number, and only the rendered cell carries the percent sign.
    value: ({ rate }) => rate,
    render: ({ rate }) => `${rate}%`,
  },
  { key: 'value', label: { ar: 'قيمة المكسوب', en: 'Won value' }, type: 'money' },
]

const OWNER_COLUMNS: ReportColumn<OwnerRow>[] = [
  { key: 'owner', label: { ar: 'المسؤول', en: 'Owner' }, strong: true },
  { key: 'open', label: { ar: 'المفتوح', en: 'Open' }, type: 'num' },
  { key: 'value', label: { ar: 'قيمة المفتوح', en: 'Open value' }, type: 'money', card: 'figure' },
  { key: 'won', label: { ar: 'المكسوب', en: 'Won' }, type: 'num' },
]
