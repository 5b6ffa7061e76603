/*
 * Collects what a certificate request needs, has the server generate it, and hands the result to
 * the parent. The fields start from the company's record and then belong to the form, so a later
 * reload doesn't overwrite what was typed. The status, in contrast, is read from the company at
 * each render, because it decides whether an existing accreditation would be replaced and the user
 * has to agree first. After each attempt that comes back, the company is read again.
 */
import { LoaderCircle } from 'lucide-react'
import { useContext, useState } from 'react'
import { callFunction } from '../../foundation/backend/callFunction'
import type { TenantCompany } from '../../foundation/backend/schema'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { settleInput } from '../../foundation/forms/unsavedGuard'
import { useStep } from '../../foundation/forms/useStep'
import { DialogContext } from '../../foundation/kit/dialogs/dialogs'
import { showToast } from '../../foundation/kit/notices/toasts'
import { inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { SAUDI_VAT_NUMBER, vatDigits } from '../../foundation/tax/taxDataIssues'
import { useLanguage } from '../../foundation/text/language'
import { edgeErrorText } from '../refusals'
import { ENVIRONMENTS, INVOICE_TYPES, onboardingText } from './texts'

interface CsrFormProps {
  company: TenantCompany
  /**
   * Called before the reload, so the parent can show the new request while its company is still
   * the old one.
   */
  onGenerated: (csr: string) => void
  /**
   * Waited for at the end of each attempt, whether the server answered or refused.
   */
  reload: () => Promise<void>
}

/** Has the server make a company's key, with the request for its certificate. */
export function CsrForm({ company, onGenerated, reload }: CsrFormProps) {
  const { lang } = useLanguage()
  const dialog = useContext(DialogContext)
  const { busy, take } = useStep()
  // Counts only while replaces is true; otherwise the box isn't shown and the button ignores it.
  const [acknowledged, setAcknowledged] = useState(false)
  // The initial values are taken once, on the first render. The category uses || where the others
  // use ??, so that an empty text also gives way: '' with a business_field of 'Retail' starts as
  // 'Retail', while an empty address just stays empty.
  const [fields, setFields] = useState({
    organization_id: company.company_name ?? '',
    common_name: company.company_name ?? '',
    vat_number: company.zatca_vat_number ?? '',
    registered_address: company.zatca_registered_address ?? '',
    business_category: company.zatca_business_category || company.business_field || '',
    invoice_type: company.zatca_invoice_type ?? '1100',
    environment: company.zatca_environment ?? 'sandbox',
  })
  // Builds on the fields of the current render, so values that change together belong in one call;
  // a second call in the same event would undo the first.
  const change = (changes: Partial<typeof fields>) => setFields({ ...fields, ...changes })

  // Only an active certificate needs the user's consent. A request that was generated but not yet
  // activated can be replaced without it.
  const replaces = company.zatca_status === 'csid_active'
  // A hint that doesn't block sending, since the input's own pattern asks for fifteen digits and
  // no more. The length is tested first so that the hint stays away while the number is still
  // being typed: fourteen digits show nothing, fifteen that don't fit SAUDI_VAT_NUMBER show it.
  const isUnusual = /^\d{15}$/.test(fields.vat_number) && !SAUDI_VAT_NUMBER.test(fields.vat_number)

  // The trimmed texts come after the spread of fields and so override the raw ones; put before it,
  // they would be lost. seen_status carries the status that this form was showing, with null sent
  // as 'not_started', the same value the status badge uses for it.
  async function generate() {
    const { answer, refusal, reason } = await take(
      callFunction<{ csr_base64: string }>('zatca-onboarding-handler/generate-csr', {
        tenant_id: company.id,
        ...fields,
        seen_status: company.zatca_status ?? 'not_started',
        organization_id: fields.organization_id.trim(),
        common_name: fields.common_name.trim(),
        registered_address: fields.registered_address.trim(),
        business_category: fields.business_category.trim(),
      }),
    )
    if (answer) {
      showToast(onboardingText(lang, 'generated'), 'success')
      // Done before the parent hears of the result, as the input has now been sent and is no
      // longer pending in the dialog.
      if (dialog) settleInput(dialog)
      // One tick covers one replacement. While the status stays csid_active, the button is
      // disabled until the box is ticked again.
      setAcknowledged(false)
      onGenerated(answer.csr_base64)
    } else showToast(edgeErrorText(lang, refusal, reason))
    // A refusal is followed by a reading too, so that replaces and seen_status rest on the current
    // status at the next attempt.
    await reload()
  }

  // Called as a plain function rather than used as a component: a component defined in here would
  // be a new type at each render, and its input would lose focus at every keystroke. The name
  // picks the field and the label picks the wording, which differ, as in 'common_name' under
  // 'trade_name'. The address alone takes both columns.
  const words = (
    name: 'organization_id' | 'common_name' | 'registered_address' | 'business_category',
    label: 'organization' | 'trade_name' | 'address' | 'category',
    testId: string,
    maxLength = 64,
  ) => (
    <FieldLabel label={onboardingText(lang, label)} className={name === 'registered_address' ? 'sm:col-span-2' : ''}>
      <input
        required
        dir="auto"
        maxLength={maxLength}
        data-testid={testId}
        value={fields[name]}
        onChange={({ target }) => change({ [name]: target.value })}
        className={inputCls}
      />
    </FieldLabel>
  )
  // While a request runs, inert locks the fields, so that what is on screen matches what was sent.
  // The button lies outside that block and therefore has its own busy check.
  return (
    <CheckedForm onSend={generate} autoComplete="off">
      <div inert={busy} className="grid gap-x-4 sm:grid-cols-2">
        {words('organization_id', 'organization', 'z-org')}
        {words('common_name', 'trade_name', 'z-trade')}
        <FieldLabel
          label={onboardingText(lang, 'vat')}
          hint={isUnusual && <span data-testid="z-vat-warn">{onboardingText(lang, 'vat_unusual')}</span>}
        >
          <input
            required
            dir="ltr"
            inputMode="numeric"
            pattern="\d{15}"
            title={onboardingText(lang, 'vat_invalid')}
            placeholder="3xxxxxxxxxxxxx3"
            data-testid="z-vat"
            value={fields.vat_number}
            onChange={({ target }) => change({ vat_number: vatDigits(target.value) })}
            className={inputCls}
          />
        </FieldLabel>
        {words('business_category', 'category', 'z-category', 128)}
        {words('registered_address', 'address', 'z-address', 256)}
        <FieldLabel label={onboardingText(lang, 'invoice_type')}>
          <ChoiceSelect
            data-testid="z-invoice-type"
            choices={INVOICE_TYPES}
            value={fields.invoice_type}
            onChoose={invoice_type => change({ invoice_type })}
          />
        </FieldLabel>
        <FieldLabel label={onboardingText(lang, 'environment')}>
          <ChoiceSelect
            data-testid="z-env"
            choices={ENVIRONMENTS}
            value={fields.environment}
            onChoose={environment => change({ environment })}
          />
        </FieldLabel>
      </div>
      {replaces && (
        <CheckField
          testId="z-ack"
          checked={acknowledged}
          onChange={setAcknowledged}
          label={onboardingText(lang, 'replace_ack')}
        />
      )}
      <button
        type="submit"
        data-testid="z-generate"
        disabled={busy || (replaces && !acknowledged)}
        // Once there is a request, what comes next is its activation.
        className={company.zatca_csr_base64 ? secondaryBtnCls : primaryBtnCls}
      >
        {busy && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
        Generate CSR
      </button>
    </CheckedForm>
  )
}
