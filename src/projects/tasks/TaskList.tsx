import { ChevronDown } from 'lucide-react'
import { type ReactNode, useCallback, useMemo, useState } from 'react'
import type { Project, ProjectTask } from '../../foundation/backend/schema'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { formText } from '../../foundation/forms/formTexts'
import { useDirtyForm } from '../../foundation/forms/unsavedGuard'
import { showToast, tellSaved } from '../../foundation/kit/notices/toasts'
import { cardCls, compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useGrowing } from '../../foundation/lists/pages/useGrowing'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { TaskRow, taskGridCls } from './TaskRow'
import {
  DUE_BUCKETS,
  groupTasks,
  sortTasks,
  splitSubtasks,
  TASK_PRIORITIES,
  TASK_STAGES,
  type TaskGroup,
  type TaskGrouping,
  type TaskOrder,
  type TaskPatch,
  type TaskPriority,
  type TaskStage,
  type TaskTree,
  taskStagePatch,
  UNASSIGNED,
} from './taskRules'
import { type TaskTextKey, taskText } from './texts'
import { useNextLine } from './useNextLine'

interface TaskListProps {
  project: Project
  /** Those that the filter leaves. */
  tasks: ProjectTask[]
  /** All of the project: a parent is as far as all its sub-tasks. */
  all: ProjectTask[]
  source: Pick<TableSource<'project_tasks'>, 'insertRow' | 'updateRow'>
  editable: boolean
  today: string
  groupBy: TaskGrouping
  sortKey: TaskOrder
  /** Whether tasks can have sub-tasks here. */
  ext: boolean
  onOpenTask: (id: string) => void
  children?: ReactNode
}

const COLUMNS: TaskTextKey[] = ['task', 'assignee', 'due', 'priority', 'stage', 'progress']

/** The tasks of a project in groups, each of which takes new ones. */
export function TaskList(props: TaskListProps) {
  const { project, tasks, all, source, groupBy, sortKey, today, children, ...rows } = props
  const { lang } = useLanguage()
  const { tops, kids } = useMemo(() => splitSubtasks(tasks), [tasks])
  const parts = useMemo(() => splitSubtasks(all).kids, [all])
  const groups = useMemo(() => groupTasks(sortTasks(tops, sortKey), groupBy, today), [tops, sortKey, groupBy, today])

  async function add(title: string, group: string) {
    const start = { project_id: project.id, title, ...newTaskOf(groupBy, group) }
    const saved = await source.insertRow(start)
    // The filter can hide it.
    if (saved) tellSaved(title)
    else showToast(`⚠️ ${taskText(lang, 'not_added')}`)
    return Boolean(saved)
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <div className={`${cardCls} overflow-clip`}>
        <div className={`${taskGridCls} border-slate-200 border-b bg-slate-50 text-slate-600 text-xs max-md:hidden`}>
          {COLUMNS.map(key => (
            <span key={key} className={key === 'task' ? 'ps-8' : ''}>
              {taskText(lang, key)}
            </span>
          ))}
        </div>
        {tops.length === 0 && (
          <p data-testid="prj-list-empty" className="px-4 py-6 text-center text-slate-600 text-sm">
            {taskText(lang, 'none_in_view')}
          </p>
        )}
        {groups.map(group => (
          <Group
            key={`${groupBy} ${group.key}`}
            group={group}
            label={groupBy === 'none' ? null : groupLabel(groupBy, group.key, lang)}
            kids={kids}
            parts={parts}
            today={today}
            onPatch={source.updateRow}
            onAdd={title => add(title, group.key)}
            {...rows}
          />
        ))}
      </div>
      {children}
    </div>
  )
}

/** What a task has that was added to a group. */
function newTaskOf(groupBy: TaskGrouping, group: string): TaskPatch {
  if (groupBy === 'stage') return taskStagePatch({ progress: 0 }, group as TaskStage)
  if (groupBy === 'priority') return { priority: group as TaskPriority }
  return groupBy === 'assignee' && group !== UNASSIGNED ? { assignee: group } : {}
}

function groupLabel(groupBy: TaskGrouping, key: string, lang: Lang): string {
  if (key === UNASSIGNED) return taskText(lang, 'unassigned')
  const labels: Record<string, { ar: string; en: string }> =
    { stage: TASK_STAGES, priority: TASK_PRIORITIES, due: DUE_BUCKETS, assignee: {}, none: {} }[groupBy] ?? {}
  return labels[key]?.[lang] ?? key
}

interface GroupProps extends Pick<TaskListProps, 'editable' | 'today' | 'ext' | 'onOpenTask'> {
  group: TaskGroup
  /** None where the list has only one. */
  label: string | null
  kids: TaskTree['kids']
  parts: TaskTree['kids']
  onPatch: (id: string, patch: TaskPatch) => Promise<boolean>
  onAdd: (title: string) => Promise<boolean>
}

function Group({ group, label, kids, parts, onAdd, ...row }: GroupProps) {
  const [folded, setFolded] = useState(false)
  const [unfolded, setUnfolded] = useState<Record<string, boolean>>({})
  const [shown, end] = useGrowing(40)
  const { key, tasks } = group
  const toggle = useCallback((id: string) => setUnfolded(before => ({ ...before, [id]: !before[id] })), [])

  return (
    <section
      data-testid={`prj-group-${key}`}
      className="flex flex-wrap items-center border-slate-200 not-last:border-b"
    >
      {label !== null && (
        // A group without tasks takes one line, with the field for its first one.
        <h3 className={tasks.length > 0 || folded ? 'w-full' : ''}>
          <button
            type="button"
            aria-expanded={!folded}
            onClick={() => setFolded(!folded)}
            className="flex w-full cursor-pointer items-center gap-2 px-3 py-1.5 text-start font-semibold text-slate-900 text-sm hover:bg-slate-50 focus-visible:-outline-offset-2 pointer-coarse:min-h-11"
          >
            <ChevronDown
              aria-hidden
              className={`size-4 text-slate-500 transition-transform ${folded ? 'ltr:-rotate-90 rtl:rotate-90' : ''}`}
            />
            <bdi>{label}</bdi>
            <span className="rounded-full bg-slate-100 px-2 font-normal text-slate-600 text-xs leading-5">
              {tasks.length}
            </span>
          </button>
        </h3>
      )}
      {!folded && tasks.length > 0 && (
        <div className="w-full min-w-0">
          {tasks.slice(0, shown).map(task => (
            <TaskRow
              key={task.id}
              {...row}
              task={task}
              kids={kids.get(task.id)}
              parts={parts.get(task.id)}
              open={unfolded[task.id] ?? false}
              onToggle={toggle}
            />
          ))}
          {tasks.length > shown && <div ref={end} className="h-24" />}
        </div>
      )}
      {!folded && row.editable && <QuickAdd id={key} onAdd={onAdd} />}
    </section>
  )
}

function QuickAdd({ id, onAdd }: { id: string; onAdd: (title: string) => Promise<boolean> }) {
  const { lang } = useLanguage()
  const { text: title, setText: setTitle, add } = useNextLine(onAdd)
  useDirtyForm(Boolean(title.trim()), formText(lang, 'unsaved'))

  return (
    <form className="flex min-w-0 grow basis-48 gap-2 px-3 py-0.5" onSubmit={add}>
      <input
        data-testid={`prj-quick-${id}`}
        aria-label={taskText(lang, 'quick_add')}
        placeholder={taskText(lang, 'quick_add')}
        value={title}
        onChange={({ target }) => setTitle(target.value)}
        className={`${inputCls} border-transparent! bg-transparent! py-1! hover:border-slate-300! focus:border-brand!`}
      />
      {title.trim() && (
        <button type="submit" className={`${secondaryBtnCls} ${compactBtnCls}`}>
          {taskText(lang, 'add')}
        </button>
      )}
    </form>
  )
}
