import type { ComponentProps } from 'react'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import { hrText } from '../texts'

interface PinInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: string
  onPin: (pin: string) => void
  'data-testid'?: string
}

/** A new PIN of four digits. A stored one is never shown. */
export function PinInput({ value, onPin, ...attributes }: PinInputProps) {
  const { lang } = useLanguage()
  return (
    <input
      {...attributes}
      type="password"
      dir="ltr"
      inputMode="numeric"
      autoComplete="new-password"
      placeholder="••••"
      pattern="\d{4}"
      title={hrText(lang, 'pin_pattern')}
      value={value}
      onChange={({ target }) => onPin(toLatinDigits(target.value).replace(/\D/g, '').slice(0, 4))}
      className={inputCls}
    />
  )
}
