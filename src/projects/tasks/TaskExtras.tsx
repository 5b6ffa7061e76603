import { Plus, X } from 'lucide-react'
import { type ReactNode, useContext } from 'react'
import type { ProjectTask } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { StepButton } from '../../foundation/forms/StepButton'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { DialogContext } from '../../foundation/kit/dialogs/dialogs'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { subtaskProgress } from './taskRules'
import { taskText } from './texts'
import { tickPatch } from './tickPatch'
import { useNextLine } from './useNextLine'

/** The rows of one task, in the order in which they were written. */
const rowsOf = ({ project_id, id }: ProjectTask) => ({ ascending: true, where: { project_id, task_id: id } })

interface TaskLinkProps {
  task: ProjectTask
  onOpen: (id: string) => void
  testId?: string
  className: string
  children: ReactNode
}

/** Opens another task in the panel, which would lose a comment that was begun. */
export function TaskLink({ task, onOpen, testId, className, children }: TaskLinkProps) {
  const dialog = useContext(DialogContext)
  return (
    <button
      type="button"
      data-testid={testId}
      onClick={() => confirmDiscard(dialog ?? undefined) && onOpen(task.id)}
      className={`cursor-pointer hover:underline ${className}`}
    >
      {children}
    </button>
  )
}

interface SubtasksProps {
  task: ProjectTask
  kids: ProjectTask[]
  source: Pick<TableSource<'project_tasks'>, 'insertRow' | 'updateRow'>
  editable: boolean
  onOpenTask: (id: string) => void
}

export function TaskSubtasks({ task, kids, source, editable, onOpenTask }: SubtasksProps) {
  const { lang } = useLanguage()
  const { has, done, total } = subtaskProgress(task, kids)
  const add = (title: string) => {
    const { id: parent_id, project_id, assignee, due_date } = task
    return source.insertRow({ project_id, parent_id, title, assignee, due_date })
  }
  return (
    <Section testId="task-panel-subtasks" title={taskText(lang, 'subtasks_of')} count={has ? `${done}/${total}` : null}>
      {kids.map(kid => (
        <li key={kid.id} className="flex items-center gap-2 py-1">
          <input
            type="checkbox"
            aria-label={kid.title}
            checked={kid.status === 'done'}
            disabled={!editable || kid.status === 'cancelled'}
            onChange={() => source.updateRow(kid.id, tickPatch(kid))}
            className="size-4 shrink-0 accent-emerald-700 pointer-coarse:size-5"
          />
          <TaskLink
            task={kid}
            onOpen={onOpenTask}
            className={`min-w-0 grow text-start text-sm hover:text-brand pointer-coarse:min-h-9 ${kid.status === 'open' ? '' : 'text-slate-500 line-through'}`}
          >
            <bdi>{kid.title}</bdi>
          </TaskLink>
          <bdi className="shrink-0 text-slate-600 text-xs">{kid.assignee}</bdi>
        </li>
      ))}
      {editable && (
        <AddLine input="task-sub-input" button="task-sub-add" placeholder={taskText(lang, 'new_subtask')} onAdd={add} />
      )}
    </Section>
  )
}

export function TaskChecklist({ task, editable }: { task: ProjectTask; editable: boolean }) {
  const { lang } = useLanguage()
  const { rows, insertRow, updateRow, deleteRow } = useOptionalTenantTable('project_task_checklist', rowsOf(task))
  const items = [...rows].sort((a, b) => a.sort_order - b.sort_order)
  const ticked = items.filter(({ done }) => done).length
  const add = (item: string) =>
    insertRow({ project_id: task.project_id, task_id: task.id, item, sort_order: rows.length + 1 })
  return (
    <Section
      testId="task-panel-checklist"
      title={taskText(lang, 'checklist')}
      count={items.length > 0 ? `${ticked}/${items.length}` : null}
    >
      {items.map(({ id, item, done }) => (
        <li key={id} className="flex items-center gap-2 py-1 text-sm">
          <label className="flex min-w-0 grow cursor-pointer items-center gap-2 pointer-coarse:min-h-9">
            <input
              type="checkbox"
              checked={done}
              disabled={!editable}
              onChange={() => updateRow(id, { done: !done })}
              className="size-4 shrink-0 accent-emerald-700 pointer-coarse:size-5"
            />
            <bdi className={done ? 'text-slate-500 line-through' : ''}>{item}</bdi>
          </label>
          {editable && (
            <StepButton
              name={`${taskText(lang, 'remove')}: ${item}`}
              onStep={() => deleteRow(id)}
              look={`${iconBtnCls} size-7!`}
            >
              <X aria-hidden className="size-4" />
            </StepButton>
          )}
        </li>
      ))}
      {editable && (
        <AddLine
          input="task-check-input"
          button="task-check-add"
          placeholder={taskText(lang, 'new_item')}
          onAdd={add}
        />
      )}
    </Section>
  )
}

interface CommentsProps {
  task: ProjectTask
  /** Also on a project that has ended. */
  canEdit: boolean
  user: string
}

export function TaskComments({ task, canEdit, user }: CommentsProps) {
  const { lang } = useLanguage()
  const { rows, insertRow } = useOptionalTenantTable('project_task_comments', rowsOf(task))
  const say = (body: string) => insertRow({ project_id: task.project_id, task_id: task.id, author: user, body })
  return (
    <Section testId="task-panel-comments" title={taskText(lang, 'comments')} count={String(rows.length)}>
      {rows.map(({ id, author, created_at, body }) => (
        <li key={id} className="border-slate-100 border-b py-2 text-sm last-of-type:border-0">
          <span className="text-slate-600 text-xs">
            <bdi>{shownPerson(author, lang)}</bdi> · <bdi dir="ltr">{riyadhTimestamp(created_at).slice(0, 16)}</bdi>
          </span>
          <p dir="auto" className="whitespace-pre-wrap [overflow-wrap:anywhere]">
            {body}
          </p>
        </li>
      ))}
      {canEdit && (
        <AddLine
          input="task-comment-input"
          button="task-comment-add"
          placeholder={taskText(lang, 'write_comment')}
          send={taskText(lang, 'send')}
          onAdd={say}
        />
      )}
    </Section>
  )
}

interface SectionProps {
  testId: string
  title: string
  count: string | null
  children: ReactNode
}

const Section = ({ testId, title, count, children }: SectionProps) => (
  <section data-testid={testId} className="border-slate-200 border-t py-4">
    <h3 className="mb-1 font-semibold text-slate-900 text-sm">
      {title} {count && <bdi dir="ltr">({count})</bdi>}
    </h3>
    <ul>{children}</ul>
  </section>
)

interface AddLineProps {
  input: string
  button: string
  placeholder: string
  /** The button's word, where the text can have several lines. */
  send?: string
  onAdd: (text: string) => Promise<unknown>
}

/** Adds a line to a section. What was typed stays until it is saved. */
function AddLine({ input, button, placeholder, send, onAdd }: AddLineProps) {
  const { lang } = useLanguage()
  const { text, setText, add } = useNextLine(onAdd)
  const field = {
    'data-testid': input,
    'aria-label': placeholder,
    placeholder,
    value: text,
    className: inputCls,
    onChange: ({ target }: { target: { value: string } }) => setText(target.value),
  }
  return (
    <li>
      <form className="mt-1 flex items-end gap-2" onSubmit={add}>
        {send ? <textarea rows={2} {...field} /> : <input {...field} />}
        <button
          type="submit"
          data-testid={button}
          aria-label={send ?? taskText(lang, 'add')}
          className={secondaryBtnCls}
        >
          {send ?? <Plus aria-hidden className="size-4" />}
        </button>
      </form>
    </li>
  )
}
