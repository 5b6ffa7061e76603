/*
 * Renders a controlled select of two translated choices and hands its parent a `Method` instead of
 * a change event.
 */
import type { ComponentProps } from 'react'
import { inputCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'

type Method = 'cash' | 'bank'

/**
 * Other select attributes pass through, but a `className` has no effect, since the component sets
 * its own after the spread.
 */
interface CashOrBankSelectProps extends Omit<ComponentProps<'select'>, 'value' | 'onChange'> {
  value: Method
  onChange: (method: Method) => void
  'data-testid'?: string
}

/** How money moves. */
export function CashOrBankSelect({ value, onChange, ...attributes }: CashOrBankSelectProps) {
  const { t } = useLanguage()
  return (
    <select
      {...attributes}
      value={value}
      onChange={({ target }) => onChange(target.value === 'bank' ? 'bank' : 'cash')}
      className={inputCls}
    >
      <option value="cash">{t('cash')}</option>
      <option value="bank">{t('bank')}</option>
    </select>
  )
}
