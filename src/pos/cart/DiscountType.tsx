import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import type { PosCart } from '../offlineOutbox/cart'
import { cartText } from './texts'

interface DiscountTypeProps {
  value: PosCart['discount_type']
  onChange: (type: PosCart['discount_type']) => void
}

/** Whether a discount is in riyals or a part of the price. */
export function DiscountType({ value, onChange }: DiscountTypeProps) {
  const { lang } = useLanguage()
  return (
    <select
      aria-label={cartText(lang, 'discount_type')}
      value={value}
      onChange={({ target }) => onChange(target.value === 'percent' ? 'percent' : 'amount')}
      className={`${inputCls} min-h-11 w-20!`}
    >
      <option value="amount">{cartText(lang, 'riyal')}</option>
      <option value="percent">%</option>
    </select>
  )
}
