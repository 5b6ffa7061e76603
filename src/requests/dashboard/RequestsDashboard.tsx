/*
 * Draws the dashboard of requests from figures that arrive ready; the component only words,
 * formats and arranges them. Its one state of its own is `behind`: a click on the approved,
 * rejected or overdue tile sets it, `RequestsBehind` then lists the requests for that tile's
 * question, and closing the list clears it. Other clicks leave through the callbacks: `onTab` for
 * another tab, `onOpen` for one request, be it from the recent table or from the list behind a
 * tile.
 */
import { CircleCheck, CircleX, Hourglass, Timer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { tabName } from '../../foundation/access/tabs'
import type { RequestType } from '../../foundation/backend/schema'
import { drawnMonths } from '../../foundation/charts/series'
import { AlertList } from '../../foundation/dashboard/AlertList'
import { BarList } from '../../foundation/dashboard/BarList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { DonutChart } from '../../foundation/dashboard/DonutChart'
import { Funnel } from '../../foundation/dashboard/Funnel'
import { Gauge } from '../../foundation/dashboard/Gauge'
import { HeroKpi } from '../../foundation/dashboard/HeroKpi'
import { InsightsPanel } from '../../foundation/dashboard/InsightsPanel'
import { insightSentence } from '../../foundation/dashboard/insights'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { LineChart } from '../../foundation/dashboard/LineChart'
import { WeekdayChart } from '../../foundation/dashboard/WeekdayChart'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { RequestFigures } from '../answers'
import { RequestsBehind } from '../lists/RequestsBehind'
import { requestColumns } from '../lists/RequestTable'
import { requestName } from '../requestName'
import type { RequestsQuestion } from '../requestPages'
import { REQUEST_STATUSES } from '../requestStatuses'
import { requestScreenText } from '../screenTexts'
import { departmentLabel, requestsText } from '../texts'
import { requestInsights } from './requestInsights'
import { requestDashboardText } from './texts'

interface RequestsDashboardProps {
  figures: RequestFigures
  types: RequestType[]
  /** How many requests wait for the person who works. */
  awaiting: number
  /** Opens another tab of requests. */
  onTab: (tab: 'approvals' | 'all') => void
  onOpen: (requestId: string) => void
}

/**
 * What `RequestsBehind` asks for each tile that opens a list. `satisfies` checks the entries as
 * questions yet keeps the three exact keys, from which the type of `behind` is taken. A tile added
 * to `labels` below without an entry here no longer compiles, since `tile` passes its id to
 * `setBehind`.
 */
const FIGURES_BEHIND = {
  appr: { p_list: 'all', p_status: 'approved' },
  rej: { p_list: 'all', p_status: 'rejected' },
  late: { p_list: 'all', p_overdue: true },
} satisfies Record<string, RequestsQuestion>

/** The requests that one may see, at a glance: how many there are, how quickly they are decided, and where they wait. */
export function RequestsDashboard({ figures, types, awaiting, onTab, onOpen }: RequestsDashboardProps) {
  const { lang } = useLanguage()
  // Undefined means that no list is open.
  const [behind, setBehind] = useState<keyof typeof FIGURES_BEHIND>()
  // Opening or closing a list renders the whole dashboard again; the memo lets the recent table
  // keep the same columns meanwhile. It holds as long as the parent passes the same `types` array.
  const columns = useMemo(() => requestColumns(lang, types), [lang, types])
  const { total, inProgress, avgDays, approvalRate, onTimeRate, overdue, series } = figures

  // The types of both parameters are borrowed from the functions they go to, so this helper
  // accepts just what those accept.
  const text = (key: Parameters<typeof requestDashboardText>[1], values?: Parameters<typeof fillCounts>[1]) =>
    fillCounts(requestDashboardText(lang, key), values)
  // Null means that there is no rate and stays null, so that the chip can show a dash in place of
  // "null%". A rate of 0 is a real figure and gives "0%".
  const percent = (rate: number | null) => (rate === null ? null : `${rate}%`)
  const typeName = (type_code: string) => requestName(lang, types, { type_code })
  const departmentName = (name: string) => departmentLabel(lang, name)
  // Each label names both a tile and the list that it opens, so the two agree; the overdue one
  // also serves the alert.
  const labels = {
    appr: REQUEST_STATUSES.approved[lang],
    rej: REQUEST_STATUSES.rejected[lang],
    late: requestScreenText(lang, 'overdue'),
  }
  // The part that the three tiles with a list behind them share. Icon and value are added where it
  // is spread.
  const tile = (id: keyof typeof labels) => ({ id, label: labels[id], onClick: () => setBehind(id) })

  // Some choices below are easy to miss. An insight's `name` is a department key and is put into
  // words before it enters the sentence; insights without a name pass through unchanged. A funnel
  // stage that is neither submitted nor decided is called approved, so a new kind of stage would
  // need its own text. The gauge loses its caption when there is no on-time rate. The list behind
  // a tile is asked with `figures.at`, which ties it to the same moment as the figures instead of
  // the moment of the click.
  return (
    <div data-testid="requests-dashboard" className="grid grid-cols-1 gap-4">
      <HeroKpi
        testId="req-hero"
        title={text('hero')}
        value={formatInt(inProgress)}
        caption={text('hero_cap', { t: formatInt(total) })}
        series={drawnMonths(series)}
        chips={[
          [text('avg'), avgDays ?? '—'],
          [text('appr'), percent(approvalRate) ?? '—'],
        ]}
      />
      <KpiGrid
        items={[
          {
            id: 'prog',
            icon: Hourglass,
            label: REQUEST_STATUSES.in_progress[lang],
            value: formatInt(inProgress),
            spark: drawnMonths(series).map(({ value }) => value),
            // This tile goes to the full tab and has no entry in `FIGURES_BEHIND`, so it isn't
            // made with `tile`.
            onClick: () => onTab('all'),
          },
          { ...tile('appr'), icon: CircleCheck, value: formatInt(figures.approved) },
          { ...tile('rej'), icon: CircleX, value: formatInt(figures.rejected) },
          { ...tile('late'), icon: Timer, value: formatInt(overdue), warn: overdue > 0 },
        ]}
      />
      <InsightsPanel
        items={requestInsights(figures).map(({ id, tone, params }) => ({
          id,
          tone,
          text: insightSentence(requestDashboardText(lang, `i_${id}`), {
            ...params,
            name: params?.name && departmentName(params.name),
          }),
        }))}
      />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-[2fr_1fr]">
        <DashCard title={text('trend')}>
          <LineChart series={series} />
        </DashCard>
        <DashCard title={text('sla')}>
          <Gauge value={onTimeRate} label={onTimeRate === null ? null : text('sla_sub')} goodAbove={80} />
        </DashCard>
      </div>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
        <DashCard title={text('by_type')}>
          <DonutChart slices={figures.byType} center={formatInt(total)} nameOf={typeName} />
        </DashCard>
        <DashCard title={text('funnel')}>
          <Funnel
            stages={figures.funnel}
            nameOf={name => text(name === 'submitted' || name === 'decided' ? name : 'approved')}
          />
        </DashCard>
        <DashCard title={text('dept')}>
          <BarList rows={figures.byDept} fmt={formatInt} />
        </DashCard>
        <DashCard title={text('week')}>
          <WeekdayChart counts={figures.weekdays} />
        </DashCard>
        <DashCard title={text('stuck')}>
          <BarList rows={figures.stuck} nameOf={departmentName} fmt={formatInt} />
        </DashCard>
        <DashCard title={text('alerts')}>
          <AlertList
            items={[
              [awaiting, tabName('requests', 'approvals', lang), () => onTab('approvals')],
              [overdue, labels.late, () => onTab('all')],
            ]}
          />
        </DashCard>
      </div>
      <section className="grid grid-cols-1 gap-2">
        <h2 className="font-semibold text-slate-900">{text('recent')}</h2>
        <ReportTable
          id="req-recent"
          noExport
          columns={columns}
          rows={figures.recent}
          empty={requestsText(lang, 'empty')}
          rowTestId="req-recent-row"
          onRowClick={({ id }) => onOpen(id)}
        />
      </section>
      {behind && (
        <RequestsBehind
          title={labels[behind]}
          question={{ ...FIGURES_BEHIND[behind], p_at: figures.at }}
          types={types}
          onOpen={onOpen}
          onClose={() => setBehind(undefined)}
        />
      )}
    </div>
  )
}
