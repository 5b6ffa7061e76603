import { useLanguage } from '../../foundation/text/language'
import { DAY_STATES, type DayStateKey } from '../dayStates'

/** The colours of the days, alike in the sheet and in the boxes of the month. */
export const DAY_LOOKS: Record<DayStateKey, string> = {
  present: 'bg-emerald-100 text-emerald-900',
  absent: 'bg-rose-200 text-rose-950',
  leave: 'bg-sky-200 text-sky-950',
  leave_auto: 'bg-sky-50 text-sky-800',
  holiday: 'bg-violet-100 text-violet-900',
  rest: 'bg-slate-100 text-slate-600',
  none: 'bg-amber-50 text-amber-800',
}

export function DayStateBadge({ kind }: { kind: DayStateKey }) {
  const { lang } = useLanguage()
  return (
    <span data-badge className={`inline-block whitespace-nowrap rounded-full px-2 py-0.5 text-xs ${DAY_LOOKS[kind]}`}>
      {DAY_STATES[kind][lang]}
    </span>
  )
}
