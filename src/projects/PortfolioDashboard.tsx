import { useMemo } from 'react'
import { OTHER } from '../foundation/charts/series'
import { AlertList } from '../foundation/dashboard/AlertList'
import { DashCard } from '../foundation/dashboard/DashCard'
import { DonutChart } from '../foundation/dashboard/DonutChart'
import { FigureRow } from '../foundation/dashboard/FigureRow'
import { Badge } from '../foundation/kit/Badge'
import { useFold } from '../foundation/kit/useFold'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { DataTable } from '../foundation/lists/table/DataTable'
import { fillCounts } from '../foundation/text/fillCounts'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { formatInt, formatShort, SAR } from '../foundation/text/numbers'
import type { ProjectFigures } from './jsonColumns'
import { ProjectsTimeline } from './ProjectsTimeline'
import type { PortfolioRow } from './portfolioRows'
import { portfolioSummary } from './portfolioSummary'
import { healthReason, PROJECT_HEALTH } from './projectFigures'
import { portfolioText } from './texts'

interface PortfolioDashboardProps {
  rows: PortfolioRow[]
  upcoming: ProjectFigures['upcoming']
  today: string
  onOpen: (id: string) => void
}

/** Those of the badges in the tables. */
const HEALTH_COLOURS = { green: '#059669', amber: '#d97706', red: '#e11d48' }

type TextKey = Parameters<typeof portfolioText>[1]

/** What all projects come to, whatever the list below shows. The charts stay folded until somebody wants them. */
export function PortfolioDashboard({ rows, upcoming, today, onOpen }: PortfolioDashboardProps) {
  const { lang } = useLanguage()
  const text = (key: TextKey) => portfolioText(lang, key)
  const [charts, toggleCharts] = useFold('charts_projects')
  const summary = useMemo(() => portfolioSummary(rows), [rows])
  const { live, active, budget, cost, atRisk } = summary
  const spent = budget > 0 ? Math.round((cost / budget) * 100) : null

  const base: ReportColumn<PortfolioRow>[] = [
    { key: 'code', label: text('code'), ltr: true },
    { key: 'name', label: text('project'), strong: true },
    { key: 'status', label: text('status'), text: ({ project }) => text(project.status) },
  ]
  const budgetColumn: ReportColumn<PortfolioRow> = {
    key: 'budget',
    label: text('budgets'),
    type: 'money',
    value: ({ financials }) => financials.budget,
  }
  const progressColumn: ReportColumn<PortfolioRow> = {
    key: 'progress',
    label: text('average'),
    text: ({ schedule }) => `${schedule.progress}%`,
  }
  const detail = (title: TextKey, of: PortfolioRow[], ...more: ReportColumn<PortfolioRow>[]) => ({
    title: text(title),
    cols: [...base, ...more],
    rows: of,
    onRow: ({ id }: PortfolioRow) => onOpen(id),
  })
  const reasonOf = ({ financials, schedule }: PortfolioRow) => {
    const reason = healthReason(financials, schedule)
    return reason ? text(reason) : ''
  }
  const nameOf = (name: string) => (name === OTHER ? text('other') : name)

  return (
    <div data-testid="projects-dashboard" className="grid grid-cols-1 gap-2">
      <FigureRow
        items={[
          {
            id: 'prj-live',
            label: text('running'),
            value: formatInt(active.length),
            sub: fillCounts(text('of'), { n: summary.total }),
            detail: detail('running', active, progressColumn),
          },
          {
            id: 'prj-budget',
            label: text('budgets'),
            value: SAR(budget),
            detail: detail('budgets', live, budgetColumn),
          },
          {
            id: 'prj-cost',
            label: text('cost'),
            value: SAR(cost),
            ...(spent !== null && { sub: fillTemplate(text('spent'), { p: spent }), warn: spent > 100 }),
            detail: detail(
              'cost',
              live,
              budgetColumn,
              { key: 'cost', label: text('cost'), type: 'money', value: ({ financials }) => financials.cost },
              {
                key: 'used',
                label: '%',
                text: ({ financials: { usedPct } }) => (usedPct === null ? '—' : `${usedPct}%`),
              },
            ),
          },
          {
            id: 'prj-prog',
            label: text('average'),
            value: `${summary.avgProgress}%`,
            detail: detail('average', active, progressColumn),
          },
        ]}
        charts={{ testId: 'prj-charts', open: charts, onToggle: toggleCharts }}
      />
      {charts && (
        <>
          <div className="grid gap-3 lg:grid-cols-3">
            <DashCard title={text('by_status')}>
              <DonutChart
                slices={summary.byStatus}
                center={formatInt(summary.total)}
                nameOf={name => text(name as TextKey)}
                empty={text('none')}
              />
            </DashCard>
            <DashCard title={text('health')}>
              <DonutChart
                slices={summary.health.filter(({ value }) => value > 0)}
                center={formatInt(live.length)}
                colours={HEALTH_COLOURS}
                nameOf={name => text(name as TextKey)}
                empty={text('none')}
              />
            </DashCard>
            <DashCard title={text('alerts')}>
              <AlertList
                items={[
                  [summary.overBudget, text('alert_budget')],
                  [summary.overdueTasks, text('alert_tasks')],
                ]}
                empty={text('none')}
              />
            </DashCard>
          </div>
          <div className="grid gap-3 lg:grid-cols-2">
            <DashCard testId="prj-risk" title={text('at_risk')}>
              <DataTable
                rows={atRisk}
                empty={text('none')}
                cols={[
                  { key: 'code', label: text('code'), ltr: true },
                  { key: 'name', label: text('project'), strong: true },
                  {
                    key: 'reason',
                    label: text('reason'),
                    text: row => reasonOf(row),
                    render: row => <Badge tone={PROJECT_HEALTH[row.health].tone} text={reasonOf(row)} />,
                  },
                  { key: 'progress', label: text('progress'), text: ({ schedule }) => `${schedule.progress}%` },
                ]}
              />
            </DashCard>
            <DashCard title={text('upcoming')}>
              <DataTable
                rows={upcoming}
                empty={text('none')}
                cols={[
                  { key: 'title', label: text('task'), strong: true },
                  { key: 'code', label: text('code'), ltr: true },
                  { key: 'due_date', label: text('due'), type: 'date' },
                  { key: 'assignee', label: text('owner') },
                ]}
              />
            </DashCard>
          </div>
          <DashCard title={text('by_cost')}>
            <DonutChart
              slices={summary.costByProject}
              center={formatShort(cost)}
              nameOf={nameOf}
              fmt={formatInt}
              empty={text('none')}
            />
          </DashCard>
          <ProjectsTimeline rows={rows} today={today} onOpen={onOpen} />
        </>
      )}
    </div>
  )
}
