import { Check, X } from 'lucide-react'
import type { ReactNode } from 'react'

export interface TrailStep {
  key: string
  name: string
  state: 'done' | 'current' | 'rejected' | 'todo'
  /** Who took it and when, or since when it waits. */
  notes?: ReactNode
}

const DOTS: Record<TrailStep['state'], string> = {
  done: 'bg-emerald-600 text-white',
  current: 'bg-brand ring-3 ring-brand/25',
  rejected: 'bg-rose-600 text-white',
  todo: 'bg-slate-300',
}

const NAMES: Record<TrailStep['state'], string> = {
  done: 'text-slate-600',
  current: 'font-semibold text-brand',
  rejected: 'font-semibold text-rose-700',
  todo: 'text-slate-500',
}

/** The steps that a record passes: those behind it, where it is, and those to come. With notes they stand upright on a phone. */
export function StepTrail({ steps, testId }: { steps: readonly TrailStep[]; testId?: string }) {
  const isTold = steps.some(({ notes }) => notes)
  const upright = (classes: string) => (isTold ? classes : '')
  return (
    // Without block elements, because it also stands in buttons.
    <span
      data-testid={testId}
      data-states={steps.map(({ state }) => state).join(',')}
      className={`flex ${upright('max-sm:flex-col')}`}
    >
      {steps.map(({ key, name, state, notes }, at) => (
        <span
          key={key}
          data-state={state}
          aria-current={state === 'current' ? 'step' : undefined}
          // Names alone keep their words whole; a note can hold an address without blanks.
          className={`flex-1 ${upright('min-w-0 max-sm:flex max-sm:gap-3')}`}
        >
          <span className={`flex items-center ${upright('max-sm:flex-col')}`}>
            <span className={`grid size-4 shrink-0 place-content-center rounded-full ${DOTS[state]}`}>
              {state === 'done' && <Check aria-hidden className="size-3" />}
              {state === 'rejected' && <X aria-hidden className="size-3" />}
            </span>
            {at < steps.length - 1 && (
              <span
                className={`mx-1 h-0.5 flex-1 ${upright('max-sm:my-1 max-sm:h-auto max-sm:w-0.5')} ${
                  state === 'done' ? 'bg-emerald-600' : 'bg-slate-200'
                }`}
              />
            )}
          </span>
          <span
            className={`mt-1 block min-w-0 break-words pe-2 text-xs leading-5 ${upright('max-sm:mt-0 max-sm:pb-3')}`}
          >
            <span className={`block ${NAMES[state]}`}>{name}</span>
            {notes && <span className="block text-slate-600">{notes}</span>}
          </span>
        </span>
      ))}
    </span>
  )
}
