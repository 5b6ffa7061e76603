import type { ProjectTask } from '../../foundation/backend/schema'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { StepButton } from '../../foundation/forms/StepButton'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useGrowing } from '../../foundation/lists/pages/useGrowing'
import { useLanguage } from '../../foundation/text/language'
import { projectProgress } from '../projectFigures'
import { taskText } from './texts'

interface SimpleTaskListProps {
  tasks: ProjectTask[]
  source: Pick<TableSource<'project_tasks'>, 'updateRow'>
  editable: boolean
}

/** The tasks of a project where the database has nothing for the other views. */
export function SimpleTaskList({ tasks, source, editable }: SimpleTaskListProps) {
  const { lang } = useLanguage()
  const [shown, end] = useGrowing(60)
  return (
    <section className={`${cardCls} p-4`}>
      <h3 className="mb-2 font-semibold text-slate-900">
        {taskText(lang, 'tasks')} · <bdi dir="ltr">{projectProgress(tasks)}%</bdi>
      </h3>
      <ul className="divide-y divide-slate-100 text-sm">
        {tasks.slice(0, shown).map(({ id, title, assignee, due_date, progress, status }) => (
          <li key={id} data-testid="prj-task" data-record className="flex min-h-10 items-center gap-3 py-1">
            <span className="min-w-0 grow">
              {[title, assignee, due_date].filter(Boolean).map((part, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: parts never move
                <span key={at}>
                  {at > 0 && ' · '}
                  <bdi>{part}</bdi>
                </span>
              ))}
            </span>
            <bdi dir="ltr">{progress}%</bdi>
            {editable && status === 'open' && (
              <StepButton
                testId="prj-task-done"
                onStep={() => source.updateRow(id, { status: 'done' })}
                look={`${secondaryBtnCls} ${compactBtnCls}`}
              >
                {taskText(lang, 'done')}
              </StepButton>
            )}
          </li>
        ))}
      </ul>
      {tasks.length > shown && <div ref={end} className="h-24" />}
    </section>
  )
}
