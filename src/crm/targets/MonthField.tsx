/*
 * A labelled month input that keeps no state of its own. What is picked goes to onPeriod, and the
 * field shows it once the parent passes it back as period.
 */
import { MonthInput } from '../../foundation/forms/fields'
import { useLanguage } from '../../foundation/text/language'
import { targetText } from './texts'

interface MonthFieldProps {
  period: string
  onPeriod: (period: string) => void
  testId: string
}

/** The month that a screen shows, in one line with the other controls. */
export function MonthField({ period, onPeriod, testId }: MonthFieldProps) {
  const { lang } = useLanguage()
  // The visible label is hidden from screen readers, since the input bears the same text as its
  // aria-label.
  const label = targetText(lang, 'month')
  return (
    <span className="flex items-center gap-2 text-slate-700 text-sm">
      <span aria-hidden>{label}</span>
      <MonthInput
        data-testid={testId}
        aria-label={label}
        value={period}
        onChange={({ target }) => onPeriod(target.value)}
        className="w-28"
      />
    </span>
  )
}
