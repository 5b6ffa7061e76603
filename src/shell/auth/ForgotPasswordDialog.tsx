/*
 * Asks for an email address and has Supabase mail a recovery link to it. One dialog serves two
 * states: before the first accepted request it shows the address field, after it a panel that says
 * where the mail went, with the same button now sending again. The guarded call supplies the
 * captcha, the busy state and the error text, while the countdown keeps the button locked between
 * two mails. Closing is left to the caller.
 */
import { Mail, MailCheck } from 'lucide-react'
import { useState } from 'react'
import { recoveryErrorKey } from '../../foundation/auth/authErrors'
import { FormMessage } from '../../foundation/auth/formParts'
import { useGuardedCall } from '../../foundation/auth/useGuardedCall'
import { supabase } from '../../foundation/backend/client'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { EMAIL_PATTERN, RESEND_AFTER_S } from './signUpRules'
import { useCountdown } from './useCountdown'

interface ForgotPasswordDialogProps {
  initialEmail: string
  onClose: () => void
}

export function ForgotPasswordDialog({ initialEmail, onClose }: ForgotPasswordDialogProps) {
  const { t } = useLanguage()
  const [email, setEmail] = useState(initialEmail)
  const [sent, setSent] = useState(false)
  const [secondsLeft, countDown] = useCountdown(0)
  const { busy, error, setError, send, ready, captcha } = useGuardedCall()
  const address = email.trim()

  // Serves the first mail and the later ones alike. It reports through state and not through a
  // result, since the form's save handler returns false in either case.
  async function sendLink() {
    // Leaves before the guarded call, so a malformed address causes no request.
    if (!EMAIL_PATTERN.test(address)) return setError('reg_err_email')
    // The options come from the guarded call and have to be passed on with the request. The link
    // in the mail leads back to the origin the dialog was opened on.
    const answer = await send(
      options => supabase.auth.resetPasswordForEmail(address, { ...options, redirectTo: window.location.origin }),
      recoveryErrorKey,
    )
    // Without an answer the state stays as it was: a first try keeps the field, a repeated one
    // keeps the panel, and no new countdown starts.
    if (!answer) return
    setSent(true)
    countDown(RESEND_AFTER_S)
  }

  // With 42 seconds left the label is the waiting text with n = 42; at 0 it becomes the plain
  // offer to send again. The same number makes the form incomplete while it is above 0.
  const again = secondsLeft > 0 ? fillCounts(t('forgot_resend_in'), { n: secondsLeft }) : t('forgot_resend')

  return (
    <Modal open title={t('forgot_title')} onClose={onClose}>
      <Form
        id="forgot"
        recordName={null}
        onSave={async () => {
          await sendLink()
          // The dialog goes on to say where to look.
          return false
        }}
        saveLabel={busy ? t('doing') : sent ? again : t('forgot_send')}
        saveTestId={sent ? 'forgot-resend' : 'forgot-send'}
        minor={sent}
        incomplete={!ready || secondsLeft > 0}
        cancelLabel={t('forgot_back')}
      >
        {sent ? (
          <div data-testid="forgot-sent" className="grid justify-items-center gap-3 text-center">
            <span className="grid size-12 place-content-center rounded-full bg-brand-soft text-brand">
              <MailCheck aria-hidden className="size-6" />
            </span>
            <h3 className="font-semibold text-slate-900">{t('forgot_sent_title')}</h3>
            <p className="text-slate-600 text-sm leading-6">{t('forgot_sent_body')}</p>
            <p dir="ltr" className="break-all font-medium text-sm">
              {address}
            </p>
          </div>
        ) : (
          <>
            <p className="mb-4 text-slate-600 text-sm leading-6">{t('forgot_desc')}</p>
            <FieldLabel label={t('email')}>
              <span className="relative block">
                <Mail
                  aria-hidden
                  className="pointer-events-none absolute start-3 top-1/2 size-4 -translate-y-1/2 text-slate-500"
                />
                <input
                  // biome-ignore lint/a11y/noAutofocus: the dialog is there for this field
                  autoFocus
                  type="email"
                  dir="ltr"
                  required
                  autoComplete="email"
                  data-testid="forgot-email"
                  value={email}
                  onChange={({ target }) => {
                    setEmail(target.value)
                    // The message belonged to the address before this change.
                    setError('')
                  }}
                  className={`${inputCls} px-10`}
                />
              </span>
            </FieldLabel>
          </>
        )}
        <div className="mt-4 grid gap-4 empty:hidden">
          <FormMessage testId="forgot-error" text={error} />
          {captcha}
        </div>
      </Form>
    </Modal>
  )
}
