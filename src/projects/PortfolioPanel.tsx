/*
 * Shows the portfolio of projects as a dashboard with a filtered table, or in their place the
 * detail of one project. The projects table and the server's figures are merged into rows, and the
 * dashboard, the table and the detail are all fed from those rows. Which project is open is kept
 * as an id and looked up again in the rows on each render. One dialog for the form serves both
 * screens, so a project can be begun from the list and corrected from its detail. After a save,
 * and on the way back from a detail, the figures are asked for again.
 */
import { Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import type { Project } from '../foundation/backend/schema'
import { useFigures } from '../foundation/backend/useFigures'
import { listState, type TableSource } from '../foundation/backend/useTenantTable'
import { Badge } from '../foundation/kit/Badge'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { EmptyCard } from '../foundation/kit/notices/EmptyState'
import { primaryBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { FilterBar } from '../foundation/lists/filters/FilterBar'
import { usePeriodFilter } from '../foundation/lists/filters/usePeriodFilter'
import { ListPage } from '../foundation/lists/ListPage'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { ReportTable } from '../foundation/lists/table/ReportTable'
import { reportText } from '../foundation/lists/texts'
import { statusColumn } from '../foundation/records/statuses'
import { type Lang, useLanguage } from '../foundation/text/language'
import { apart } from '../foundation/text/ltr'
import type { ProjectFigures } from './jsonColumns'
import { PortfolioDashboard } from './PortfolioDashboard'
import { ProjectDetail } from './ProjectDetail'
import { ProjectForm } from './ProjectForm'
import { type PortfolioRow, portfolioRows } from './portfolioRows'
import { PROJECT_HEALTH } from './projectFigures'
import { PROJECT_STATUSES, type projectOf } from './projectRecord'
import { projectText } from './texts'

interface PortfolioPanelProps {
  projects: TableSource<'projects'>
  canEdit: boolean
  /** Who writes. */
  user: string
  /**
   * The one date that the rows, the dashboard and the detail reckon with, handed down so that they
   * agree on what is late.
   */
  today: string
  /** Another screen asked for the form of a new project. */
  openNew?: boolean
  /**
   * Called once the form has been opened for openNew. While openNew stays true, each return of the
   * table to its ready state opens the form again, so the caller clears the request here.
   */
  onNewHandled?: () => void
}

/**
 * Stands in for the figures until they arrive, so that rows can be built from the projects alone.
 */
const NOTHING: ProjectFigures = { projects: [], upcoming: [] }

/** All projects with what they cost and how far they are, or the one that is open. */
export function PortfolioPanel(props: PortfolioPanelProps) {
  const { projects, canEdit, user, today, openNew = false, onNewHandled } = props
  const { t, lang } = useLanguage()
  // Null means the list. An id rather than a row is kept, so the detail shows the newest row after
  // an update instead of an old copy.
  const [openId, setOpenId] = useState<string | null>(null)
  /** The form of a project; without one it begins another. */
  const [form, setForm] = useState<{ project?: Project }>()
  // A failure without figures offers a retry on the list page. With earlier figures still in hand
  // those stay on screen and the failure is not shown.
  const { figures, failed, retry } = useFigures('project_figures', {})
  const { loading, onRetry } = listState(projects)

  // Rebuilt when the projects, the figures or the day change. The dashboard gets these rows
  // unfiltered, while the table gets what the filter below leaves.
  const rows = useMemo(() => portfolioRows(projects.rows, figures ?? NOTHING, today), [projects.rows, figures, today])
  const { filtered, range, bar } = usePeriodFilter(rows, {
    id: 'prj',
    initialPeriod: 'all',
    totalKey: 'total',
    textKeys: ['code', 'name'],
  })
  const columns = useMemo(() => portfolioColumns(lang), [lang])

  // The codes of all projects tell which one comes next.
  const ready = projects.connected && !projects.loading
  // An effect event sees the canEdit and onNewHandled of the latest render without being a
  // dependency, so a new callback from the parent does not run the effect again and reopen the
  // form.
  const startNew = useEffectEvent(() => {
    // Leaves before onNewHandled, so a request by somebody who can't edit is not reported as
    // handled.
    if (!canEdit) return
    setOpenId(null)
    setForm({})
    onNewHandled?.()
  })
  // Waits until the table is connected and loaded, because the form works out its first entry from
  // the projects once, when it mounts. Opened earlier, it would begin from an incomplete list.
  useEffect(() => {
    if (openNew && ready) startNew()
  }, [openNew, ready])

  // Corrects the project the form was opened with, or inserts a new one, which starts as planned
  // whatever was entered. An update sends no status of its own here; that changes through the
  // detail.
  async function save(entered: ReturnType<typeof projectOf>) {
    const saved = await (form?.project
      ? projects.updateRow(form.project.id, entered)
      : projects.insertRow({ ...entered, status: 'planned' }))
    // Its cost centre can have cost something before.
    if (saved) retry()
    // Handed back through the form's onSave, so the form learns whether the write succeeded.
    return saved
  }

  // An undefined form means closed. An empty object is an open form for a new project, so the two
  // must not be mixed up.
  const close = () => setForm(undefined)
  // Built before the choice of screen and placed in both returns. Otherwise the edit button of the
  // detail would set the state with no dialog there to show it.
  const formDialog = (
    <Modal
      open={Boolean(form)}
      wide
      title={form?.project ? `${t('edit')}: ${apart(form.project.name)}` : projectText(lang, 'new')}
      onClose={close}
    >
      <ProjectForm
        projects={projects.rows}
        project={form?.project}
        centreBooked={figures?.projects.some(({ id, booked }) => booked && id === form?.project?.id)}
        onSave={save}
      />
    </Modal>
  )

  // An id that is no longer among the rows finds nothing, and the panel falls back to the list.
  const open = rows.find(({ id }) => id === openId)
  // The key gives each project its own detail, so the view, filter and open task of one project
  // don't carry over to another.
  if (open) {
    return (
      <>
        <ProjectDetail
          key={open.id}
          open={open}
          onStatus={status => projects.updateRow(open.id, { status })}
          onEdit={() => setForm({ project: open.project })}
          onBack={() => {
            setOpenId(null)
            // The tasks may have changed while the detail was open, and the figures in hand were
            // summed before that.
            retry()
          }}
          canEdit={canEdit}
          user={user}
          today={today}
        />
        {formDialog}
      </>
    )
  }

  // Both sources have to be there before the list may call itself empty. Until then the table
  // stands without rows and with the loading text, even if some projects have already arrived.
  const areKnown = Boolean(figures) && !loading
  // Gives false to those who can't edit, so neither the page header nor the empty card shows a
  // button.
  const newButton = (testId: string, look: string) =>
    canEdit && (
      <button type="button" data-testid={testId} onClick={() => setForm({})} className={look}>
        <Plus aria-hidden className="size-4" />
        {projectText(lang, 'new')}
      </button>
    )
  // The empty card and the table exclude each other: with everything known, zero rows give the
  // card and one row gives the table. A filter that leaves nothing keeps the table and says that
  // nothing matches.
  return (
    <div data-testid="projects-panel">
      <ListPage
        id="prj"
        title={projectText(lang, 'title')}
        subtitle={projectText(lang, 'hint')}
        actions={newButton('prj-new', primaryBtnCls)}
        figures={
          rows.length > 0 && (
            <PortfolioDashboard
              rows={rows}
              upcoming={figures?.upcoming ?? NOTHING.upcoming}
              today={today}
              onOpen={setOpenId}
            />
          )
        }
        onRetry={onRetry ?? (failed && !figures ? retry : undefined)}
      >
        {areKnown && rows.length === 0 && (
          <EmptyCard
            testId="prj-empty"
            text={projectText(lang, 'none')}
            action={newButton('prj-first', secondaryBtnCls)}
          />
        )}
        {(!areKnown || rows.length > 0) && (
          <ReportTable
            id="prj-table"
            title={projectText(lang, 'title')}
            exportName="projects"
            columns={columns}
            rows={areKnown ? filtered : []}
            period={range}
            filters={[
              [projectText(lang, 'customer'), bar.party],
              [t('search'), bar.q],
            ]}
            empty={areKnown ? reportText(lang, 'no_match') : t('ss_loading')}
            rowTestId="prj-row"
            rowProps={({ health }) => ({ 'data-health': health })}
            onRowClick={({ id }) => setOpenId(id)}
            toolbar={
              <FilterBar {...bar} partyLabel={projectText(lang, 'customer')} placeholder={projectText(lang, 'name')} />
            }
          />
        )}
      </ListPage>
      {formDialog}
    </div>
  )
}

const portfolioColumns = (lang: Lang): ReportColumn<PortfolioRow>[] => {
  const label = (key: Parameters<typeof projectText>[1]) => projectText(lang, key)
  // Null means that there is no percentage and becomes a dash, while 0 is a real value and reads
  // 0%.
  const percent = (value: number | null) => (value === null ? '—' : `${value}%`)
  return [
    { key: 'code', label: label('code'), ltr: true, card: 'plain' },
    { key: 'name', label: label('name'), strong: true, card: 'name' },
    statusColumn(PROJECT_STATUSES, lang, ({ project }) => project.status),
    {
      key: 'budget',
      label: label('budget'),
      type: 'money',
      total: 'sum',
      // The amounts lie inside financials and not under the column's own key, so the column has to
      // be told where to find them.
      value: ({ financials }) => financials.budget,
    },
    {
      key: 'cost',
      label: label('cost'),
      type: 'money',
      total: 'sum',
      card: 'figure',
      value: ({ financials }) => financials.cost,
    },
    {
      key: 'used',
      label: label('used'),
      type: 'pct',
      // The value stays a plain number or null, and render puts the percent sign or the dash on
      // screen.
      value: ({ financials }) => financials.usedPct,
      render: ({ financials }) => percent(financials.usedPct),
    },
    {
      key: 'progress',
      label: label('progress'),
      type: 'pct',
      value: ({ schedule }) => schedule.progress,
      render: ({ schedule }) => percent(schedule.progress),
    },
    {
      key: 'health',
      label: label('health'),
      // The same wording as on the badge, given as plain text beside the rendered element.
      text: ({ health }) => PROJECT_HEALTH[health][lang],
      render: ({ health }) => <Badge tone={PROJECT_HEALTH[health].tone} text={PROJECT_HEALTH[health][lang]} />,
    },
  ]
}
