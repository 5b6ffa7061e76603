import { DateInput } from '../../forms/fields'
import { useLanguage } from '../../text/language'
import { reportText } from '../texts'
import type { DateRange } from './periods'

const ENDS = { from: { ar: 'من', en: 'From' }, to: { ar: 'إلى', en: 'To' } }

interface PeriodFieldsProps {
  /** Begins the test ids. */
  id: string
  period: DateRange
  onChange: (period: DateRange) => void
  /** Whether neither end can be open. */
  required?: boolean
}

/** Both ends of the period that figures are asked for; an empty one is open. */
export function PeriodFields({ id, period, onChange, required }: PeriodFieldsProps) {
  const { lang } = useLanguage()
  const field = (end: keyof DateRange) => (
    <span className="flex items-center gap-2 max-sm:grid max-sm:flex-1 max-sm:gap-1">
      {ENDS[end][lang]}
      <DateInput
        data-testid={`${id}-${end}`}
        clearable={!required}
        aria-label={ENDS[end][lang]}
        value={period[end]}
        onChange={({ target }) => onChange({ ...period, [end]: target.value })}
        className="sm:w-38"
      />
    </span>
  )
  return (
    <div className="flex flex-wrap items-center gap-2 text-slate-600 text-sm max-sm:w-full sm:gap-3">
      {field('from')}
      {field('to')}
      {period.to && period.from > period.to && (
        <p role="alert" className="w-0 min-w-full text-rose-700">
          {reportText(lang, 'bad_period')}
        </p>
      )}
    </div>
  )
}
