/*
 * Shows steps 3 to 5 of the onboarding: the request is copied for the client, the client's code is
 * typed in, and the two are put to use by one call to the server. The request itself comes from
 * the parent and is only shown here; its presence opens the activation button, but the call
 * carries just the company's id and the code. After a success the parent is told, and reads the
 * company again to show the new status.
 */
import { Check, Copy, LoaderCircle } from 'lucide-react'
import { useContext, useState } from 'react'
import { callFunction } from '../../foundation/backend/callFunction'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { settleInput } from '../../foundation/forms/unsavedGuard'
import { useStep } from '../../foundation/forms/useStep'
import { DialogContext } from '../../foundation/kit/dialogs/dialogs'
import { showToast } from '../../foundation/kit/notices/toasts'
import { inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useCopy } from '../../foundation/kit/useCopy'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import { edgeErrorText } from '../refusals'
import { onboardingText } from './texts'
import { ZatcaStepCard } from './ZatcaStepCard'

interface ActivationStepsProps {
  /**
   * Sent to the server as tenant_id; it alone says whose onboarding is to be activated.
   */
  companyId: string
  /** The request for the certificate; empty while there is none. */
  csr: string
  /**
   * Called after a success only, and not waited for, so whatever it starts runs on after the form
   * is free again.
   */
  onActivated: () => void
}

/** What follows the request: the client gets it, and the authority certifies it against a code. */
export function ActivationSteps({ companyId, csr, onActivated }: ActivationStepsProps) {
  const { lang } = useLanguage()
  // May be null, as these steps can also stand outside a dialog; hence the check before
  // settleInput.
  const dialog = useContext(DialogContext)
  const { copied, copy } = useCopy()
  const { busy, take } = useStep()
  // Kept as text, since a code such as 012345 would lose its leading zero as a number.
  const [otp, setOtp] = useState('')

  // Sends the code and ends in one of two ways: a refusal is shown and changes nothing here, while
  // an answer empties the field, settles the dialog's input and only then calls onActivated.
  async function activate() {
    const { answer, refusal, reason } = await take(
      callFunction<object>('zatca-onboarding-handler/activate-compliance', { tenant_id: companyId, otp }),
    )
    // The code stays in the field after a refusal, so that a mistyped digit can be corrected
    // without typing all six again.
    if (!answer) return showToast(edgeErrorText(lang, refusal, reason))
    // A code is good for one request, so a used one must not stay ready for a second sending.
    setOtp('')
    if (dialog) settleInput(dialog)
    showToast(onboardingText(lang, 'activated'), 'success')
    onActivated()
  }

  const CopyIcon = copied ? Check : Copy
  // One form spans steps 4 and 5, so the button in the last card also checks the code in the card
  // before. Typed digits are made Latin before \D strips the rest, because \D would delete Arabic
  // digits too: "١٢٣-٤٥٦٧" becomes "123-4567", then "1234567", and is cut to "123456". Fewer than
  // six digits remain typeable but fail the pattern on sending.
  return (
    <>
      <ZatcaStepCard step={3} title={onboardingText(lang, 'pass_on')}>
        {csr ? (
          <>
            <textarea
              readOnly
              rows={5}
              dir="ltr"
              aria-label="CSR"
              data-testid="z-csr"
              value={csr}
              className={`${inputCls} mb-3 font-mono text-xs!`}
            />
            <button type="button" data-testid="z-csr-copy" onClick={() => copy(csr)} className={secondaryBtnCls}>
              <CopyIcon aria-hidden className="size-4" />
              {onboardingText(lang, 'copy')}
            </button>
          </>
        ) : (
          <p className="text-slate-600 text-sm">{onboardingText(lang, 'no_csr')}</p>
        )}
      </ZatcaStepCard>
      <CheckedForm onSend={activate} autoComplete="off" className="grid grid-cols-1 gap-4">
        <ZatcaStepCard step={4} title={onboardingText(lang, 'enter_code')}>
          <FieldLabel label={onboardingText(lang, 'code')} className="mb-0! max-w-xs">
            <input
              required
              dir="ltr"
              inputMode="numeric"
              autoComplete="one-time-code"
              pattern="\d{6}"
              title={onboardingText(lang, 'code_invalid')}
              placeholder="••••••"
              data-testid="z-otp"
              value={otp}
              onChange={({ target }) => setOtp(toLatinDigits(target.value).replace(/\D/g, '').slice(0, 6))}
              className={`${inputCls} text-center tracking-[0.5em]`}
            />
          </FieldLabel>
        </ZatcaStepCard>
        <ZatcaStepCard step={5} title={onboardingText(lang, 'connect')}>
          <p data-testid="z-auto-note" className="mb-3 text-slate-700 text-sm leading-6">
            {onboardingText(lang, 'connect_note')}
          </p>
          <button
            type="submit"
            data-testid="z-activate"
            disabled={busy || !csr}
            className={csr ? primaryBtnCls : secondaryBtnCls}
          >
            {busy && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {onboardingText(lang, 'activate')}
          </button>
          {!csr && <p className="mt-2 text-slate-600 text-sm">{onboardingText(lang, 'need_csr')}</p>}
        </ZatcaStepCard>
      </CheckedForm>
    </>
  )
}
