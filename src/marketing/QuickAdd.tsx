import { Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { CheckedForm } from '../foundation/forms/CheckedForm'
import { useStep } from '../foundation/forms/useStep'
import { Notice } from '../foundation/kit/Notice'
import { secondaryBtnCls } from '../foundation/kit/theme'

interface QuickAddProps {
  testId: string
  label: string
  /** Saves what was entered, and clears the fields once it is saved. */
  onAdd: () => Promise<unknown>
  /** What is wrong with the fields together. */
  check?: () => string | null
  children: ReactNode
}

/** A line under a list in which the next of its records is written. */
export function QuickAdd({ testId, label, onAdd, check, children }: QuickAddProps) {
  const { busy, button, take } = useStep()
  const [fault, setFault] = useState('')
  return (
    <CheckedForm className="mt-2 grid gap-2" onSend={() => take(onAdd())} check={check} onFault={setFault}>
      <fieldset disabled={busy} onChange={() => setFault('')} className="flex flex-wrap gap-2 *:min-w-28 *:flex-1">
        {children}
        <button ref={button} type="submit" data-testid={testId} className={`${secondaryBtnCls} flex-none!`}>
          <Plus aria-hidden className="size-4" />
          {label}
        </button>
      </fieldset>
      {fault && (
        <Notice tone="risk" role="alert" testId={`${testId}-error`}>
          {fault}
        </Notice>
      )}
    </CheckedForm>
  )
}
