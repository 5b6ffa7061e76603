import type { ReactNode } from 'react'
import { compactBtnCls, secondaryBtnCls } from '../kit/theme'
import { useStep } from './useStep'

interface StepButtonProps {
  testId: string
  onStep: () => Promise<unknown>
  /** What an icon stands for. */
  name?: string
  children: ReactNode
}

/** Does one thing with a line of a list, once at a time. */
export function StepButton({ testId, onStep, name, children }: StepButtonProps) {
  const { busy, button, take } = useStep()
  return (
    <button
      ref={button}
      type="button"
      data-testid={testId}
      aria-label={name}
      title={name}
      disabled={busy}
      onClick={() => take(onStep())}
      className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
    >
      {children}
    </button>
  )
}
