import { ArrowLeft, ArrowRight, Pencil } from 'lucide-react'
import { memo, useCallback, useMemo, useState } from 'react'
import type { ProjectTask } from '../../foundation/backend/schema'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { StepButton } from '../../foundation/forms/StepButton'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Badge } from '../../foundation/kit/Badge'
import { iconBtnCls } from '../../foundation/kit/theme'
import { useGrowing } from '../../foundation/lists/pages/useGrowing'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { boardColumns, highWip, STAGE_KEYS } from './boardColumns'
import { planTask } from './planTask'
import { TaskPlanEditor } from './TaskPlanEditor'
import { TASK_PRIORITIES, TASK_STAGES, type TaskStage, taskStageOf, taskStagePatch } from './taskRules'
import { taskText } from './texts'
import { carryTask, useTaskDrop } from './useTaskDrop'

interface TaskBoardProps {
  /** Those that the filter leaves. */
  tasks: ProjectTask[]
  /** All of the project: what a task can wait for. */
  all: ProjectTask[]
  source: Pick<TableSource<'project_tasks'>, 'updateRow' | 'changeRow'>
  editable: boolean
  onOpen: (id: string) => void
}

/** The tasks of a project by their stages. Cards are dragged from one to the next, or moved by their arrows. */
export function TaskBoard({ tasks, all, source, editable, onOpen }: TaskBoardProps) {
  const columns = useMemo(() => boardColumns(tasks), [tasks])
  const busy = useMemo(() => highWip(all), [all])
  const [editing, setEditing] = useState('')
  const { updateRow } = source

  const move = useCallback(
    (task: ProjectTask, stage: TaskStage) => {
      if (taskStageOf(task) !== stage) updateRow(task.id, taskStagePatch(task, stage))
    },
    [updateRow],
  )
  const edit = useCallback((id: string) => {
    // Another plan closes with what was typed into it.
    if (confirmDiscard()) setEditing(open => (open === id ? '' : id))
  }, [])

  return (
    <div data-testid="brd-board" className="grid grid-cols-1 gap-2 lg:min-h-80 lg:grid-cols-4">
      {columns.map(column => (
        <Column
          key={column.stage}
          {...column}
          busy={busy}
          editing={editing}
          editable={editable}
          onOpen={onOpen}
          onMove={move}
          onEdit={edit}
          onDropped={id => {
            const task = tasks.find(one => one.id === id)
            if (task) move(task, column.stage)
          }}
          editor={task => (
            <TaskPlanEditor
              task={task}
              tasks={all}
              onSave={change => source.changeRow(() => planTask(task.id, change))}
              onClose={() => setEditing('')}
            />
          )}
        />
      ))}
    </div>
  )
}

interface CardActions {
  editable: boolean
  onOpen: (id: string) => void
  onMove: (task: ProjectTask, stage: TaskStage) => void
  onEdit: (id: string) => void
}

interface ColumnProps extends CardActions {
  stage: TaskStage
  tasks: ProjectTask[]
  busy: Set<string>
  /** The task whose plan is open. */
  editing: string
  editor: (task: ProjectTask) => React.ReactNode
  onDropped: (id: string) => void
}

function Column({ stage, tasks, busy, editing, editor, onDropped, ...actions }: ColumnProps) {
  const { lang } = useLanguage()
  const [shown, end] = useGrowing(25)
  const { over, target } = useTaskDrop(actions.editable, onDropped)

  return (
    <section
      data-testid={`brd-col-${stage}`}
      aria-label={TASK_STAGES[stage][lang]}
      {...target}
      className={`grid min-w-0 grid-cols-1 content-start gap-2 rounded-xl border p-2 ${over ? 'border-brand bg-brand-tint' : 'border-slate-200 bg-slate-100/60'}`}
    >
      <h3 className="flex items-center gap-2 px-1 text-sm">
        <StatusBadge of={TASK_STAGES} status={stage} />
        <span className="text-slate-600">{tasks.length}</span>
      </h3>
      {tasks.slice(0, shown).map(task => (
        <div key={task.id} className="min-w-0 rounded-lg border border-slate-200 bg-white shadow-xs">
          <Card {...actions} task={task} stage={stage} busy={stage !== 'done' && busy.has(task.assignee ?? '')} />
          {editing === task.id && editor(task)}
        </div>
      ))}
      {tasks.length > shown && <div ref={end} className="h-24" />}
    </section>
  )
}

interface CardProps extends CardActions {
  task: ProjectTask
  stage: TaskStage
  busy: boolean
}

const Card = memo(function Card({ task, stage, busy, editable, onOpen, onMove, onEdit }: CardProps) {
  const { lang, dir } = useLanguage()
  const { id, title, assignee, due_date } = task
  const place = STAGE_KEYS.indexOf(stage)
  const [Back, Forward] = dir === 'rtl' ? [ArrowRight, ArrowLeft] : [ArrowLeft, ArrowRight]

  const arrow = (name: 'back' | 'fwd', to: TaskStage | undefined, Icon: typeof Back) =>
    to && (
      <StepButton
        testId={`brd-${name}-${id}`}
        title={TASK_STAGES[to][lang]}
        aria-label={`${title}: ${TASK_STAGES[to][lang]}`}
        onStep={() => onMove(task, to)}
        look={iconBtnCls}
      >
        <Icon aria-hidden className="size-4" />
      </StepButton>
    )

  return (
    <article
      data-testid={`brd-card-${id}`}
      data-record
      draggable={editable}
      onDragStart={carryTask(id)}
      className={`grid gap-1 p-2.5 text-sm ${editable ? 'cursor-grab' : ''}`}
    >
      <button
        type="button"
        data-testid={`brd-open-${id}`}
        onClick={() => onOpen(id)}
        className="min-w-0 cursor-pointer text-start font-medium text-slate-900 [overflow-wrap:anywhere] hover:text-brand hover:underline"
      >
        <bdi>{title}</bdi>
      </button>
      <span className="flex flex-wrap items-center gap-x-2 gap-y-1 text-slate-600 text-xs">
        <StatusBadge of={TASK_PRIORITIES} status={task.priority} />
        {assignee && <bdi>{assignee}</bdi>}
        {due_date && <bdi dir="ltr">{due_date}</bdi>}
        {busy && <Badge tone="risk" text={taskText(lang, 'high_wip')} />}
      </span>
      {editable && (
        <span className="-mx-1 -mb-1 flex items-center">
          {arrow('back', STAGE_KEYS[place - 1], Back)}
          {arrow('fwd', STAGE_KEYS[place + 1], Forward)}
          <button
            type="button"
            data-testid={`brd-edit-${id}`}
            title={taskText(lang, 'plan')}
            aria-label={`${taskText(lang, 'plan')}: ${title}`}
            onClick={() => onEdit(id)}
            className={`${iconBtnCls} ms-auto`}
          >
            <Pencil aria-hidden className="size-4" />
          </button>
        </span>
      )}
    </article>
  )
})
