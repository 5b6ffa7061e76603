import { LockKeyhole } from 'lucide-react'
import type { ReactNode } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { DateInput } from '../../foundation/forms/fields'
import { Segments } from '../../foundation/kit/Segments'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { reportText } from '../../foundation/lists/texts'
import { pickerYears, QUARTERS, quarterMonths } from '../../foundation/tax/quarters'
import { useLanguage } from '../../foundation/text/language'
import { pickLang } from '../../foundation/text/pickLang'
import { vatText } from './texts'

/** The quarter to declare, unless the user types a period. */
export interface VatChoice {
  custom: boolean
  year: number
  quarter: number
}

interface VatPeriodPickerProps {
  choice: VatChoice
  onChoice: (choice: VatChoice) => void
  /** What the choice comes to. */
  period: DateRange
  /** Only a typed period is set here. */
  setPeriod: (period: DateRange) => void
  today: string
  /** What can be done with the return. */
  children?: ReactNode
}

/** The period of a VAT return: a quarter of one of the last years, or any other. */
export function VatPeriodPicker({ choice, onChoice, period, setPeriod, today, children }: VatPeriodPickerProps) {
  const { lang } = useLanguage()
  const { custom, year, quarter } = choice
  const quarters = QUARTERS.map(({ quarter: number, ...label }) => ({
    key: `q${number}`,
    label: `${pickLang(label, lang)} (${quarterMonths(number, lang)})`,
  }))

  return (
    <section data-testid="vat-picker" className={`${cardCls} grid gap-3 p-3`}>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <label className="flex items-center gap-2 text-slate-600 text-sm">
          {vatText(lang, 'year')}
          <select
            data-testid="vat-year"
            disabled={custom}
            value={year}
            onChange={({ target }) => onChoice({ ...choice, year: Number(target.value) })}
            className={`${inputCls} w-auto!`}
          >
            {pickerYears(today).map(one => (
              <option key={one} value={one}>
                {one}
              </option>
            ))}
          </select>
        </label>
        <Segments
          label={vatText(lang, 'period')}
          testId="vat"
          options={[...quarters, { key: 'custom', label: vatText(lang, 'custom') }]}
          selected={custom ? 'custom' : `q${quarter}`}
          onSelect={key =>
            onChoice(key === 'custom' ? { ...choice, custom: true } : { year, custom: false, quarter: Number(key[1]) })
          }
        />
      </div>
      <div className="flex flex-wrap items-end gap-3">
        {custom ? (
          (['from', 'to'] as const).map(end => (
            <FieldLabel
              key={end}
              label={vatText(lang, end)}
              error={end === 'to' && period.from > period.to && reportText(lang, 'bad_period')}
              className="mb-0! w-44 max-sm:w-full"
            >
              <DateInput
                required
                data-testid={`vat-${end}`}
                value={period[end]}
                onChange={({ target }) => setPeriod({ ...period, [end]: target.value })}
              />
            </FieldLabel>
          ))
        ) : (
          <p data-testid="vat-locked" className="min-w-0 self-center text-slate-600 text-sm leading-6">
            <LockKeyhole aria-hidden className="me-1.5 inline size-4 align-[-3px] text-slate-500" />
            {vatText(lang, 'period')}:{' '}
            <bdi dir="ltr" className="whitespace-nowrap">
              <strong className="font-semibold text-slate-900">{period.from}</strong> →{' '}
              <strong className="font-semibold text-slate-900">{period.to}</strong>
            </bdi>{' '}
            {vatText(lang, 'locked')}
          </p>
        )}
        {children && <div className="ms-auto">{children}</div>}
      </div>
    </section>
  )
}
