/*
 * Shows where the confirmation mail went and lets the user ask for another. The countdown starts
 * full when the panel appears, as a mail has just been asked for, and holds the resend button back
 * until it reaches 0. An answered resend sets the notice and begins the wait again. A resend
 * without an answer leaves the countdown at 0, so the user need not wait to try once more.
 */
import { MailCheck } from 'lucide-react'
import { useState } from 'react'
import { signUpErrorKey } from '../../foundation/auth/authErrors'
import { FormMessage, formCls } from '../../foundation/auth/formParts'
import { useGuardedCall } from '../../foundation/auth/useGuardedCall'
import { supabase } from '../../foundation/backend/client'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { confirmationAddress, RESEND_AFTER_S } from './signUpRules'
import { useCountdown } from './useCountdown'

/** After a sign-up: the account waits for its owner to open the mailed link. */
export function SignUpSent({ email, onBack }: { email: string; onBack: () => void }) {
  const { t } = useLanguage()
  const [secondsLeft, countDown] = useCountdown(RESEND_AFTER_S)
  const [notice, setNotice] = useState('')
  const { busy, error, send, ready, captcha } = useGuardedCall()

  async function resend() {
    // Takes away the last success, or it would stand beside the error of a resend that fails now.
    setNotice('')
    // Gives the same return address as the sign-up did, so the second mail leads back to this page
    // as well.
    const answer = await send(
      options =>
        supabase.auth.resend({
          type: 'signup',
          email,
          options: { ...options, emailRedirectTo: confirmationAddress(window.location) },
        }),
      signUpErrorKey,
    )
    if (!answer) return
    setNotice('reg_resend_done')
    // The count stands at 0 here, since the button is disabled above that; going from 0 to 60 is
    // what makes useCountdown start a new timer.
    countDown(RESEND_AFTER_S)
  }

  return (
    <div data-testid="reg-sent-panel" className={formCls}>
      <div
        role="status"
        data-testid="reg-email-sent"
        className="grid justify-items-center gap-3 rounded-xl bg-emerald-50 px-4 py-5 text-center text-emerald-900"
      >
        <MailCheck aria-hidden className="size-8" />
        <p data-testid="reg-email-sent-text" className="text-sm leading-6">
          {t('reg_email_sent')}
        </p>
        <p dir="ltr" className="break-all font-semibold text-sm">
          {email}
        </p>
      </div>
      <p className="text-slate-600 text-sm leading-6">{t('reg_email_sent_hint')}</p>
      <FormMessage kind="notice" testId="reg-resend-done" text={notice} />
      <FormMessage testId="reg-error" text={error} />
      {captcha}
      <button type="button" data-testid="reg-back-signin" onClick={onBack} className={`${primaryBtnCls} py-2.5`}>
        {t('reg_back_signin')}
      </button>
      <button
        type="button"
        data-testid="reg-resend"
        disabled={busy || !ready || secondsLeft > 0}
        onClick={resend}
        className={secondaryBtnCls}
      >
        {secondsLeft > 0 ? `${t('reg_resend_in')} ${secondsLeft}` : t('reg_resend_btn')}
      </button>
    </div>
  )
}
