/*
 * Lets the operator correct a company's tax number, register number, environment and status
 * without any call to the authority. It keeps two states: the record as it was on opening, and the
 * values being edited. On saving, the two are compared and only the differences go to save, which
 * stores them and answers whether that worked.
 */
import { useState } from 'react'
import { changedFields } from '../../foundation/backend/changedFields'
import type { TenantCompany } from '../../foundation/backend/schema'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { inputCls } from '../../foundation/kit/theme'
import { vatDigits } from '../../foundation/tax/taxDataIssues'
import { useLanguage } from '../../foundation/text/language'
import { ENVIRONMENTS, NOTED_STATUSES, onboardingText } from './texts'

/**
 * The columns that this form may write. Both the edited state and the changes given to save are
 * bound to it, so another column has to be added here first.
 */
type Tracked = Pick<TenantCompany, 'zatca_vat_number' | 'zatca_cr_number' | 'zatca_environment' | 'zatca_status'>

interface ZatcaStatusFormProps {
  company: TenantCompany
  /** Stores what was changed. False when nothing was, which the user knows by then. */
  save: (changes: Partial<Tracked>) => Promise<boolean>
}

/** What the operator notes by hand of a company's onboarding, such as the register by which links and invoices find it. */
export function ZatcaStatusForm({ company, save }: ZatcaStatusFormProps) {
  const { lang } = useLanguage()
  // Held in state without a setter, so it stays as it was on opening even when the company prop is
  // read again. Were the base to move, a value changed by someone else would look like an edit
  // made here, and saving would put the old one back. A null status becomes 'not_started' here as
  // it does in fields, so leaving it untouched isn't taken for a change.
  const [opened] = useState({ ...company, zatca_status: company.zatca_status ?? 'not_started' })
  // Inputs and selects need a value, so nulls are replaced for editing: the numbers by '', the
  // environment by 'sandbox'.
  const [fields, setFields] = useState<Tracked>({
    zatca_vat_number: company.zatca_vat_number ?? '',
    zatca_cr_number: company.zatca_cr_number ?? '',
    zatca_environment: company.zatca_environment ?? 'sandbox',
    zatca_status: company.zatca_status ?? 'not_started',
  })
  // Merges into the values of the current render; the columns that aren't named stay as they are.
  const change = (changes: Partial<Tracked>) => setFields({ ...fields, ...changes })
  // The VAT number may be left empty, since a pattern isn't checked on an empty input that isn't
  // required; anything typed needs fifteen digits. The register number is trimmed at each change,
  // so a pasted " 1010 " is held as "1010".
  return (
    <Form
      id="z-status"
      recordName={company.company_name || company.email || ''}
      onSave={() => save(changedFields<Tracked>(opened, fields))}
    >
      <p className="mb-4 text-slate-600 text-sm leading-6">{onboardingText(lang, 'by_hand_note')}</p>
      <FieldLabel label={onboardingText(lang, 'vat_number')}>
        <input
          dir="ltr"
          inputMode="numeric"
          pattern="\d{15}"
          title={onboardingText(lang, 'vat_invalid')}
          data-testid="z-status-vat"
          value={fields.zatca_vat_number ?? ''}
          onChange={({ target }) => change({ zatca_vat_number: vatDigits(target.value) })}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={onboardingText(lang, 'cr_number')}>
        <input
          dir="ltr"
          data-testid="z-status-cr"
          value={fields.zatca_cr_number ?? ''}
          onChange={({ target }) => change({ zatca_cr_number: target.value.trim() })}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={onboardingText(lang, 'environment')}>
        <ChoiceSelect
          data-testid="z-status-env"
          choices={ENVIRONMENTS}
          value={fields.zatca_environment ?? 'sandbox'}
          onChoose={zatca_environment => change({ zatca_environment })}
        />
      </FieldLabel>
      <FieldLabel label={onboardingText(lang, 'status')}>
        <ChoiceSelect
          data-testid="z-status-status"
          choices={NOTED_STATUSES}
          value={fields.zatca_status ?? 'not_started'}
          onChoose={zatca_status => change({ zatca_status })}
        />
      </FieldLabel>
    </Form>
  )
}
