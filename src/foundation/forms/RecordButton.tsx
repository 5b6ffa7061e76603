import type { ComponentProps } from 'react'
import { useAboutRecord } from '../kit/presses/recordAround'
import { compactBtnCls, secondaryBtnCls } from '../kit/theme'

export interface RecordButtonProps extends Omit<ComponentProps<'button'>, 'name' | 'className'> {
  testId?: string
  /** What an icon stands for. */
  name?: string
  look?: string
}

/** Opens something of the record that it stands beside, and says which one that is. What changes it is a `StepButton`. */
export function RecordButton(props: RecordButtonProps) {
  const { testId, name, look = `${secondaryBtnCls} ${compactBtnCls} shrink-0`, ...attributes } = props
  const about = useAboutRecord()
  return (
    <button
      type="button"
      aria-label={name}
      title={name}
      {...about()}
      {...attributes}
      data-testid={testId}
      className={look}
    />
  )
}
