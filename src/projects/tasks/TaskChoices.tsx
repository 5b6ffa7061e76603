import type { ProjectTask } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { STAGE_LOOKS, smallSelectCls } from './taskLooks'
import {
  TASK_PRIORITIES,
  TASK_STAGES,
  type TaskPatch,
  type TaskPriority,
  type TaskStage,
  taskStageOf,
  taskStagePatch,
} from './taskRules'
import { taskText } from './texts'

interface TaskChoiceProps {
  task: ProjectTask
  disabled: boolean
  onPatch: (patch: TaskPatch) => void
  testId: string
  className?: string
}

export function PriorityChoice({ task, disabled, onPatch, testId, className }: TaskChoiceProps) {
  const { lang } = useLanguage()
  return (
    <select
      data-testid={testId}
      aria-label={taskText(lang, 'priority')}
      disabled={disabled}
      value={task.priority}
      onChange={({ target }) => onPatch({ priority: target.value as TaskPriority })}
      className={className ?? `${smallSelectCls} border-slate-300 bg-white text-slate-700`}
    >
      {Object.entries(TASK_PRIORITIES).map(([key, label]) => (
        <option key={key} value={key}>
          {label[lang]}
        </option>
      ))}
    </select>
  )
}

export function StageChoice({ task, disabled, onPatch, testId, className }: TaskChoiceProps) {
  const { lang } = useLanguage()
  const stage = taskStageOf(task)
  return (
    <select
      data-testid={testId}
      aria-label={taskText(lang, 'stage')}
      disabled={disabled || task.status === 'cancelled'}
      value={stage}
      onChange={({ target }) => onPatch(taskStagePatch(task, target.value as TaskStage))}
      className={className ?? `${smallSelectCls} ${STAGE_LOOKS[stage]}`}
    >
      {Object.entries(TASK_STAGES).map(([key, label]) => (
        <option key={key} value={key}>
          {label[lang]}
        </option>
      ))}
    </select>
  )
}
