/*
 * Draws the inputs for choosing a period and keeps no state: the parent owns the kind, the day and
 * the range, and each change goes back through its callback. The kind decides whether one day or
 * the two ends of a range are asked for. Turning a day into its month, quarter or year is left to
 * the caller.
 */
import type { ProfitPeriod } from '../../foundation/backend/schema'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { DateInput } from '../../foundation/forms/fields'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { useLanguage } from '../../foundation/text/language'
import { partnerText } from '../texts'

type PeriodKind = ProfitPeriod['kind']

interface PeriodFieldsProps {
  /** Begins the test ids. */
  id: string
  kind: PeriodKind
  /** Lies in the period, where that isn't a range of its own. */
  day: string
  /**
   * Used only while the kind is 'custom'. It is a value apart from the day, so switching the kind
   * back and forth loses neither.
   */
  custom: DateRange
  dayLabel: string
  onKind: (kind: PeriodKind) => void
  onDay: (day: string) => void
  onCustom: (range: DateRange) => void
}

/** Chooses a month, a quarter or a year by any of its days, or any range. */
export function PeriodFields({ id, kind, day, custom, dayLabel, onKind, onDay, onCustom }: PeriodFieldsProps) {
  const { lang } = useLanguage()
  // Changing one end hands back the whole range with the other end kept. The two aren't compared
  // here, so a range may arrive with its start after its end.
  const end = (key: keyof DateRange) => (
    <FieldLabel label={partnerText(lang, key)}>
      <DateInput
        data-testid={`${id}-${key}`}
        required
        value={custom[key]}
        onChange={({ target }) => onCustom({ ...custom, [key]: target.value })}
      />
    </FieldLabel>
  )
  return (
    <div className="grid gap-x-4 sm:grid-cols-3">
      <FieldLabel label={partnerText(lang, 'period')}>
        <ChoiceSelect
          data-testid={`${id}-kind`}
          choices={{
            month: partnerText(lang, 'month'),
            quarter: partnerText(lang, 'quarter'),
            year: partnerText(lang, 'year'),
            custom: partnerText(lang, 'custom'),
          }}
          value={kind}
          onChoose={onKind}
        />
      </FieldLabel>
      {kind === 'custom' ? (
        <>
          {end('from')}
          {end('to')}
        </>
      ) : (
        <FieldLabel label={dayLabel}>
          <DateInput data-testid={`${id}-day`} required value={day} onChange={({ target }) => onDay(target.value)} />
        </FieldLabel>
      )}
    </div>
  )
}
