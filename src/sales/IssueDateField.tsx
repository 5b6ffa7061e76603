import type { SalesInvoice } from '../foundation/backend/schema'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { DateInput } from '../foundation/forms/fields'
import { refusalText } from '../foundation/forms/refusalTexts'
import { quarterName } from '../foundation/tax/quarters'
import { todayISO } from '../foundation/text/dates'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { salesText } from './texts'

/** The last day that a new invoice can have, or a note on one: what was dated ahead is taken back on its own day. */
export function latestIssueDate(invoice?: Pick<SalesInvoice, 'date'>): string {
  const today = todayISO()
  return invoice && invoice.date > today ? invoice.date : today
}

interface IssueDateFieldProps {
  name?: string
  testId: string
  value: string
  onChange: (date: string) => void
  /** The invoice that a note is issued on, or the debit note that it takes back. */
  of?: Pick<SalesInvoice, 'date'>
  /** The note takes back what was sold. */
  isCredit?: boolean
}

/** The date of a new invoice or note, and which VAT return it belongs to where that may surprise. */
export function IssueDateField({ name, testId, value, onChange, of, isCredit = false }: IssueDateFieldProps) {
  const { t, lang } = useLanguage()
  const today = todayISO()
  const quarter = quarterName(value, lang)
  const sold = of ? quarterName(of.date, lang) : ''

  const error =
    value &&
    (of && value < of.date
      ? salesText(lang, 'note_before_invoice')
      : value > latestIssueDate(of) && refusalText(lang, 'dated_ahead'))
  const hint = of
    ? isCredit && quarter !== sold && fillTemplate(salesText(lang, 'other_quarter'), { quarter, sold })
    : value < today &&
      quarter !== quarterName(today, lang) &&
      fillTemplate(salesText(lang, 'earlier_quarter'), { quarter })

  return (
    <FieldLabel label={t('date')} error={error} hint={!error && quarter && hint}>
      <DateInput
        name={name}
        data-testid={testId}
        required
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </FieldLabel>
  )
}
