import type { TaskPriority, TaskStage } from './taskRules'

/** A priority as a dot. */
export const PRIORITY_DOTS: Record<TaskPriority, string> = {
  urgent: 'bg-rose-600',
  high: 'bg-amber-500',
  normal: 'bg-brand',
  low: 'bg-slate-400',
}

/** A stage as a field. */
export const STAGE_LOOKS: Record<TaskStage, string> = {
  todo: 'border-slate-300 bg-slate-50 text-slate-700',
  doing: 'border-blue-200 bg-blue-50 text-blue-900',
  review: 'border-amber-300 bg-amber-50 text-amber-950',
  done: 'border-emerald-200 bg-emerald-50 text-emerald-900',
}

/** A choice inside a row, which has no room for a whole field. */
export const smallSelectCls =
  'min-w-0 cursor-pointer rounded-md border px-1.5 py-1 text-xs pointer-coarse:min-h-9 disabled:cursor-default disabled:opacity-70'
