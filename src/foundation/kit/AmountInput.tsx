import type { ComponentProps } from 'react'
import { amountText, textOf } from '../text/numbers'
import { inputCls } from './theme'

interface AmountInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: number | string | null | undefined
  onText: (text: string) => void
  /** The number may be below 0. */
  signed?: boolean
  'data-testid'?: string
}

/** What was typed or pasted, with one decimal point, and a minus only where it may be below 0. */
function entryText(typed: string, signed: boolean): string {
  const text = amountText(typed)
  const [whole, ...decimals] = (signed ? text : text.replace('-', '')).split('.')
  return decimals.length ? `${whole}.${decimals.join('')}` : whole
}

/**
 * A number, kept as it is typed. Unlike the browser's own number field it doesn't change under the mouse wheel, and typing
 * replaces what stands there.
 */
export function AmountInput({ value, onText, signed = false, className = inputCls, ...attributes }: AmountInputProps) {
  return (
    <input
      dir="ltr"
      inputMode="decimal"
      autoComplete="off"
      // A lone minus or point is the beginning of a number.
      pattern="-?(\d+\.?\d*|\.\d+)"
      onFocus={({ target }) => target.select()}
      {...attributes}
      value={textOf(value)}
      onChange={({ target }) => onText(entryText(target.value, signed))}
      className={`${className} text-right`}
    />
  )
}
