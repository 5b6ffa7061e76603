import type { ComponentProps } from 'react'
import { textOf, toLatinDigits } from '../text/numbers'
import { useCaptionId } from './FieldLabel'
import { inputCls } from './theme'

interface AmountInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: number | string | null | undefined
  onText: (text: string) => void
  /** The number may be below 0. */
  signed?: boolean
  'data-testid'?: string
}

/** Digits and one decimal point of what was typed or pasted, and its minus or brackets where it may be below 0. */
function amountText(typed: string, signed: boolean): string {
  const text = toLatinDigits(typed).replaceAll('٫', '.').trim()
  const [whole, ...decimals] = text.replace(/[^\d.]/g, '').split('.')
  const minus = signed && /^[-−]|^\(.+\)$/.test(text) ? '-' : ''
  return minus + (decimals.length ? `${whole}.${decimals.join('')}` : whole)
}

/**
 * A number, kept as it is typed. Unlike the browser's own number field it doesn't change under the mouse wheel, and typing
 * replaces what stands there.
 */
export function AmountInput({ value, onText, signed = false, className = inputCls, ...attributes }: AmountInputProps) {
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
      onChange={({ target }) => onText(amountText(target.value, signed))}
      className={`${className} text-right`}
    />
  )
}
