/*
 * Asks how a settled employee returns, and for a new hire date if he was hired again. It keeps no
 * answer itself: way and hireDate come from the caller, and each change goes back to it with both
 * values. Whether it shows at all is decided by the employee's latest offboarding that wasn't
 * cancelled.
 */
import type { Employee } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { DateInput } from '../../foundation/forms/fields'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { hrText } from '../texts'

/**
 * The keys also pick the explanation, as back_mistake or back_again, so a further way needs such a
 * text too.
 */
const WAYS_BACK = {
  '': { ar: '—', en: '—' },
  mistake: { ar: 'سُوّي ملفه بالخطأ', en: 'Settled by mistake' },
  again: { ar: 'أُعيد توظيفه', en: 'Hired again' },
}

export type WayBack = keyof typeof WAYS_BACK

interface ReturnFieldsProps {
  employee: Employee
  way: WayBack
  hireDate: string
  onChange: (way: WayBack, hireDate: string) => void
}

/** Asks how somebody comes back whose leaving was settled. Nothing, where he was only marked inactive, also since he was hired again. */
export function ReturnFields({ employee, way, hireDate, onChange }: ReturnFieldsProps) {
  const { lang } = useLanguage()
  const { rows } = useOptionalTenantTable('employee_offboardings')
  // Takes the first row that fits, so it counts on the newest offboarding coming first.
  const latest = rows.find(({ employee_id, status }) => employee_id === employee.id && status !== 'cancelled')
  // The dates are compared as text, which works for year-month-day. With a last day of 2024-06-30,
  // a hire date of 2024-07-01 means he is already back and nothing is asked; on the same day it
  // still is.
  if (latest?.status !== 'settled' || (employee.hire_date ?? '') > latest.last_day) return null
  // Choosing "again" drops the stored hire date, so the old one isn't taken for the new. Any other
  // choice puts the stored one back.
  return (
    <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-3">
      <p className="mb-3 text-slate-600 text-sm leading-6 sm:col-span-full">
        {fillTemplate(hrText(lang, 'left_on'), { date: ltr(latest.last_day) })} {way && hrText(lang, `back_${way}`)}
      </p>
      <FieldLabel label={hrText(lang, 'way_back')}>
        <ChoiceSelect
          data-testid="emp-way-back"
          required
          choices={WAYS_BACK}
          value={way}
          onChoose={chosen => onChange(chosen, chosen === 'again' ? '' : (employee.hire_date ?? ''))}
        />
      </FieldLabel>
      {way === 'again' && (
        <FieldLabel label={hrText(lang, 'new_hire_date')}>
          <DateInput
            data-testid="emp-new-hire-date"
            required
            value={hireDate}
            onChange={({ target }) => onChange(way, target.value)}
          />
        </FieldLabel>
      )}
    </div>
  )
}
