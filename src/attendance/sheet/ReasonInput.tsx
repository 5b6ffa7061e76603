import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { sheetText } from './texts'
import type { Sheet } from './useSheet'

/** Why recorded days that are over are changed. */
export function ReasonInput({ sheet: { reason, setReason } }: { sheet: Sheet }) {
  const { lang } = useLanguage()
  return (
    <input
      data-testid="att-reason"
      aria-label={sheetText(lang, 'reason')}
      placeholder={sheetText(lang, 'reason')}
      value={reason}
      maxLength={200}
      onChange={({ target }) => setReason(target.value)}
      className={`${inputCls} w-56!`}
    />
  )
}
