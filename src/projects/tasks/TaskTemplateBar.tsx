import { useRef, useState } from 'react'
import type { Project, ProjectTask } from '../../foundation/backend/schema'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { DateInput } from '../../foundation/forms/fields'
import { StepButton } from '../../foundation/forms/StepButton'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { PROJECT_TEMPLATES, type TemplateKey, templateTasks } from './projectTemplates'
import { taskText } from './texts'

interface TaskTemplateBarProps {
  project: Project
  source: Pick<TableSource<'project_tasks'>, 'insertRow'>
  /** All of the project. */
  tasks: ProjectTask[]
  today: string
}

/** Starts a plan from one that fits most projects of a kind. */
export function TaskTemplateBar({ project, source, tasks, today }: TaskTemplateBarProps) {
  const { lang } = useLanguage()
  const [key, setKey] = useState<TemplateKey>('general')
  const [start, setStart] = useState(project.start_date ?? today)
  const [busy, setBusy] = useState(false)
  // What was saved before a failure, which the next press goes on from.
  const begun = useRef({ plan: '', ids: [] as string[] })

  async function apply() {
    setBusy(true)
    const plan = `${key} ${start}`
    const { ids } = begun.current
    const goesOn = begun.current.plan === plan && ids.every(id => tasks.some(task => task.id === id))
    begun.current = { plan, ids: await addTasks(goesOn ? ids : []) }
    setBusy(false)
  }

  /** Adds those that aren't there yet, one after the other: each names those that it waits for. */
  async function addTasks(there: string[]): Promise<string[]> {
    const ids = [...there]
    const planned = templateTasks(key, start, project.id)
    for (const { ar, en, after, project_id, start_date, due_date } of planned.slice(ids.length)) {
      const title = { ar, en }[lang]
      const depends_on = after.map(place => ids[place])
      const saved = await source.insertRow({ project_id, title, start_date, due_date, depends_on })
      if (!saved) return ids
      ids.push(saved.id)
    }
    return []
  }

  return (
    <div data-testid="brd-templates" className="flex flex-wrap items-center gap-2 text-slate-600 text-sm">
      {taskText(lang, 'from_template')}
      <select
        data-testid="brd-tpl-key"
        aria-label={taskText(lang, 'from_template')}
        value={key}
        onChange={({ target }) => setKey(target.value as TemplateKey)}
        className={`${inputCls} w-auto!`}
      >
        {Object.entries(PROJECT_TEMPLATES).map(([one, label]) => (
          <option key={one} value={one}>
            {label[lang]}
          </option>
        ))}
      </select>
      <DateInput
        data-testid="brd-tpl-start"
        aria-label={taskText(lang, 'template_start')}
        value={start}
        onChange={({ target }) => setStart(target.value)}
        className="w-40"
      />
      <StepButton testId="brd-tpl-apply" disabled={busy || !start} onStep={apply} look={secondaryBtnCls}>
        {taskText(lang, tasks.length > 0 ? 'add_template' : 'make_template')}
      </StepButton>
    </div>
  )
}
