/*
 * Shows one project with its head, its key figures and its tasks in the view that is chosen. The
 * tasks are loaded here, for this project alone, and everything below works on that one source:
 * the figures count all tasks, while the list, board, Gantt and calendar get what the filter
 * leaves. Until the tasks arrive, the row handed in by the portfolio supplies the sums. Clicking a
 * figure opens a detail dialog, and a task chosen there or in a view opens the task panel. If the
 * table for time entries does not exist, a simple list replaces the views and their tabs.
 */
import { type ReactNode, useMemo, useState } from 'react'
import type { Project, ProjectTask } from '../foundation/backend/schema'
import { useTableExists } from '../foundation/backend/useOptionalTenantTable'
import { listState, useTenantTable } from '../foundation/backend/useTenantTable'
import { FigureRow } from '../foundation/dashboard/FigureRow'
import { type AnyDetail, KpiDetailModal } from '../foundation/dashboard/KpiDetailModal'
import { confirmDiscard } from '../foundation/forms/unsavedGuard'
import { Segments } from '../foundation/kit/Segments'
import { NotLoaded } from '../foundation/kit/screens/NotLoaded'
import { Outline } from '../foundation/kit/screens/Outline'
import { cardCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { formatRiyals } from '../foundation/text/numbers'
import { ProjectHead } from './ProjectHead'
import { type PortfolioRow, portfolioRow } from './portfolioRows'
import { isClosed, taskSums } from './projectFigures'
import { GanttView } from './tasks/GanttView'
import { ProjectCalendar } from './tasks/ProjectCalendar'
import { QuickTaskForm } from './tasks/QuickTaskForm'
import { RiskRegister } from './tasks/RiskRegister'
import { SimpleTaskList } from './tasks/SimpleTaskList'
import { TaskBoard } from './tasks/TaskBoard'
import { type ListOrder, TaskFilterBar } from './tasks/TaskFilterBar'
import { TaskList } from './tasks/TaskList'
import { TaskPanel } from './tasks/TaskPanel'
import { TaskTemplateBar } from './tasks/TaskTemplateBar'
import { TimeTrackingPanel } from './tasks/TimeTrackingPanel'
import { DEFAULT_TASK_FILTER, filterTasks, taskAssignees, tasksBehind } from './tasks/taskRules'
import { taskText } from './tasks/texts'
import { projectText } from './texts'

interface ProjectDetailProps {
  open: PortfolioRow
  canEdit: boolean
  user: string
  today: string
  onStatus: (status: Project['status']) => Promise<boolean>
  onEdit: () => void
  onBack: () => void
}

/**
 * Their order is the order of the tabs. Each name is also a key of taskText, which labels the tab,
 * and a key of the views below.
 */
const VIEWS = ['list', 'board', 'gantt', 'calendar', 'time', 'risks'] as const
/** Those that show what the filter leaves. */
const FILTERED: readonly View[] = ['list', 'board', 'gantt', 'calendar']
/**
 * Taken from VIEWS, so a name added there does not compile until the record of views has an entry
 * for it.
 */
type View = (typeof VIEWS)[number]

/** One project: what it costs, how far it is, and its tasks in several views. */
export function ProjectDetail({ open, canEdit, user, today, onStatus, onEdit, onBack }: ProjectDetailProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof projectText>[1]) => projectText(lang, key)
  const { project } = open
  // Has three outcomes: null while it is not yet known, which shows the outline, false for the
  // simple list, and true for the tabs and views.
  const boards = useTableExists('project_time_entries')
  // Compared with true, so the task list and the task panel do without the extension while the
  // answer is still unknown.
  const ext = useTableExists('project_task_comments') === true
  // The condition limits the rows to this project, which is why the counts and sums below need no
  // filter by project.
  const source = useTenantTable('project_tasks', {
    requirePhase: 'prj',
    ascending: true,
    where: { project_id: project.id },
  })
  const tasks = source.rows
  const { loading, onRetry } = listState(source)
  // No task is in hand, and that is because loading still runs or has failed. A reload with tasks
  // on screen is not pending, and neither is a project that has loaded and has no tasks.
  const pending = tasks.length === 0 && (loading || onRetry !== undefined)

  // The tabs change this only after confirmDiscard agrees, so unsaved input in the present view is
  // not dropped without asking.
  const [view, setView] = useState<View>('list')
  // Held here and not in a view, so the same filter goes along from the list to the board, the
  // Gantt chart and the calendar.
  const [filter, setFilter] = useState(DEFAULT_TASK_FILTER)
  // Grouping and sorting concern the list alone. The filter bar gets null in the other views.
  const [order, setOrder] = useState<ListOrder>({ groupBy: 'stage', sortKey: 'manual' })
  const [taskId, setTaskId] = useState<string | null>(null)
  const [detail, setDetail] = useState<AnyDetail | null>(null)

  // A closed project keeps its tasks as they are even for somebody who may edit. canEdit is passed
  // on beside it where the right itself counts, as in the head and the risk register.
  const editable = canEdit && !isClosed(project)
  // What the server summed stands there until the tasks do.
  const row = useMemo(
    () => (pending ? open : portfolioRow(project, open.financials.cost, taskSums(tasks, today), today)),
    [pending, open, project, tasks, today],
  )
  // Reckoned from all tasks and not from the filtered ones, so the key figures stay put while
  // somebody filters.
  const behind = useMemo(() => tasksBehind(tasks, today), [tasks, today])
  const assignees = useMemo(() => taskAssignees(tasks), [tasks])
  const shown = useMemo(() => filterTasks(tasks, filter, today), [tasks, filter, today])
  // Looked up among all tasks, so a panel stays open when the filter hides its task, and closes
  // when the task is gone from the source.
  const openTask = tasks.find(({ id }) => id === taskId)

  // Once the tasks are there, the schedule comes from them, so a change to a task shows in the
  // head and the figures at once. The cost is still the one the portfolio row brought, because
  // tasks don't determine it.
  const { financials, schedule } = row
  // The same five amounts fill the dialog of every money figure, so each one can be read beside
  // the others it depends on.
  const money = (['contract', 'budget', 'cost', 'remaining', 'margin'] as const).map(key => ({
    id: key,
    item: text(key),
    value: formatRiyals(financials[key]),
  }))
  // Called while rendering, it returns the click handler. Setting the state happens in the inner
  // function; done in the outer one, it would run during each render.
  const moneyDetail = (title: string, note?: string) => () =>
    setDetail({
      title,
      note,
      rows: money,
      cols: [
        { key: 'item', label: text('item') },
        { key: 'value', label: text('value'), ltr: true },
      ],
    })
  // Works like moneyDetail, with the tasks behind a count as rows. The dialog's rows have a
  // general type, hence the casts back to ProjectTask.
  const taskDetail = (title: string, rows: ProjectTask[]) => () =>
    setDetail({
      title,
      rows,
      cols: [
        { key: 'title', label: taskText(lang, 'task') },
        { key: 'status', label: taskText(lang, 'status'), text: one => taskText(lang, (one as ProjectTask).status) },
        { key: 'assignee', label: taskText(lang, 'assignee') },
        { key: 'due_date', label: taskText(lang, 'due'), type: 'date' },
      ],
      // Sets the id that openTask is looked up by, so a row leads from the dialog to the task's
      // panel.
      onRow: one => setTaskId((one as ProjectTask).id),
    })
  // The key serves both as the text to look up and as the end of the id, so budget gives
  // prj-budget. A warning is off unless asked for, as with a remaining amount below 0.
  const figure = (key: Parameters<typeof projectText>[1], value: string | number, warn = false) => ({
    id: `prj-${key}`,
    label: text(key),
    value,
    warn,
  })
  // What the list, the Gantt chart and the calendar share. Here tasks means the filtered ones, so
  // a view that needs the whole project takes it separately, as the list does with all.
  const filtered = { tasks: shown, source, editable, today, onOpenTask: setTaskId }
  // Functions and not elements, so the chosen view alone is built in a render.
  const views: Record<View, () => ReactNode> = {
    list: () => (
      <TaskList {...filtered} {...order} all={tasks} project={project} ext={ext}>
        {editable && <QuickTaskForm project={project} source={source} />}
      </TaskList>
    ),
    // With no tasks the template bar stands above the empty board, and with the first task it
    // moves below. For a closed project the bar is false and React leaves it out.
    board: () => {
      // By its key the template goes on with its tasks while it changes places.
      const parts = [
        <TaskBoard key="board" tasks={shown} all={tasks} source={source} editable={editable} onOpen={setTaskId} />,
        editable && <TaskTemplateBar key="template" project={project} source={source} today={today} tasks={tasks} />,
      ]
      // A plan that has begun comes first.
      return tasks.length > 0 ? parts : parts.reverse()
    },
    gantt: () => <GanttView {...filtered} project={project} />,
    calendar: () => <ProjectCalendar {...filtered} project={project} />,
    // Gets all tasks, because the filter bar is hidden in this view and a filter set elsewhere
    // would otherwise hide tasks unseen.
    time: () => <TimeTrackingPanel project={project} tasks={tasks} today={today} user={user} editable={editable} />,
    // Gets canEdit rather than editable, so closing the project does not by itself lock the
    // register.
    risks: () => <RiskRegister project={project} user={user} canEdit={canEdit} />,
  }

  // Until the tasks have loaded, the counts show a dash, since 0/0 would read as a result; with 3
  // of 8 done it becomes 3/8. Below the figures, a failed load shows the retry notice instead of
  // the outline. If tasks are already in hand, the notice stands above them and the view stays
  // usable.
  return (
    <div data-testid="prj-detail" className="grid grid-cols-1 gap-1.5">
      <ProjectHead row={row} today={today} canEdit={canEdit} onStatus={onStatus} onEdit={onEdit} onBack={onBack} />
      <div data-testid="prj-kpis">
        <FigureRow
          items={[
            { ...figure('budget', formatRiyals(financials.budget)), onClick: moneyDetail(text('budget')) },
            {
              ...figure('cost', formatRiyals(financials.cost)),
              onClick: moneyDetail(text('cost'), financials.linked ? text('bought') : undefined),
            },
            {
              ...figure('remaining', formatRiyals(financials.remaining), financials.remaining < 0),
              onClick: moneyDetail(text('remaining')),
            },
            { ...figure('margin', formatRiyals(financials.margin)), onClick: moneyDetail(text('margin')) },
            { ...figure('progress', `${schedule.progress}%`), onClick: taskDetail(text('progress'), behind.total) },
            {
              ...figure('tasks_done', pending ? '—' : `${behind.done.length}/${behind.total.length}`),
              onClick: taskDetail(text('tasks_done'), behind.done),
            },
            {
              ...figure('overdue', pending ? '—' : behind.overdue.length, behind.overdue.length > 0),
              onClick: taskDetail(text('overdue'), behind.overdue),
            },
            {
              ...figure('due_soon', pending ? '—' : behind.dueSoon.length),
              onClick: taskDetail(text('due_soon'), behind.dueSoon),
            },
          ]}
        />
      </div>

      {boards && (
        <div className="flex flex-wrap items-start gap-x-3 gap-y-1.5">
          <div data-testid="prj-tabs" className="min-w-0 max-w-full">
            <Segments
              options={VIEWS.map(key => ({ key, label: taskText(lang, key) }))}
              selected={view}
              onSelect={next => confirmDiscard() && setView(next)}
              testId="prj-tab"
            />
          </div>
          {FILTERED.includes(view) && (
            <div className="min-w-0 grow basis-80">
              <TaskFilterBar
                filter={filter}
                assignees={assignees}
                shown={shown.length}
                all={tasks.length}
                onFilter={setFilter}
                order={view === 'list' ? order : null}
                onOrder={setOrder}
              />
            </div>
          )}
        </div>
      )}
      {onRetry && <NotLoaded id="prj-tasks" onRetry={onRetry} />}
      {(pending || boards === null) && !onRetry && (
        <div className={cardCls}>
          <Outline />
        </div>
      )}
      {!pending && boards === false && (
        <>
          <SimpleTaskList tasks={tasks} source={source} editable={editable} />
          {editable && <QuickTaskForm project={project} source={source} />}
        </>
      )}
      {!pending && boards && views[view]()}

      <KpiDetailModal detail={detail} onClose={() => setDetail(null)} />
      {openTask && (
        <TaskPanel
          key={openTask.id}
          task={openTask}
          tasks={tasks}
          source={source}
          project={project}
          canEdit={canEdit}
          editable={editable}
          ext={ext}
          user={user}
          onClose={() => setTaskId(null)}
          onOpenTask={setTaskId}
        />
      )}
    </div>
  )
}
