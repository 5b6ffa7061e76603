import type { ComponentProps } from 'react'
import { textOf, toLatinDigits } from '../text/numbers'
import { useCaptionId } from './FieldLabel'
import { inputCls } from './theme'

interface AmountInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: number | string | null | undefined
  onText: (text: string) => void
  'data-testid'?: string
}

/** Digits and one decimal point of what was typed or pasted. */
function amountText(typed: string): string {
  const [whole, ...decimals] = toLatinDigits(typed)
    .replaceAll('٫', '.')
    .replace(/[^\d.]/g, '')
    .split('.')
  return decimals.length ? `${whole}.${decimals.join('')}` : whole
}

/**
 * A number from 0 up, kept as it is typed. Unlike the browser's own number field it doesn't change under the mouse wheel,
 * and typing replaces what stands there.
 */
export function AmountInput({ value, onText, className = inputCls, ...attributes }: AmountInputProps) {
  const captionId = useCaptionId()
  return (
    <input
      dir="ltr"
      inputMode="decimal"
      autoComplete="off"
      aria-labelledby={attributes['aria-label'] ? undefined : captionId}
      onFocus={({ target }) => target.select()}
      {...attributes}
      value={textOf(value)}
      onChange={({ target }) => onText(amountText(target.value))}
      className={`${className} text-right`}
    />
  )
}
