import { Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Notice } from '../kit/notices/Notice'
import { secondaryBtnCls } from '../kit/theme'
import { CheckedForm } from './CheckedForm'
import { useStep } from './useStep'

interface QuickAddProps {
  /** Begins its test ids: "-add" and "-error". */
  id: string
  label: string
  /** Saves what was entered, and clears the fields once it is saved. */
  onAdd: () => Promise<unknown>
  /** What is wrong with the fields together. */
  check?: () => string | null
  /** How the fields share the line; by default each gets the same. */
  className?: string
  children: ReactNode
}

/** Fields that were cleared wait for the next record: nothing is wrong with them. */
const CALM =
  '[&_:placeholder-shown:user-invalid]:border-slate-300 [&_select:has([value=""]:checked):user-invalid]:border-slate-300'
const EVEN = 'flex flex-wrap gap-2 *:min-w-28 *:flex-1'

/** A line under a list in which the next of its records is written. */
export function QuickAdd({ id, label, onAdd, check, className = EVEN, children }: QuickAddProps) {
  const { busy, take } = useStep()
  const [fault, setFault] = useState('')
  return (
    <CheckedForm className="mt-2 grid gap-2" onSend={() => take(onAdd())} check={check} onFault={setFault}>
      <fieldset disabled={busy} onChange={() => setFault('')} className={`${CALM} ${className}`}>
        {children}
        <button type="submit" data-testid={`${id}-add`} className={`${secondaryBtnCls} flex-none!`}>
          <Plus aria-hidden className="size-4" />
          {label}
        </button>
      </fieldset>
      {fault && (
        <Notice tone="risk" role="alert" testId={`${id}-error`}>
          {fault}
        </Notice>
      )}
    </CheckedForm>
  )
}
