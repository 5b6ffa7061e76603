import { isMeant, pressOnce } from '../kit/presses/meantPress'
import { RecordButton, type RecordButtonProps } from './RecordButton'
import { useStep } from './useStep'

interface StepButtonProps extends Omit<RecordButtonProps, 'type' | 'ref' | 'onClick'> {
  /** Takes the step. Without it the button sends the form around. */
  onStep?: () => unknown
}

/** Does one thing with a record, once at a time and once for a double click. */
export function StepButton({ onStep, disabled, ...attributes }: StepButtonProps) {
  const { busy, take } = useStep()
  return (
    <RecordButton
      {...attributes}
      type={onStep ? 'button' : 'submit'}
      data-step
      disabled={disabled || busy}
      onClick={event => {
        if (!isMeant(event)) event.preventDefault()
        else if (onStep) take(Promise.resolve(onStep()))
      }}
      onKeyDown={pressOnce}
    />
  )
}
