import { ChevronDown } from 'lucide-react'
import { memo } from 'react'
import type { ProjectTask } from '../../foundation/backend/schema'
import { iconBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { PriorityChoice, StageChoice } from './TaskChoices'
import { PRIORITY_DOTS } from './taskLooks'
import { isOverdue, subtaskProgress, TASK_PRIORITIES, type TaskPatch, taskTags } from './taskRules'
import { taskText } from './texts'
import { tickPatch } from './tickPatch'

export const taskGridCls =
  'gap-x-3 px-3 py-1.5 md:grid md:grid-cols-[minmax(0,1fr)_8rem_4.5rem_6.5rem_7.5rem_7rem] md:items-center'

interface TaskRowProps {
  task: ProjectTask
  /** The sub-tasks that the filter leaves. */
  kids?: ProjectTask[]
  /** All of them, which its progress counts. */
  parts?: ProjectTask[]
  /** Whether they stand below it. */
  open?: boolean
  onToggle?: (id: string) => void
  /** It stands below its parent. */
  sub?: boolean
  editable: boolean
  ext: boolean
  today: string
  onOpenTask: (id: string) => void
  onPatch: (id: string, patch: TaskPatch) => Promise<boolean>
}

/** A task in the list. Thousands stand there, and only those that changed are drawn again. */
export const TaskRow = memo(function TaskRow(props: TaskRowProps) {
  const { task, kids, parts, open = false, onToggle, sub = false, ...shared } = props
  const { editable, ext, today, onOpenTask, onPatch } = shared
  const { lang } = useLanguage()
  const { id, title, assignee, due_date, status } = task
  const { has, done, total, progress } = subtaskProgress(task, parts)
  const patch = (changes: TaskPatch) => onPatch(id, changes)
  const late = isOverdue(task, today)

  return (
    <>
      <div
        data-testid="prj-task"
        data-task={id}
        data-record
        className={`${taskGridCls} border-slate-100 border-t text-sm hover:bg-slate-50/60 ${sub ? 'bg-slate-50/60 ps-10' : ''}`}
      >
        <div className="flex min-w-0 items-center gap-2">
          {ext && !sub && (
            <button
              type="button"
              aria-expanded={open}
              aria-label={taskText(lang, 'subtasks_of')}
              onClick={() => onToggle?.(id)}
              className={`${iconBtnCls} size-6! pointer-coarse:size-9! ${kids ? '' : 'invisible'}`}
            >
              <ChevronDown
                aria-hidden
                className={`size-4 transition-transform ${open ? '' : 'ltr:-rotate-90 rtl:rotate-90'}`}
              />
            </button>
          )}
          <input
            type="checkbox"
            data-testid={`prj-check-${id}`}
            aria-label={`${taskText(lang, 'mark_done')}: ${title}`}
            checked={status === 'done'}
            disabled={!editable || status === 'cancelled'}
            onChange={() => patch(tickPatch(task))}
            className="size-4 shrink-0 cursor-pointer accent-emerald-700 pointer-coarse:size-5"
          />
          <span
            title={TASK_PRIORITIES[task.priority][lang]}
            className={`size-2 shrink-0 rounded-full ${PRIORITY_DOTS[task.priority]}`}
          />
          <button
            type="button"
            data-testid={`prj-open-${id}`}
            onClick={() => onOpenTask(id)}
            className={`min-w-0 cursor-pointer truncate text-start font-medium hover:text-brand hover:underline pointer-coarse:min-h-9 ${status === 'open' ? 'text-slate-900' : 'text-slate-500 line-through'}`}
          >
            <bdi>{title}</bdi>
          </button>
          {has && (
            <bdi dir="ltr" className="shrink-0 text-slate-600 text-xs">
              {done}/{total}
            </bdi>
          )}
          {taskTags(task)
            .slice(0, 2)
            .map((tag, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a tag can stand there twice
              <span key={at} className="shrink-0 rounded bg-slate-100 px-1.5 text-slate-700 text-xs max-xl:hidden">
                {tag}
              </span>
            ))}
        </div>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1 max-md:ps-8 md:contents">
          <span className={`min-w-0 truncate text-slate-700 ${assignee ? '' : 'max-md:hidden'}`}>
            {assignee ? <bdi>{assignee}</bdi> : '—'}
          </span>
          <bdi dir="ltr" className={`whitespace-nowrap ${late ? 'font-medium text-rose-700' : 'text-slate-700'}`}>
            {due_date ? due_date.slice(5, 10) : '—'}
            {late && ' !'}
          </bdi>
          <span className="grid max-md:hidden">
            <PriorityChoice testId={`prj-pr-${id}`} task={task} disabled={!editable} onPatch={patch} />
          </span>
          <StageChoice testId={`prj-stage-${id}`} task={task} disabled={!editable} onPatch={patch} />
          <ProgressBar percent={progress} />
        </div>
      </div>
      {ext && open && kids?.map(kid => <TaskRow key={kid.id} {...shared} task={kid} sub />)}
    </>
  )
})

export const ProgressBar = ({ percent }: { percent: number }) => (
  <span className="flex items-center gap-2 md:min-w-16">
    <span className="h-1.5 min-w-6 grow max-md:hidden overflow-hidden rounded-full bg-slate-200">
      <span className="block h-full rounded-full bg-brand" style={{ width: `${percent}%` }} />
    </span>
    <bdi dir="ltr" className="w-9 shrink-0 text-end text-slate-700 text-xs">
      {percent}%
    </bdi>
  </span>
)
