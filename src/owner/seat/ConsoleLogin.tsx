/*
 * The sign-in form of the owner console. It keeps the email and password and sends them to
 * Supabase through `useGuardedCall`, which supplies the busy state, the error, the readiness and
 * the captcha element. Nothing is done here on success, as the surrounding page reacts to the
 * session.
 */
import { useState } from 'react'
import { AuthCard } from '../../foundation/auth/AuthCard'
import { signInErrorKey } from '../../foundation/auth/authErrors'
import { CredentialFields } from '../../foundation/auth/CredentialFields'
import { FormMessage, formCls, SubmitButton } from '../../foundation/auth/formParts'
import { useGuardedCall } from '../../foundation/auth/useGuardedCall'
import { supabase, wasSessionEnded } from '../../foundation/backend/client'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { useLanguage } from '../../foundation/text/language'
import { seatText } from './texts'

/** Signs in. The page around hears of the new session by itself. */
export function ConsoleLogin() {
  const { lang } = useLanguage()
  const [email, setEmail] = useState('')
  const [password, setPassword] = useState('')
  // Passed as a function, so React calls it once, on the first render. The notice thus rests on
  // how things stood when the form appeared.
  const [isEnded] = useState(wasSessionEnded)
  const { busy, error, send, ready, captcha } = useGuardedCall()
  // The email is trimmed, as a pasted space would make it another address; the password goes as
  // typed, since spaces may belong to it. `signInErrorKey` turns a refusal into the key of a text.
  const signIn = () =>
    send(
      options => supabase.auth.signInWithPassword({ email: email.trim(), password, options }),
      refusal => signInErrorKey(refusal),
    )

  // The notice about the ended session gives way once there is an error, so the two never show
  // together. The button stays disabled until `ready`.
  return (
    <AuthCard>
      <header className="mb-6 text-center">
        <h1 data-testid="login-title" className="font-semibold text-slate-900 text-xl">
          {seatText(lang, 'login_title')}
        </h1>
        <p className="mt-1 text-slate-600 text-sm">{seatText(lang, 'login_sub')}</p>
      </header>
      <CheckedForm onSend={signIn} className={formCls}>
        <CredentialFields id="login" email={email} onEmail={setEmail} password={password} onPassword={setPassword} />
        <FormMessage kind="info" testId="login-notice" text={isEnded && !error ? 'signed_out_elsewhere' : undefined} />
        <FormMessage testId="login-error" text={error} />
        {captcha}
        <SubmitButton testId="login-submit" label="login_btn" busy={busy} disabled={!ready} />
      </CheckedForm>
    </AuthCard>
  )
}
