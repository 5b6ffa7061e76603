import { useState } from 'react'
import type { Project } from '../../foundation/backend/schema'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { ColleagueInput } from '../../foundation/records/ColleagueInput'
import { useLanguage } from '../../foundation/text/language'
import { projectFormText } from '../texts'

interface QuickTaskFormProps {
  project: Project
  source: Pick<TableSource<'project_tasks'>, 'insertRow'>
}

const EMPTY = { title: '', start_date: '', due_date: '', assignee: '', hours: '' }

/** Adds one task after the other. */
export function QuickTaskForm({ project, source }: QuickTaskFormProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof projectFormText>[1]) => projectFormText(lang, key)
  const [entry, setEntry] = useState(EMPTY)
  const enter = (changes: Partial<typeof EMPTY>) => setEntry(before => ({ ...before, ...changes }))
  const { title, start_date, due_date, assignee, hours } = entry

  async function save() {
    const saved = await source.insertRow({
      project_id: project.id,
      title: title.trim(),
      assignee: assignee.trim() || null,
      start_date: start_date || null,
      due_date: due_date || null,
      ...(hours && { estimated_hours: Number(hours) }),
    })
    if (saved) setEntry(EMPTY)
    return saved
  }

  return (
    <section className={`${cardCls} p-4`}>
      <h3 className="mb-3 font-semibold text-slate-900">{text('add_task')}</h3>
      <Form
        id="prj-task"
        minor
        recordName={title}
        saveLabel={text('add')}
        saveTestId="prj-task-add"
        incomplete={!title.trim()}
        check={() => (start_date && due_date && due_date < start_date ? text('dates_invalid') : null)}
        onSave={save}
        foot={<span className="text-slate-600 text-sm">{text('add_hint')}</span>}
      >
        <div className="grid gap-x-3 sm:grid-cols-2 lg:grid-cols-[2fr_1fr_1fr_1fr_1fr]">
          <FieldLabel label={text('task_title')}>
            <input
              required
              data-testid="prj-task-title"
              placeholder={text('task_example')}
              value={title}
              onChange={({ target }) => enter({ title: target.value })}
              className={inputCls}
            />
          </FieldLabel>
          <FieldLabel label={text('start_date')}>
            <DateInput
              data-testid="prj-task-start"
              value={start_date}
              onChange={({ target }) => enter({ start_date: target.value })}
            />
          </FieldLabel>
          <FieldLabel label={text('end_date')}>
            <DateInput
              data-testid="prj-task-end"
              value={due_date}
              onChange={({ target }) => enter({ due_date: target.value })}
            />
          </FieldLabel>
          <FieldLabel label={text('owner')}>
            <ColleagueInput
              data-testid="prj-task-owner"
              value={assignee}
              onText={typed => enter({ assignee: typed })}
            />
          </FieldLabel>
          <FieldLabel label={text('hours')}>
            <AmountInput data-testid="prj-task-hours" value={hours} onText={typed => enter({ hours: typed })} />
          </FieldLabel>
        </div>
      </Form>
    </section>
  )
}
