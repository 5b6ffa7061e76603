/*
 * Signs in with email and password and passes the session to the caller. The email belongs to the
 * parent, which keeps it when the form goes away, while the password lives and ends with this
 * form. Messages come from two sources: the news the parent brings, shown until the first try, and
 * the error of the guarded call afterwards.
 */
import type { Session } from '@supabase/supabase-js'
import { useState } from 'react'
import { signInErrorKey } from '../../foundation/auth/authErrors'
import { CredentialFields } from '../../foundation/auth/CredentialFields'
import { FormMessage, formCls, SubmitButton } from '../../foundation/auth/formParts'
import { useGuardedCall } from '../../foundation/auth/useGuardedCall'
import { supabase } from '../../foundation/backend/client'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'

/**
 * Mounted only while it is open, so it starts with the email typed so far and forgets its own
 * state when closed.
 */
const ForgotPasswordDialog = lazyScreen(() => import('./ForgotPasswordDialog'), 'ForgotPasswordDialog', null)

/** Keys of what the page says before anything was sent. */
export interface SignInNews {
  notice?: string
  error?: string
}

interface SignInFormProps {
  email: string
  onEmail: (email: string) => void
  told: SignInNews
  onAuthed: (session: Session) => void
}

export function SignInForm({ email, onEmail, told, onAuthed }: SignInFormProps) {
  const { lang, t } = useLanguage()
  const [password, setPassword] = useState('')
  // Turns true at the first try and stays so, which retires the parent's news for as long as the
  // form is mounted.
  const [sent, setSent] = useState(false)
  const [forgotten, setForgotten] = useState(false)
  const { busy, error, send, ready, captcha } = useGuardedCall(lang)

  async function signIn() {
    // Comes before the call, so an old notice is gone while the answer is still awaited.
    setSent(true)
    const answer = await send(options => supabase.auth.signInWithPassword({ email, password, options }), signInErrorKey)
    // A failed call leaves no session here; the form then stays, with the error from the guarded
    // call.
    if (answer?.session) onAuthed(answer.session)
  }

  return (
    <>
      <CheckedForm onSend={signIn} className={formCls}>
        <CredentialFields id="signin" email={email} onEmail={onEmail} password={password} onPassword={setPassword} />
        <button
          type="button"
          data-testid="forgot-link"
          onClick={() => setForgotten(true)}
          className="-mt-1 cursor-pointer justify-self-start font-medium text-brand text-sm hover:underline"
        >
          {t('forgot_password')}
        </button>
        <FormMessage kind="info" testId="signin-notice" text={sent ? undefined : told.notice} />
        <FormMessage testId="signin-error" text={error || (sent ? undefined : told.error)} />
        {captcha}
        <SubmitButton testId="signin-submit" label="login_btn" busy={busy} disabled={!ready} />
      </CheckedForm>
      {forgotten && <ForgotPasswordDialog initialEmail={email} onClose={() => setForgotten(false)} />}
    </>
  )
}
