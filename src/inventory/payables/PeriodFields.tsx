import { DateInput } from '../../foundation/forms/fields'
import type { DateRange } from '../../foundation/lists/periods'
import { useLanguage } from '../../foundation/text/language'
import { balancesText } from './texts'

interface PeriodFieldsProps {
  /** Begins the test ids. */
  id: string
  period: DateRange
  onChange: (period: DateRange) => void
}

/** Both ends of an account's period; an empty one is open. */
export function PeriodFields({ id, period, onChange }: PeriodFieldsProps) {
  const { lang } = useLanguage()
  const field = (end: 'from' | 'to') => (
    <span className="flex items-center gap-2 max-sm:flex-1">
      {balancesText(lang, end)}
      <DateInput
        data-testid={`${id}-${end}`}
        aria-label={balancesText(lang, end)}
        value={period[end]}
        onChange={({ target }) => onChange({ ...period, [end]: target.value })}
        className="sm:w-38"
      />
    </span>
  )
  return (
    <div className="flex items-center gap-2 text-slate-600 text-sm max-sm:w-full sm:gap-3">
      {field('from')}
      {field('to')}
    </div>
  )
}
