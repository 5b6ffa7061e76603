import { X } from 'lucide-react'
import { useMemo, useState } from 'react'
import { changedFields } from '../../foundation/backend/changedFields'
import type { ProjectTask } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FindInput } from '../../foundation/forms/FindInput'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { formText } from '../../foundation/forms/formTexts'
import { useDirtyForm } from '../../foundation/forms/unsavedGuard'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { ColleagueInput } from '../../foundation/records/ColleagueInput'
import { useLanguage } from '../../foundation/text/language'
import { findTasks } from './findTasks'
import type { PlanChange } from './planTask'
import { PriorityChoice } from './TaskChoices'
import { taskIssues } from './taskRules'
import { TASK_ISSUE_TEXTS, type TaskTextKey, taskText } from './texts'

interface TaskPlanEditorProps {
  task: ProjectTask
  /** All of the project. */
  tasks: ProjectTask[]
  onSave: (change: PlanChange) => Promise<unknown>
  onClose: () => void
}

/** The fields of a plan as they are typed. */
const planOf = (task: ProjectTask) => ({
  start_date: task.start_date ?? '',
  due_date: task.due_date ?? '',
  priority: task.priority,
  estimated_hours: String(task.estimated_hours ?? ''),
  assignee: task.assignee ?? '',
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
  // What it waits for from now on, by id, and what no longer.
  const [links, setLinks] = useState<Record<string, boolean>>({})
  const linked = (waits: boolean) => Object.keys(links).filter(id => links[id] === waits)
  useDirtyForm(Object.keys(links).length > 0, formText(lang, 'unsaved'))
  const depends_on = useMemo(
    () => [...new Set([...task.depends_on, ...Object.keys(links)])].filter(id => links[id] ?? true),
    [task.depends_on, links],
  )

  const titles = useMemo(() => new Map(tasks.map(({ id, title }) => [id, title])), [tasks])
  const find = useMemo(() => {
    const others = tasks.filter(({ id, status }) => id !== task.id && status !== 'cancelled')
    return findTasks(others.filter(({ id }) => !depends_on.includes(id)))
  }, [tasks, task.id, depends_on])

  const fields = changedFields(stored(before), stored(plan))
  const check = () => {
    const issue = taskIssues({ ...task, ...fields, depends_on }, tasks)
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
      onSave={() => onSave({ fields, awaits: linked(true), frees: linked(false) })}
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
        <ColleagueInput value={plan.assignee} onText={assignee => enter({ assignee })} />
      </FieldLabel>
      <FieldLabel label={text('depends_on')}>
        <FindInput
          data-testid={`brd-deps-${task.id}`}
          placeholder={text('add_dependency')}
          value=""
          find={find}
          onFound={id => id && setLinks({ ...links, [id]: true })}
        />
      </FieldLabel>
      <ul className="-mt-2 mb-3 text-sm">
        {depends_on.map(
          id =>
            // Deleted tasks stay in the list, where nobody waits for them any more.
            titles.has(id) && (
              <li key={id} className="flex items-center gap-1">
                <bdi className="min-w-0 grow truncate">{titles.get(id)}</bdi>
                <button
                  type="button"
                  aria-label={`${text('remove')}: ${titles.get(id)}`}
                  onClick={() => setLinks({ ...links, [id]: false })}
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
