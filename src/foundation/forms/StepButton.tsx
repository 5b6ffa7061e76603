import type { ComponentProps } from 'react'
import { isMeant, pressOnce } from '../kit/meantPress'
import { useAboutRecord } from '../kit/recordAround'
import { compactBtnCls, secondaryBtnCls } from '../kit/theme'
import { useStep } from './useStep'

interface StepButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'name' | 'ref' | 'className' | 'onClick'> {
  testId?: string
  /** Takes the step. Without it the button sends the form around. */
  onStep?: () => unknown
  /** What an icon stands for. */
  name?: string
  look?: string
}

/** Does one thing with a record, once at a time and once for a double click. */
export function StepButton(props: StepButtonProps) {
  const { testId, onStep, name, look = `${secondaryBtnCls} ${compactBtnCls} shrink-0`, disabled, ...attributes } = props
  const { busy, take } = useStep()
  const about = useAboutRecord()
  return (
    <button
      {...about()}
      aria-label={name}
      title={name}
      {...attributes}
      type={onStep ? 'button' : 'submit'}
      data-testid={testId}
      data-step
      disabled={disabled || busy}
      onClick={event => {
        if (!isMeant(event)) event.preventDefault()
        else if (onStep) take(Promise.resolve(onStep()))
      }}
      onKeyDown={pressOnce}
      className={look}
    />
  )
}
