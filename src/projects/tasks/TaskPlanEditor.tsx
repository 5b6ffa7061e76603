import { X } from 'lucide-react'
import { useMemo, useState } from 'react'
import { changedFields } from '../../foundation/backend/changedFields'
import type { ProjectTask } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { PriorityChoice } from './TaskChoices'
import { type TaskPatch, taskIssues } from './taskRules'
import { TASK_ISSUE_TEXTS, type TaskTextKey, taskText } from './texts'

interface TaskPlanEditorProps {
  task: ProjectTask
  /** All of the project. */
  tasks: ProjectTask[]
  onSave: (patch: TaskPatch) => Promise<boolean>
  onClose: () => void
}

/** The fields of a plan as they are typed. */
const planOf = (task: ProjectTask) => ({
  start_date: task.start_date ?? '',
  due_date: task.due_date ?? '',
  priority: task.priority,
  estimated_hours: String(task.estimated_hours ?? ''),
  assignee: task.assignee ?? '',
  depends_on: task.depends_on,
})

const stored = ({ start_date, due_date, estimated_hours, assignee, ...others }: ReturnType<typeof planOf>) => ({
  ...others,
  start_date: start_date || null,
  due_date: due_date || null,
  estimated_hours: estimated_hours ? Number(estimated_hours) : null,
  assignee: assignee.trim() || null,
})

/** Plans a task under its card. Only what was changed here is saved: colleagues may have changed the rest meanwhile. */
export function TaskPlanEditor({ task, tasks, onSave, onClose }: TaskPlanEditorProps) {
  const { lang } = useLanguage()
  const text = (key: TaskTextKey) => taskText(lang, key)
  const [before] = useState(() => planOf(task))
  const [plan, setPlan] = useState(before)
  const enter = (changes: Partial<typeof plan>) => setPlan(latest => ({ ...latest, ...changes }))

  const titles = useMemo(() => new Map(tasks.map(({ id, title }) => [id, title])), [tasks])
  const find = useMemo(() => {
    const others = tasks.filter(({ id, status }) => id !== task.id && status !== 'cancelled')
    const free = others.filter(({ id }) => !plan.depends_on.includes(id))
    // Several can bear the same title.
    return findAmong(
      free.map(({ id, title, due_date }) => ({ value: id, label: [title, due_date].filter(Boolean).join(' · ') })),
    )
  }, [tasks, task.id, plan.depends_on])

  const patch = changedFields(stored(before), stored(plan))
  const check = () => {
    const issue = taskIssues({ ...task, ...patch }, tasks)
    return issue && TASK_ISSUE_TEXTS[issue][lang]
  }

  return (
    <Form
      id="brd-plan"
      data-testid={`brd-plan-${task.id}`}
      saveTestId={`brd-plan-save-${task.id}`}
      minor
      recordName={task.title}
      check={check}
      onSave={() => onSave(patch)}
      onClose={onClose}
      className="border-slate-200 border-t p-2.5"
    >
      <FieldLabel label={text('start')}>
        <DateInput value={plan.start_date} onChange={({ target }) => enter({ start_date: target.value })} />
      </FieldLabel>
      <FieldLabel label={text('due_date')}>
        <DateInput value={plan.due_date} onChange={({ target }) => enter({ due_date: target.value })} />
      </FieldLabel>
      <div className="grid grid-cols-2 gap-x-2">
        <FieldLabel label={text('priority')}>
          <PriorityChoice
            testId={`brd-priority-${task.id}`}
            task={{ ...task, priority: plan.priority }}
            disabled={false}
            onPatch={({ priority = plan.priority }) => enter({ priority })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={text('est_hours')}>
          <AmountInput value={plan.estimated_hours} onText={estimated_hours => enter({ estimated_hours })} />
        </FieldLabel>
      </div>
      <FieldLabel label={text('assignee')}>
        <input
          value={plan.assignee}
          onChange={({ target }) => enter({ assignee: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={text('depends_on')}>
        <FindInput
          data-testid={`brd-deps-${task.id}`}
          placeholder={text('add_dependency')}
          value=""
          find={find}
          onFound={id => id && enter({ depends_on: [...plan.depends_on, id] })}
        />
      </FieldLabel>
      <ul className="-mt-2 mb-3 text-sm">
        {plan.depends_on.map(
          id =>
            // Deleted tasks stay in the list, where nobody waits for them any more.
            titles.has(id) && (
              <li key={id} className="flex items-center gap-1">
                <bdi className="min-w-0 grow truncate">{titles.get(id)}</bdi>
                <button
                  type="button"
                  aria-label={`${text('remove')}: ${titles.get(id)}`}
                  onClick={() => enter({ depends_on: plan.depends_on.filter(one => one !== id) })}
                  className={`${iconBtnCls} size-7!`}
                >
                  <X aria-hidden className="size-4" />
                </button>
              </li>
            ),
        )}
      </ul>
    </Form>
  )
}
